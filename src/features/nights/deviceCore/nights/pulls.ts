/*
 * Asks the device manager for readings, or sends it a command, and feeds whatever comes back into
 * the live state; after a pull of the last data it may also start a fetch of curve history.
 */
import { createLog } from "@/core/log";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import type { DeviceControlCommand } from "../contract/types";
import { deviceManager } from "../deviceManager";
import { updateFromSensorData } from "../live/applyReading";
import { syncCrpTimingHistory } from "./crpTiming";
import { isBackgroundSleepSyncInFlight } from "./sleepPulls";

const log = createLog("deviceStore");

export async function pullAllData(options?: { includeSleep?: boolean }): Promise<void> {
  updateFromSensorData(await deviceManager.pullAllData(options));
}

export async function pullLastData({ scheduleTimingHistory = true } = {}): Promise<void> {
  updateFromSensorData(await deviceManager.pullLastData());
  const adapterId = deviceManager.getActiveAdapter()?.id ?? "";
  if (kindOf(adapterId)?.memory !== "curves" || !scheduleTimingHistory || isBackgroundSleepSyncInFlight()) return;
  // Not awaited, so the caller does not wait for the history, and a failed fetch ends as a warning
  // in the log instead of rejecting the pull.
  syncCrpTimingHistory(adapterId).catch((failure: unknown) => log.warn("syncCrpTimingHistory:", failure));
}

export async function sendDeviceControl(command: DeviceControlCommand): Promise<void> {
  updateFromSensorData(await deviceManager.sendControl(command));
}
