import { createLog } from "@/core/log";
import { localClock, MINUTE_MS } from "@/core/time";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { nightToldBy } from "@/features/nights/sleep/deviceRingSleep";
import { snoredNights } from "@/features/nights/sleep/ingest/snoredNights";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import { loadObservations } from "@/features/nights/sleep/observationStore";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { mayStoreDeviceNight } from "@/features/user/consent/gates";
import type { DeviceRef, SensorData } from "../contract/types";
import { deviceManager } from "../deviceManager";
import { ensureDeviceLinkReady, isInUse } from "../links/linkReady";
import { fileReading } from "../live/applyReading";
import { sleepMinutesOf } from "../live/readings/worn";
import { holdAccount, holdSession } from "../live/snapshot";
import { getAdapter, getNativeLinkOf } from "../registry";
import { syncCrpTimingHistory } from "./crpTiming";
import { filedNights } from "./deviceNights";
import { readMorningMark, writeMorningMark } from "./morningMarks";
import { ensureSleepMonitoring, isBackgroundSleepSyncInFlight, runBackgroundSleepSync } from "./sleepPulls";

const FROM_HOUR = 5;
const UNTIL_HOUR = 14;
/** A night that ended so long ago is over: nobody goes on sleeping after that. */
export const UP_FOR_GOOD_MS = 30 * MINUTE_MS;

const log = createLog("deviceStore");
const memoryOf = ({ adapterId }: DeviceRef) => kindOf(adapterId)?.memory;
const isTooLate = () => localClock().hour >= UNTIL_HOUR;

export const isMorningSleepSyncWindow = (): boolean => localClock().hour >= FROM_HOUR && !isTooLate();

function activeDevice(): DeviceRef {
  const adapter = deviceManager.getActiveAdapter();
  return { adapterId: adapter?.id ?? "", deviceId: adapter?.getMac() ?? "" };
}

/** Whether the device still owes last night. */
export const owesLastNight = async (device: DeviceRef): Promise<boolean> =>
  isMorningSleepSyncWindow() && !(await readMorningMark(device)).isDone;

export const shouldRunMorningSleepSync = (): Promise<boolean> => owesLastNight(activeDevice());
export const markMorningSleepSyncDone = (): Promise<void> => writeMorningMark(activeDevice());

interface ToldNight {
  /** Minutes asleep; of the pillow, what it counted. */
  value: number;
  endMs: number;
  /** Whether the device told it just now, and not only some time before. */
  isTold: boolean;
}

/** Reads the nights of the device in use, or from another one that was linked for this alone. */
async function pullNight(device: DeviceRef, retry: boolean): Promise<SensorData | null> {
  if (isInUse(device)) {
    await ensureSleepMonitoring().catch(() => undefined);
    return deviceManager.pullSleepData({ retry });
  }
  const adapter = getAdapter(device.adapterId);
  await getNativeLinkOf(device.adapterId)
    ?.ensureSleepMonitoring?.()
    .catch(() => undefined);
  const reading = await (adapter?.pullSleepDataOnly?.({ retry }) ?? adapter?.pullAllData());
  if (reading) fileReading(reading);
  return reading ?? null;
}

async function askWearable(device: DeviceRef, retry: boolean): Promise<ToldNight | null> {
  const reading = await pullNight(device, retry);
  await filedNights(device);
  await Promise.all([loadObservations(), loadSleepNights()]);
  const night = nightToldBy(device, getNightDateFromDate());
  if (!night) return null;
  const isTold = reading !== null && sleepMinutesOf(reading) > 0;
  return { value: night.durationMinutes, endMs: night.sleepEndTimeMs ?? 0, isTold };
}

async function pullCounts(device: DeviceRef): Promise<SensorData | null> {
  if (isInUse(device)) return deviceManager.pullLastData();
  const reading = await getAdapter(device.adapterId)?.pullLastData();
  if (reading) fileReading(reading);
  return reading ?? null;
}

async function askPillow(device: DeviceRef): Promise<ToldNight | null> {
  const reading = await pullCounts(device);
  // One that gives no answer leaves what it told before, and one that nobody slept on an older night.
  const today = getNightDateFromDate();
  const night = reading && snoredNights(reading).find(({ nightDate }) => nightDate === today);
  const value = night ? Math.max(night.snoreTimes, night.stopTimes) : 0;
  return night && value > 0 ? { value, endMs: night.endMs, isTold: true } : null;
}

interface MorningSyncOptions {
  retry?: boolean;
  onStart?(): void;
  onEnd?(): void;
  /** Last night has arrived, or has grown since it was told. */
  onSynced?(value: number): void;
}

/** Marks what has arrived, and tells it once. */
async function conclude(device: DeviceRef, night: ToldNight | null, { onSynced }: MorningSyncOptions) {
  const { told } = await readMorningMark(device);
  const value = night?.value ?? 0;
  const hasGrown = value > told;
  const isWhole = night && Date.now() - night.endMs >= UP_FOR_GOOD_MS && (hasGrown || night.isTold);
  if (isWhole || isTooLate()) await writeMorningMark(device);
  else if (hasGrown) await writeMorningMark(device, value);
  if (hasGrown) onSynced?.(value);
  return night !== null;
}

async function isDue(device: DeviceRef): Promise<boolean> {
  const memory = memoryOf(device);
  if (!memory || memory === "none" || !getNativeLinkOf(device.adapterId) || !(await owesLastNight(device)))
    return false;
  await loadPrivacyConsent();
  if (memory !== "counts" && !mayStoreDeviceNight()) return false;
  return !isBackgroundSleepSyncInFlight() && ensureDeviceLinkReady();
}

async function syncNight(device: DeviceRef, options: MorningSyncOptions): Promise<boolean> {
  const isShown = isInUse(device) ? holdSession(device) : holdAccount();
  const memory = memoryOf(device);
  const isPillow = memory === "counts";
  try {
    options.onStart?.();
    const night = await (isPillow ? askPillow(device) : askWearable(device, options.retry ?? true));
    if (!isShown()) return false;
    const hasArrived = await conclude(device, night, options);
    if (memory === "curves") {
      await syncCrpTimingHistory(device.adapterId).catch((failure) =>
        log.warn("syncCrpTimingHistory after sleep:", failure),
      );
    }
    return hasArrived;
  } catch (failure) {
    log.warn(isPillow ? "morning pillow sync:" : "morning sleep sync:", failure);
    if (isTooLate() && isShown()) await writeMorningMark(device);
    return false;
  }
}

/** Fetches last night from any linked device, whatever the hour. Never fails. */
export const syncNightOf = (device: DeviceRef): Promise<boolean> => runBackgroundSleepSync(() => syncNight(device, {}));

/** Fetches last night from the active device, until it has told it whole. Never fails. */
export async function maybeMorningSleepSync(options: MorningSyncOptions = {}): Promise<boolean> {
  const device = activeDevice();
  const isReady = await isDue(device).catch(() => false);
  // Others may have begun meanwhile, or the user may have turned to another device.
  if (!isReady || isBackgroundSleepSyncInFlight() || !holdSession(device)()) return false;
  const hasArrived = await runBackgroundSleepSync(() => syncNight(device, options));
  options.onEnd?.();
  return hasArrived;
}
