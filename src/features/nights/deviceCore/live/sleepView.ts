/*
 * Opens a device's session, empties the sleep fields and then fills them from storage. Loading
 * takes time, so the result is laid in only if the session still holds and no night has arrived
 * meanwhile.
 */
import { createLog } from "@/core/log";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import {
  loadLatestDeviceSleepObservation,
  sensorSleepPatchFromObservation,
} from "@/features/nights/sleep/deviceRingSleep";
import type { DeviceRef } from "../contract/types";
import { removeFalseSleep } from "../nights/sleepFeeds";
import { sensorDeviceKey } from "../session";
import { changeSnapshot, clearSensorSleepFields, holdSession, openSession } from "./snapshot";

const log = createLog("deviceStore");

/** Shows a device's newest stored night until it tells of one itself. Never fails. */
export async function prepareActiveDeviceSleepView(device: DeviceRef): Promise<void> {
  if (sensorDeviceKey(device)) openSession(device, "已切换");
  clearSensorSleepFields();
  // Taken before the first wait, because it remembers the account of this moment.
  const isShown = holdSession(device);
  try {
    // Runs before the load, so that a night it removes can't be loaded as the latest.
    if (kindOf(device.adapterId)?.memory === "nights") await removeFalseSleep();
    const observation = await loadLatestDeviceSleepObservation(device);
    const sleep = observation && sensorSleepPatchFromObservation(observation);
    if (!sleep || !isShown()) return;
    const { sleepStartTimeMs, sleepEndTimeMs } = observation.payload;
    // Returning the same object makes changeSnapshot publish nothing.
    changeSnapshot((snapshot) =>
      // The device was faster.
      snapshot.sleepTotalMinutes !== null
        ? snapshot
        : { ...snapshot, ...sleep, updatedAt: "缓存", extra: { ...snapshot.extra, sleepStartTimeMs, sleepEndTimeMs } },
    );
  } catch (failure) {
    log.warn("prepareActiveDeviceSleepView:", failure);
  }
}
