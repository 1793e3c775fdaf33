import { DAY_MS } from "@/core/time";
import { getNightDateFromDate, getNightDateFromIso, isPlausibleNightDate } from "./nightDate";
import type { NightDate, SleepStageEntry, StageMetric, StoredNight } from "./types";

export const MAX_PLAUSIBLE_SLEEP_MINUTES = 720;
/** Above it a device's timestamp is in milliseconds, below in seconds. */
const FIRST_MILLISECOND_TIMESTAMP = 1_000_000_000_000;
const FIRST_YEAR = 2020;
const LAST_YEAR = 2035;
const TOLERANCE_MINUTES = 3;

export type StageMinutes = { [metric in StageMetric]?: number };

const isFiniteNumber = (value: unknown): value is number => typeof value === "number" && Number.isFinite(value);
const isPlausibleMinutes = (value: unknown): value is number =>
  isFiniteNumber(value) && value >= 0 && value <= MAX_PLAUSIBLE_SLEEP_MINUTES;

/** Milliseconds, or null for a time that a working device clock cannot have shown. */
export function stageTimestampToMs(timestamp: number | null | undefined): number | null {
  if (!isFiniteNumber(timestamp) || timestamp <= 0) return null;
  const at = timestamp > FIRST_MILLISECOND_TIMESTAMP ? timestamp : timestamp * 1000;
  const year = new Date(at).getFullYear();
  return year >= FIRST_YEAR && year <= LAST_YEAR && at <= Date.now() + DAY_MS ? at : null;
}

export function sanitizeSleepStages(stages: readonly SleepStageEntry[] | undefined): SleepStageEntry[] | undefined {
  const valid = (Array.isArray(stages) ? stages : []).filter((entry) => stageTimestampToMs(entry?.timestamp) !== null);
  return valid.length ? valid : undefined;
}

/** A device that knows no stages may fill one with the highest number that it can write: then none of them counts. */
export const withPlausibleStages = <Night extends StageMinutes>(night: Night): Night => {
  const { deepMinutes = 0, lightMinutes = 0, remMinutes = 0, awakeMinutes = 0 } = night;
  const isPlausible = [deepMinutes, lightMinutes, remMinutes, awakeMinutes].every(isPlausibleMinutes);
  return isPlausible ? night : { ...night, deepMinutes: 0, lightMinutes: 0, remMinutes: 0, awakeMinutes: 0 };
};

/** The minutes asleep: the stages' sum when the total merely rounds it or counts the minutes awake too. */
export function sanitizeSleepSummaryMinutes(total: number | undefined, parts: StageMinutes = {}): number {
  if (!isPlausibleMinutes(total)) return 0;
  const { deepMinutes: deep, lightMinutes: light, remMinutes: rem, awakeMinutes: awake = 0 } = parts;
  if (![deep, light, rem, awake].every(isPlausibleMinutes)) return total;
  const asleep = (deep ?? 0) + (light ?? 0) + (rem ?? 0);
  if (asleep <= 0 || asleep + awake > MAX_PLAUSIBLE_SLEEP_MINUTES) return total;
  const matches = (sum: number) => Math.abs(total - sum) <= TOLERANCE_MINUTES;
  return total === 0 || matches(asleep) || matches(asleep + awake) ? asleep : total;
}

export const effectiveSleepDurationMinutes = (night: StageMinutes & { durationMinutes?: number }): number =>
  sanitizeSleepSummaryMinutes(night.durationMinutes, night);

export function normalizeSleepNightDuration(night: StoredNight): StoredNight {
  const durationMinutes = effectiveSleepDurationMinutes(night);
  return durationMinutes === 0 || durationMinutes === night.durationMinutes ? night : { ...night, durationMinutes };
}

/** Hours below which a short night can't score higher. */
const SCORE_CAPS = [
  [3, 52],
  [4, 58],
  [5, 65],
  [6, 72],
  [7, 80],
] as const;

export function computeSleepScore(total: number, deep: number, rem: number): number {
  if (!(total > 0)) return 0;
  const base = Math.round(50 + (120 * deep) / total + (40 * rem) / total);
  const [, cap = 99] = SCORE_CAPS.find(([hours]) => total / 60 < hours) ?? [];
  return Math.max(40, Math.min(base, cap, 99));
}

/** The first believable date among the night's end, the device's own day and the time of the reading. */
export function resolveSleepNightDateFromRingTimestamps(
  sleepEnd: number | null,
  sleepDay: number | null,
  observedAtIso: string | null,
  now = Date.now(),
): NightDate {
  const times = [sleepEnd, sleepDay].map(stageTimestampToMs).filter((at) => at !== null);
  const dates = times.map(getNightDateFromDate);
  if (observedAtIso) dates.push(getNightDateFromIso(observedAtIso));
  return dates.find((date) => isPlausibleNightDate(date, now)) ?? getNightDateFromDate(now);
}
