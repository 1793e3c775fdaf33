import { asNumber } from "@/core/read";
import { HOUR_MS, MINUTE_MS } from "@/core/time";
import { dateInZone } from "./nightAnalysis";
import { currentNights } from "./nightStore";
import { type StageMinutes, sanitizeSleepSummaryMinutes } from "./sleepMinutes";
import type { SleepNight } from "./types";

/** When somebody slept and for how long, as far as the source tells. */
interface SleepSpan {
  startMs: number | undefined;
  endMs: number | undefined;
  minutes: number;
}

export const spanOfNight = (night: SleepNight): SleepSpan => ({
  startMs: night.sleepStartTimeMs,
  endMs: night.sleepEndTimeMs,
  minutes: night.durationMinutes,
});

export const spanOfSummary = (payload: Record<string, unknown>): SleepSpan => ({
  startMs: asNumber(payload.sleepStartTimeMs),
  endMs: asNumber(payload.sleepEndTimeMs),
  minutes: sanitizeSleepSummaryMinutes(asNumber(payload.totalMinutes), payload as StageMinutes),
});

/**
 * One date can hold several sleeps: the night, a nap, the first hour of the next night when a device reports before
 * midnight. True when `other` is the night and `sleep` another one, far shorter or only guessed to be of this date.
 */
export function isBesideTheNight(sleep: SleepSpan, other: SleepSpan): boolean {
  if (sleep.startMs === undefined || other.startMs === undefined || other.endMs === undefined) return false;
  const endMs = sleep.endMs ?? sleep.startMs + sleep.minutes * MINUTE_MS;
  const isApart = sleep.startMs >= other.endMs || endMs <= other.startMs;
  return isApart && (sleep.endMs === undefined || sleep.minutes < other.minutes / 2);
}

const isNear = (a: number | undefined, b: number) => a !== undefined && Math.abs(a - b) <= HOUR_MS;

/**
 * The stored night of this very sleep. Devices tell of a night again for days, also after a flight, when the phone's own
 * calendar would give it the date of the night before.
 */
export function findNightOfSleep(startMs: number | undefined, endMs: number | undefined): SleepNight | undefined {
  if (startMs === undefined || endMs === undefined) return undefined;
  return currentNights().find(
    ({ nightDate, timezone, sleepStartTimeMs, sleepEndTimeMs }) =>
      isNear(sleepStartTimeMs, startMs) && isNear(sleepEndTimeMs, endMs) && dateInZone(endMs, timezone) === nightDate,
  );
}
