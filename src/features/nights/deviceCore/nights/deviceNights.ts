import { createSerialQueue, wait } from "@/core/async";
import { createLog } from "@/core/log";
import { HOUR_MS, MINUTE_MS } from "@/core/time";
import { LEAST_NIGHT_MINUTES } from "@/features/nights/sleep/lastNight";
import { dateInZone, minuteOfDayInZone } from "@/features/nights/sleep/nightAnalysis";
import { getNightDateFromDate, isPlausibleNightDate } from "@/features/nights/sleep/nightDate";
import { getStoredNight, phoneTimeZone } from "@/features/nights/sleep/nightStore";
import { upsertRingSleepRecord } from "@/features/nights/sleep/ringNightEntry";
import { ringSleepFingerprint, toldRingSleepEnd } from "@/features/nights/sleep/ringSleepDate";
import { findNightOfSleep } from "@/features/nights/sleep/sleepDating";
import {
  MAX_PLAUSIBLE_SLEEP_MINUTES,
  sanitizeSleepSummaryMinutes,
  stageTimestampToMs,
  withPlausibleStages,
} from "@/features/nights/sleep/sleepMinutes";
import {
  isAwakeAtMidnight,
  isOneDaySleep,
  NAP_HOUR,
  overlap,
  type SleepSpan,
  sleepOfNight,
} from "@/features/nights/sleep/sleepSpan";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { mayStoreDeviceNight } from "@/features/user/consent/gates";
import type { DeviceSleepNight, SleepMinutes } from "@/platform/deviceModule.types";
import type { DeviceRef, SensorData } from "../contract/types";
import { holdAccount, isOwnDevice } from "../live/snapshot";

const log = createLog("deviceStore");

/** One night after another, whoever tells of it: a night without its times must find the dated one already stored. */
const intake = createSerialQueue();

/** Milliseconds; nothing for the times of a clock that was never set. */
function timeOf(time: number | undefined): number | undefined {
  const at = stageTimestampToMs(time);
  return at !== null && isPlausibleNightDate(getNightDateFromDate(at)) ? at : undefined;
}

/** The nights whose refusal the log has told already: a device repeats its memory with every reading. */
const dropped = new Set<number>();

/** What devices have told with its times: without them they only repeat it, for days. */
const dated = new Set<string>();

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
  const whole = { ...withPlausibleStages(night), ...times, totalMinutes };
  if (times.endTimeMs ?? times.sleepDayMs) dated.add(ringSleepFingerprint(whole));
  return whole;
}

function isRepeated(reading: SensorData): boolean {
  const totalMinutes = sanitizeSleepSummaryMinutes(reading.sleep?.totalMinutes ?? 0, reading.sleep);
  return toldRingSleepEnd(reading) === null && dated.has(ringSleepFingerprint({ ...reading.sleep, totalMinutes }));
}

const momentOf = (night: DeviceSleepNight): number => night.endTimeMs ?? night.sleepDayMs ?? 0;

const dateOf = (night: DeviceSleepNight): string =>
  momentOf(night) ? getNightDateFromDate(momentOf(night)) : ringSleepFingerprint(night);

const spanOf = ({ startTimeMs, endTimeMs, totalMinutes = 0 }: DeviceSleepNight): SleepSpan => ({
  startMs: startTimeMs,
  endMs: endTimeMs,
  minutes: totalMinutes,
});

/** Another sleep of that date is its night: told before in the same list, or by whatever device. */
function isAfterNight(sleep: DeviceSleepNight, before: readonly DeviceSleepNight[]): boolean {
  const stored = getStoredNight(dateOf(sleep));
  const others = before.filter((other) => other !== sleep && dateOf(other) === dateOf(sleep)).map(spanOf);
  if (stored && overlap(spanOf(sleep), sleepOfNight(stored)) === false) others.push(sleepOfNight(stored));
  return others.some(({ minutes }) => minutes >= LEAST_NIGHT_MINUTES);
}

/**
 * Whether somebody lay awake between the two, and not up. By the clock of where that night was slept: the phone may have
 * flown on since. `before`: what the device told up to the first.
 */
