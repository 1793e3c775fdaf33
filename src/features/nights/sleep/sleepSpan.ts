import { asFlag, asNumber } from "@/core/read";
import { HOUR_MS, localClock, localMoment, MINUTE_MS } from "@/core/time";
import type { DeviceRef } from "@/features/nights/devices/types";
import { isPartlySeen, minuteOfDayInZone } from "./nightAnalysis";
import { isStillPhone } from "./phoneMotion";
import { type StageMinutes, sanitizeSleepSummaryMinutes } from "./sleepMinutes";
import type { NightDate, ObservationSourceKind, SleepObservation, StoredNight } from "./types";

/** When somebody slept and for how long, as far as the source tells. */
export interface SleepSpan {
  startMs: number | undefined;
  endMs: number | undefined;
  minutes: number;
  /** The sleep has its date from another clock than the phone's, from before a flight. */
  isFromAfar?: boolean;
}

/** One sleep, and what its source's word weighs. */
export interface ToldSleep extends SleepSpan {
  /** The reading that told it. */
  id: string | undefined;
  kind: ObservationSourceKind;
  rank: number;
  /** Asleep and awake, for where no clock tells. */
  watchedMinutes: number;
  /** The sleep began earlier, went on or had gaps that nobody saw. */
  isFragment: boolean;
}

export const isFrom = ({ source }: SleepObservation, device: DeviceRef | null): boolean =>
  device !== null && source.adapterId === device.adapterId && source.deviceId === device.deviceId;

/** The user's chosen device, any device, the phone, the user, and a phone that hardly moved. */
function rankOf(kind: ObservationSourceKind, isPrimary: boolean, deepMinutes: number, minutes: number): number {
  if (isPrimary) return 4;
  if (kind === "phone_motion" && isStillPhone(deepMinutes, minutes)) return 0;
  return ["user_self_report", "phone_motion"].indexOf(kind) + 1 || 3;
}

export const spanOfSummary = (payload: Record<string, unknown>): SleepSpan => ({
  startMs: asNumber(payload.sleepStartTimeMs),
  endMs: asNumber(payload.sleepEndTimeMs),
  minutes: sanitizeSleepSummaryMinutes(asNumber(payload.totalMinutes), payload as StageMinutes),
  isFromAfar: payload.timezone !== undefined,
});

export function sleepOfSummary(summary: SleepObservation, primary: DeviceRef | null): ToldSleep {
  const { id, source, payload } = summary;
  const { mainSleep, sessionClosed, coverageRatio } = payload;
  const span = spanOfSummary(payload);
  return {
    ...span,
    watchedMinutes: span.minutes + (asNumber(payload.awakeMinutes) ?? 0),
    id,
    kind: source.kind,
    rank: rankOf(source.kind, isFrom(summary, primary), asNumber(payload.deepMinutes) ?? 0, span.minutes),
    isFragment: isPartlySeen(
      { mainSleep: asFlag(mainSleep), sessionClosed: asFlag(sessionClosed) },
      asNumber(coverageRatio),
    ),
  };
}

export function sleepOfNight(night: StoredNight): ToldSleep {
  const { sleepStartTimeMs, sleepEndTimeMs, durationMinutes, deepMinutes, awakeMinutes } = night;
  const { primarySource, fieldSources } = night;
  const stages = fieldSources?.sleepStages;
  return {
    startMs: sleepStartTimeMs,
    endMs: sleepEndTimeMs,
    minutes: durationMinutes,
    watchedMinutes: durationMinutes + awakeMinutes,
    id: stages?.observationId,
    kind: primarySource,
    rank: rankOf(primarySource, stages?.role === "primary_sleep", deepMinutes, durationMinutes),
    isFragment: isPartlySeen(stages, stages?.observationWindow?.coverage),
  };
}

/** Until this hour somebody who was up is still going back to bed; later it is a nap. */
export const NAP_HOUR = 8;
const EVENING = 18;
/** Who sleeps longer by day works at night. */
const LONGEST_NAP_MINUTES = 240;
const isByDay = (hour: number) => hour >= NAP_HOUR && hour < EVENING;

/** A nap in the daytime is no night, though nothing else is known of its date. `zone`: where it was slept, if that is known. */
export function isDayNap({ startMs, endMs, minutes }: SleepSpan, zone?: string): boolean {
  if (startMs === undefined) return false;
  const minute = zone === undefined ? null : minuteOfDayInZone(startMs, zone);
  const hour = minute === null ? localClock(startMs).hour : minute / 60;
  const length = endMs === undefined ? minutes : (endMs - startMs) / MINUTE_MS;
  return isByDay(hour) && length < LONGEST_NAP_MINUTES;
}

