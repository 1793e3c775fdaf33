import { asFlag, asNumber } from "@/core/read";
import { localClock, localMoment, MINUTE_MS } from "@/core/time";
import type { DeviceRef } from "@/features/nights/devices/types";
import { isPartlySeen } from "./nightAnalysis";
import { type StageMinutes, sanitizeSleepSummaryMinutes } from "./sleepMinutes";
import type { FieldRef, NightDate, ObservationSourceKind, SleepNight, SleepObservation } from "./types";

/** When somebody slept and for how long, as far as the source tells. */
export interface SleepSpan {
  startMs: number | undefined;
  endMs: number | undefined;
  minutes: number;
  /** It has its date from another clock than the phone's, from before a flight. */
  isFromAfar?: boolean;
}

/** One sleep, and what its source's word weighs. */
export interface ToldSleep extends SleepSpan {
  /** The reading that told it. */
  id: string | undefined;
  kind: ObservationSourceKind;
  rank: number;
  /** It began earlier, went on or had gaps that nobody saw. */
  isFragment: boolean;
}

export const isFrom = ({ source }: SleepObservation, device: DeviceRef | null): boolean =>
  device !== null && source.adapterId === device.adapterId && source.deviceId === device.deviceId;

/** The user's chosen device, any device, the phone, the user. */
function rankOf(kind: ObservationSourceKind, role?: FieldRef["role"]): number {
  if (role === "primary_sleep") return 4;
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
  return {
    ...spanOfSummary(payload),
    id,
    kind: source.kind,
    rank: rankOf(source.kind, isFrom(summary, primary) ? "primary_sleep" : undefined),
    isFragment: isPartlySeen(
      { mainSleep: asFlag(mainSleep), sessionClosed: asFlag(sessionClosed) },
      asNumber(coverageRatio),
    ),
  };
}

export function sleepOfNight(night: SleepNight): ToldSleep {
  const { sleepStartTimeMs, sleepEndTimeMs, durationMinutes, primarySource, fieldSources } = night;
  const stages = fieldSources?.sleepStages;
  return {
    startMs: sleepStartTimeMs,
    endMs: sleepEndTimeMs,
    minutes: durationMinutes,
    id: stages?.observationId,
    kind: primarySource,
    rank: rankOf(primarySource, stages?.role),
    isFragment: isPartlySeen(stages, stages?.observationWindow?.coverage),
  };
}

/** Until this hour somebody who was up is still going back to bed; later it is a nap. */
export const NAP_HOUR = 8;
const EVENING = 18;
/** Who sleeps longer by day works at night. */
const LONGEST_NAP_MINUTES = 240;

/** A nap in the daytime is no night, though nothing else is known of its date. */
export function isDayNap({ startMs, endMs, minutes }: SleepSpan): boolean {
  if (startMs === undefined) return false;
  const { hour } = localClock(startMs);
  const length = endMs === undefined ? minutes : (endMs - startMs) / MINUTE_MS;
  return hour >= NAP_HOUR && hour < EVENING && length < LONGEST_NAP_MINUTES;
}

/** Whether they have time in common; undefined where nobody can say. */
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

/**
 * A part of what another source saw whole, a nap beside it, or another sleep that was only guessed to be of this date. By
 * the clock: who lay awake for hours has slept little, but was watched all night.
 */
export function isLesser(sleep: ToldSleep, other: ToldSleep): boolean {
  if (sleep.startMs === undefined || other.startMs === undefined || other.endMs === undefined) return false;
  if (sleep.endMs === undefined) return !overlap(sleep, other);
  return sleep.endMs - sleep.startMs < (other.endMs - other.startMs) / 2;
}

/**
 * Positive when `a` tells better of a night than `b`, which every phone must find alike: whole sleeps before fragments, then
 * by whose word it is. 0 where only their age can tell, as of two tellings of one reading.
 */
export function compareSleeps(a: ToldSleep, b: ToldSleep): number {
  if (a.minutes <= 0 || b.minutes <= 0) return Number(a.minutes > 0) - Number(b.minutes > 0);
  if (a.id !== undefined && a.id === b.id) return 0;
  return (
    Number(isLesser(b, a)) - Number(isLesser(a, b)) || Number(b.isFragment) - Number(a.isFragment) || a.rank - b.rank
  );
}
