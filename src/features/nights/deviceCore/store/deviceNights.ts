import { createSerialQueue } from "@/core/async";
import { createLog } from "@/core/log";
import { getNightDateFromDate, isPlausibleNightDate } from "@/features/nights/sleep/nightDate";
import { upsertRingSleepRecord } from "@/features/nights/sleep/ringNightEntry";
import { ringSleepFingerprint } from "@/features/nights/sleep/ringSleepDate";
import {
  sanitizeSleepSummaryMinutes,
  stageTimestampToMs,
  withPlausibleStages,
} from "@/features/nights/sleep/sleepMinutes";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { mayStoreDeviceNight } from "@/features/user/consent/gates";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import type { DeviceRef, SensorData } from "../contract/types";
import { holdAccount, isOwnDevice } from "./snapshot";

const log = createLog("deviceStore");

/** One night after another, whoever tells of it: a night without its times must find the dated one already stored. */
const intake = createSerialQueue();

/** Milliseconds; nothing for the times of a clock that was never set. */
function timeOf(time: number | undefined): number | undefined {
  const at = stageTimestampToMs(time);
  return at !== null && isPlausibleNightDate(getNightDateFromDate(at)) ? at : undefined;
}

/** Told in the log already: a device repeats its memory with every reading. */
const dropped = new Set<number>();

/** The night with its minutes asleep and its times in milliseconds; null when it tells of no sleep that can be true. */
function readNight(night: DeviceSleepNight | null): DeviceSleepNight | null {
  if (!night) return null;
  const totalMinutes = sanitizeSleepSummaryMinutes(night.totalMinutes ?? 0, night);
  if (totalMinutes <= 0) return null;
  const times = {
    startTimeMs: timeOf(night.startTimeMs),
    endTimeMs: timeOf(night.endTimeMs),
    sleepDayMs: timeOf(night.sleepDayMs),
  };
  const told = night.endTimeMs ?? night.sleepDayMs;
  if (told && !(times.endTimeMs ?? times.sleepDayMs)) {
    if (!dropped.has(told)) log.warn("drop sleep night with invalid device timestamp", told, totalMinutes);
    dropped.add(told);
    return null;
  }
  return { ...withPlausibleStages(night), ...times, totalMinutes };
}

const momentOf = (night: DeviceSleepNight): number => night.endTimeMs ?? night.sleepDayMs ?? 0;

const dateOf = (night: DeviceSleepNight): string =>
  momentOf(night) ? getNightDateFromDate(momentOf(night)) : ringSleepFingerprint(night);

/** A device's list, one night for each date: of several sleeps the longest, or they would take each other's place. */
export function readNights(nights: readonly DeviceSleepNight[]): DeviceSleepNight[] {
  const byDate = new Map<string, DeviceSleepNight>();
  for (const given of nights) {
    const night = readNight(given);
    const known = night && byDate.get(dateOf(night));
    if (night && (night.totalMinutes ?? 0) >= (known?.totalMinutes ?? 0)) byDate.set(dateOf(night), night);
  }
  return [...byDate.values()];
}

/** Of two that end together the later one in the list. */
export const latestOf = (nights: readonly DeviceSleepNight[]): DeviceSleepNight | null =>
  nights.reduce<DeviceSleepNight | null>(
    (latest, night) => (latest && momentOf(latest) > momentOf(night) ? latest : night),
    null,
  );

/** Files each reading's night; one that fails is told in the log and takes no other with it. Never fails. */
export function storeNightReadings(device: DeviceRef, readings: readonly SensorData[]): Promise<void> {
  const isSameAccount = holdAccount();
  const isOwn = isOwnDevice(device);
  return intake.run(async () => {
    await loadPrivacyConsent();
    if (!(await isOwn)) return;
    for (const reading of readings) {
      if (!isSameAccount() || !mayStoreDeviceNight()) return;
      try {
        await upsertRingSleepRecord(reading);
      } catch (failure) {
        log.warn("sleep ingest", device.adapterId, failure);
      }
    }
  });
}

/** A night of a device's memory as the reading that would tell of it alone. */
export const nightReading = (
  { adapterId, deviceId }: DeviceRef,
  night: DeviceSleepNight,
  extra: Record<string, unknown> = {},
): SensorData => ({
  adapterId,
  deviceId,
  timestamp: Date.now(),
  sleep: night,
  extra: {
    sleepStartTimeMs: night.startTimeMs,
    sleepEndTimeMs: night.endTimeMs,
    sleepDayMs: night.sleepDayMs,
    ...extra,
  },
});
