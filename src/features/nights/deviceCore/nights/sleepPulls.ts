import { wait } from "@/core/async";
import { createLog } from "@/core/log";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { mayStoreDeviceNight } from "@/features/user/consent/gates";
import type { SleepPullOptions } from "../contract/types";
import { deviceManager } from "../deviceManager";
import { ensureDeviceLinkReady } from "../links/linkReady";
import { updateFromSensorData } from "../live/applyReading";
import { getNativeLinkOf } from "../registry";
import { syncCrpTimingHistory } from "./crpTiming";

const log = createLog("deviceStore");

/** The sleep pull under way, whichever screen or morning sync began it: the ring answers one at a time. */
let background: Promise<unknown> | null = null;
let isBandSyncing = false;

export const isBackgroundSleepSyncInFlight = (): boolean => background !== null;
/** While the ring tells its nights or curves: a measurement would be in its way. */
export const isSleepOrBandSyncInFlight = (): boolean => isBackgroundSleepSyncInFlight() || isBandSyncing;

export async function runBackgroundSleepSync<T>(work: () => Promise<T>): Promise<T> {
  const mine = work();
  background = mine;
  try {
    return await mine;
  } finally {
    if (background === mine) background = null;
  }
}

export async function pullSleepData(options?: SleepPullOptions): Promise<void> {
  updateFromSensorData(await deviceManager.pullSleepData(options));
}

/** Joins the pull that is under way, whatever becomes of it. */
export async function pullSleepDataGuarded(options?: SleepPullOptions): Promise<void> {
  if (background) await background.catch(() => undefined);
  else await runBackgroundSleepSync(() => pullSleepData(options));
}

const syncTiming = (adapterId: string, when: string): Promise<void> =>
  syncCrpTimingHistory(adapterId).catch((failure: unknown) => log.warn(`syncCrpTimingHistory ${when}:`, failure));

export async function pullCrpSleepThenTiming({ retry = true }: SleepPullOptions = {}): Promise<void> {
  if (background) return;
  await runBackgroundSleepSync(async () => {
    await pullSleepData({ retry });
    await syncTiming(deviceManager.getActiveAdapter()?.id ?? "", "after sleep");
  });
}

/** What a smart ring is asked for once its link stands. Never fails. */
export async function crpConnectSyncAfterLink(): Promise<void> {
  const adapterId = deviceManager.getActiveAdapter()?.id ?? "";
  const link = getNativeLinkOf(adapterId);
  if (!link || isBandSyncing || kindOf(adapterId)?.memory !== "curves" || !mayStoreDeviceNight()) return;
  isBandSyncing = true;
  try {
    if (!(await link.isLinkUp())) return;
    await Promise.all([pullSleepData({ retry: true }), deviceManager.pullLastData()]);
  } catch (failure) {
    log.warn("crpConnectSyncAfterLink band failed:", failure);
  } finally {
    await syncTiming(adapterId, "after link");
    isBandSyncing = false;
  }
}

/** Asks the linked device to go on watching sleep, if it must be told. */
export async function ensureSleepMonitoring(): Promise<void> {
  const link = getNativeLinkOf(deviceManager.getActiveAdapter()?.id ?? "");
  if (link?.ensureSleepMonitoring && (await ensureDeviceLinkReady())) await link.ensureSleepMonitoring();
}

export async function scheduleCoolWearSleepArming(adapterId: string): Promise<void> {
  const arm = () => ensureSleepMonitoring().catch(() => undefined);
  await arm();
  for (const delay of kindOf(adapterId)?.remindAfterMs ?? []) {
    await wait(delay);
    await arm();
  }
}