/** A doze after work, or the first hours of a night of which nobody knows yet how it went on; `endDate`: when it ended. */
export function isOfEvening({ startMs, minutes }: SleepSpan, endDate: NightDate): boolean {
  if (startMs === undefined) return false;
  const { date, hour } = localClock(startMs);
  return date === endDate && hour >= EVENING && minutes < LONGEST_NAP_MINUTES;
}

/**
 * Who slept for two hours, woke before midnight and sleeps again after it, within three hours, lay awake in one night. After
 * less sleep it was a doze. `hour`: when he sleeps again.
 */
export const isAwakeAtMidnight = (minutesBefore: number, gapMs: number, hour: number): boolean =>
  minutesBefore >= 120 && gapMs < 3 * HOUR_MS && hour < NAP_HOUR;

/** Who lies down when others get up has worked at night; two hours earlier, too, unless he then sleeps a whole night. */
const liesDownLate = (hour: number, minutes: number) => hour >= (minutes < LONGEST_NAP_MINUTES ? 4 : 6);

/**
 * He may sleep his day in two pieces, as others lie awake in the midst of their night: for two hours, and again within three,
 * or for less, and again within one. After a night's sleep these are naps. Hours by the clock of that place.
 */
export const isOneDaySleep = (startHour: number, minutesBefore: number, gapMs: number, hour: number): boolean =>
  liesDownLate(startHour, minutesBefore) &&
  startHour < hour &&
  isByDay(hour) &&
  gapMs < (minutesBefore >= 120 ? 3 : 1) * HOUR_MS;

/** A night that was slept by day, by the clock of that place. Who works at night may sleep it in pieces. */
export function isDaySleep({
  sleepStartTimeMs,
  timezone,
}: Pick<StoredNight, "sleepStartTimeMs" | "timezone">): boolean {
  const minute = sleepStartTimeMs === undefined ? null : minuteOfDayInZone(sleepStartTimeMs, timezone);
  return minute !== null && isByDay(minute / 60);
}

/** Whether two sleeps have time in common; undefined where nobody can say. */
export function overlap(sleep: SleepSpan, other: SleepSpan): boolean | undefined {
  if (sleep.startMs === undefined || other.startMs === undefined || other.endMs === undefined) return undefined;
  const endMs = sleep.endMs ?? sleep.startMs + sleep.minutes * MINUTE_MS;
  return sleep.startMs < other.endMs && endMs > other.startMs;
}

/**
 * One source can tell several sleeps of a date: the night, a nap, the first hour of the next night when a device reports
 * before midnight. True when `other` is the night: the longer one. One from afar gives way to a night that was begun here
 * the evening before.
 */
export function isBesideTheNight(sleep: SleepSpan, other: SleepSpan, nightDate: NightDate): boolean {
  if (overlap(sleep, other) !== false) return false;
  if (sleep.endMs === undefined) return true;
  const [near, far] = sleep.isFromAfar ? [other, sleep] : [sleep, other];
  const isNightHere = (near.startMs ?? 0) < localMoment(nightDate) && near.minutes >= far.minutes / 2;
  if (far.isFromAfar && !near.isFromAfar && isNightHere) return sleep === far;
  return sleep.minutes < other.minutes;
}

/** From here on a night counts as long: less is half of one at most. */
const LONG_MS = 4 * HOUR_MS;

/**
 * How much of a night was watched, in halves: 0 from four hours on, -1 from two, and so on. By the clock: who lay awake for
 * hours has slept little, but was watched all night. By the user's word it was all of it.
 */
function reachOf({ startMs, endMs, watchedMinutes, kind }: ToldSleep): number {
  if (kind === "user_self_report") return 0;
  const spanMs = startMs === undefined || endMs === undefined ? watchedMinutes * MINUTE_MS : endMs - startMs;
  return Math.min(0, Math.floor(Math.log2(Math.max(spanMs, MINUTE_MS) / LONG_MS)));
}

/** What was seen of the night: a nap and the hours until a ring was taken off tell less than a long sleep with gaps. */
export const compareSeen = (a: ToldSleep, b: ToldSleep): number =>
  reachOf(a) - reachOf(b) || Number(b.isFragment) - Number(a.isFragment);

/** Its source saw the sleep itself, to its end. */
export const isSleepSeen = ({ minutes, isFragment, rank }: ToldSleep): boolean =>
  minutes > 0 && !isFragment && rank > 0;

export const isWholeNight = (sleep: ToldSleep): boolean => reachOf(sleep) === 0 && isSleepSeen(sleep);

/**
 * Positive when `a` tells better of a night than `b`: by what was seen of it, then by whose word it is; 0 where only their age
 * can tell. Each sleep is weighed by itself: were two measured against each other, three phones could each hold the one that
 * beats the next, and would overwrite one another for ever.
 */
export const compareSleeps = (a: ToldSleep, b: ToldSleep): number =>
  Number(a.minutes > 0) - Number(b.minutes > 0) || (a.minutes > 0 ? compareSeen(a, b) || a.rank - b.rank : 0);