function isOneNight(
  first: DeviceSleepNight,
  { startTimeMs, endTimeMs }: DeviceSleepNight,
  before: readonly DeviceSleepNight[],
): boolean {
  if (!first.startTimeMs || !first.endTimeMs || !startTimeMs || !endTimeMs) return false;
  const zone = findNightOfSleep(spanOf(first))?.timezone ?? phoneTimeZone();
  const isOneDate = dateInZone(first.endTimeMs, zone) === dateInZone(endTimeMs, zone);
  const hourOf = (at: number) => (minuteOfDayInZone(at, zone) ?? 0) / 60;
  const startHour = hourOf(startTimeMs);
  const gap = startTimeMs - first.endTimeMs;
  if (isOneDate && startHour < NAP_HOUR) return gap < 3 * HOUR_MS;
  if (isOneDate) {
    const isByDay = isOneDaySleep(hourOf(first.startTimeMs), first.totalMinutes ?? 0, gap, startHour);
    return isByDay && !isAfterNight(first, before);
  }
  // Before midnight it may have been a nap.
  return gap <= HOUR_MS || isAwakeAtMidnight(first.totalMinutes ?? 0, gap, startHour);
}

/** A night that a device tells in two pieces: their sum, the gap awake. Null for two sleeps. */
function joinPieces(
  first: DeviceSleepNight,
  second: DeviceSleepNight,
  before: readonly DeviceSleepNight[],
): DeviceSleepNight | null {
  const sum = (metric: keyof SleepMinutes) => (first[metric] ?? 0) + (second[metric] ?? 0);
  if (!isOneNight(first, second, before) || sum("totalMinutes") > MAX_PLAUSIBLE_SLEEP_MINUTES) return null;
  const gap = (second.startTimeMs ?? 0) - (first.endTimeMs ?? 0);
  return {
    ...second,
    startTimeMs: first.startTimeMs,
    totalMinutes: sum("totalMinutes"),
    deepMinutes: sum("deepMinutes"),
    lightMinutes: sum("lightMinutes"),
    remMinutes: sum("remMinutes"),
    awakeMinutes: sum("awakeMinutes") + Math.round(gap / MINUTE_MS),
  };
}

/** The two as one sleep, if they are: told again, by now longer, or cut in pieces. */
function asOne(
  first: DeviceSleepNight,
  second: DeviceSleepNight,
  before: readonly DeviceSleepNight[],
): DeviceSleepNight | null {
  const isSame = overlap(spanOf(first), spanOf(second)) ?? dateOf(first) === dateOf(second);
  if (!isSame) return joinPieces(first, second, before);
  return (second.totalMinutes ?? 0) >= (first.totalMinutes ?? 0) ? second : first;
}

/** The sleeps of a device's list, the oldest first, each once and whole; those without a time last. */
export function readNights(nights: readonly DeviceSleepNight[]): DeviceSleepNight[] {
  const told = nights.map(readNight).filter((night) => night !== null);
  const rank = (night: DeviceSleepNight) => momentOf(night) || Number.MAX_VALUE;
  const sleeps: DeviceSleepNight[] = [];
  for (const night of told.sort((a, b) => rank(a) - rank(b))) {
    const last = sleeps.at(-1);
    const whole = last && asOne(last, night, sleeps);
    if (whole) sleeps.pop();
    sleeps.push(whole || night);
  }
  return sleeps;
}

/** The longest sleep of the newest date: after a nap that is still the night. */
export function latestOf(nights: readonly DeviceSleepNight[]): DeviceSleepNight | null {
  const dayOf = (night: DeviceSleepNight) => (momentOf(night) ? dateOf(night) : "");
  const newest = nights.map(dayOf).sort().at(-1);
  return nights
    .filter((night) => dayOf(night) === newest)
    .reduce<DeviceSleepNight | null>(
      (longest, night) => (longest && (longest.totalMinutes ?? 0) > (night.totalMinutes ?? 0) ? longest : night),
      null,
    );
}

/** Files each reading's night; one that fails is told in the log and takes no other with it. Never fails. */
export function storeNightReadings(device: DeviceRef, readings: readonly SensorData[]): Promise<void> {
  const isSameAccount = holdAccount();
  const isOwn = isOwnDevice(device);
  return intake.run(async () => {
    await loadPrivacyConsent();
    if (!(await isOwn)) return;
    for (const reading of readings) {
      if (!isSameAccount() || !mayStoreDeviceNight()) return;
      if (isRepeated(reading)) continue;
      try {
        await upsertRingSleepRecord(reading);
      } catch (failure) {
        log.warn("sleep ingest", device.adapterId, failure);
      }
    }
  });
}

/** Until the nights of a reading that was just handed over are filed: it finds its way to the store by itself. */
export async function filedNights(device: DeviceRef): Promise<void> {
  await wait(0);
  await storeNightReadings(device, []);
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
