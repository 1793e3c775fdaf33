/*
 * Turns diary nights into figures and verdicts. Each night passes through nightMetrics, which
 * gives time in bed and time asleep, or null when the night can't be measured; isValidNight then
 * also drops special nights, and periodStats sums up what is left. Times are compared through
 * planClock, where an unreadable time becomes NaN and so fails the range and grace checks instead
 * of throwing. Nothing here keeps state, so the functions can be called in any order.
 */
import { mean } from "@/core/mean";
import { addCivilDays, bedLeadMinutes, parseHm, timeInBedMinutes } from "./planClock";

export const ADHERENCE_BED_GRACE_MIN = 15;
export const ADHERENCE_WAKE_GRACE_MIN = 30;

/**
 * Each figure lies inside its own bucket, so bucketToMinutes followed by minutesToBucket gives the
 * same bucket back: "30_60" becomes 45, and 45 is "30_60" again.
 */
export const BUCKET_MINUTES = { none: 0, lt15: 10, "15_30": 20, "30_60": 45, "1_2h": 90, gt2h: 150 } as const;
export type AwakeBucket = keyof typeof BUCKET_MINUTES;
/**
 * Must run from shortest to longest, because differsByMoreThanOneBucket takes the distance between
 * positions in this list.
 */
export const BUCKET_ORDER: readonly AwakeBucket[] = ["none", "lt15", "15_30", "30_60", "1_2h", "gt2h"];

/** One night as the plan sees it. Minutes are of being awake in bed. */
export interface CbtiDiaryCore {
  nightDate: string;
  bedTime: string | null;
  wakeTime: string | null;
  preLightsMin?: number | null;
  solMin: number | null;
  wasoMin: number | null;
  emaMin: number | null;
  /** 0 to 4. */
  sleepiness?: number | null;
  /** Illness, travel and the like: the night counts for nothing. */
  special?: string | null;
  deviceMetrics?: { tibMin: number; tstMin: number };
}

export interface NightMetrics {
  tibMin: number;
  tstMin: number;
  se: number;
}

export interface PlanWindow {
  wakeAnchor: string;
  earliestBedTime: string | null;
}

export interface CbtiPeriodStats {
  nights: number;
  validNights: number;
  adherentNights: number;
  avgTibMin: number;
  avgTstMin: number;
  /** Sleep over time in bed, of all nights together. */
  se: number;
  avgSolMin: number | null;
  avgWasoMin: number | null;
  solSamples: number;
  wasoSamples: number;
  sleepinessAvg: number | null;
  keptWakeNights: number;
  specialNights: number;
}

const SHORTEST_IN_BED = 60;
const LONGEST_IN_BED = 1080;
/**
 * Both ends count, and NaN lies in no range.
 */
const within = (value: number, least: number, most: number) => value >= least && value <= most;

/**
 * A limit belongs to the bucket above it: 15 gives "15_30" and 120 gives "gt2h".
 */
export function minutesToBucket(minutes: number): AwakeBucket {
  if (minutes <= 0) return "none";
  if (minutes < 15) return "lt15";
  if (minutes < 30) return "15_30";
  if (minutes < 60) return "30_60";
  return minutes < 120 ? "1_2h" : "gt2h";
}

export const bucketToMinutes = (bucket: AwakeBucket): number => BUCKET_MINUTES[bucket];
/**
 * 14 and 29 minutes are neighbours and pass as alike; 14 and 30 are two buckets apart and differ.
 */
export const differsByMoreThanOneBucket = (a: number, b: number): boolean =>
  Math.abs(BUCKET_ORDER.indexOf(minutesToBucket(a)) - BUCKET_ORDER.indexOf(minutesToBucket(b))) > 1;

const awakeMinutes = ({ preLightsMin, solMin, wasoMin, emaMin }: CbtiDiaryCore) =>
  [preLightsMin, solMin, wasoMin, emaMin].filter((minutes) => minutes !== null && minutes !== undefined);
const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
/**
 * Null keeps "no answers" apart from a real average of 0.
 */
const meanOf = (values: number[]) => (values.length ? mean(values) : null);

/**
 * An answer of 0 is an answer, hence the type check. preLightsMin isn't required, though it is
 * subtracted when given.
 */
export const hasRequiredFields = ({ bedTime, wakeTime, solMin, wasoMin, emaMin }: CbtiDiaryCore): boolean =>
  Boolean(bedTime && wakeTime) && [solMin, wasoMin, emaMin].every((minutes) => typeof minutes === "number");

export type DiaryError = "invalid_awake_minutes" | "invalid_bed_window" | "awake_exceeds_time_in_bed";

/**
 * Null means that no contradiction was found, not that the night is complete: a missing time also
 * gives null, so nightMetrics asks hasRequiredFields first.
 */
export function diaryTimelineError(night: CbtiDiaryCore): DiaryError | null {
  const awake = awakeMinutes(night);
  if (!awake.every((minutes) => Number.isFinite(minutes) && minutes >= 0)) return "invalid_awake_minutes";
  if (!night.bedTime || !night.wakeTime) return null;
  const inBed = timeInBedMinutes(night.bedTime, night.wakeTime);
  // Equal bed and wake times count as 1440 minutes and are refused here, as are unreadable ones.
  if (!within(inBed, SHORTEST_IN_BED, LONGEST_IN_BED)) return "invalid_bed_window";
  return sum(awake) > inBed ? "awake_exceeds_time_in_bed" : null;
}

/** A device's measure counts only where it fits the times that the user gave. */
function measuredMetrics(night: CbtiDiaryCore, tibMin: number, tstMin: number): NightMetrics | null {
  const awake = awakeMinutes(night);
  // One minute of slack absorbs rounding. With 420 in bed and 400 asleep, the user's times may
  // span 419 to 421 minutes, and the awake minutes may add up to 21.
  const fits =
    within(tibMin, SHORTEST_IN_BED, LONGEST_IN_BED) &&
    within(tstMin, 0, tibMin) &&
    Math.abs(timeInBedMinutes(night.bedTime, night.wakeTime) - tibMin) <= 1 &&
    awake.every((minutes) => minutes >= 0) &&
    sum(awake) <= tibMin - tstMin + 1;
  return fits ? { tibMin, tstMin, se: tstMin / tibMin } : null;
}

export function nightMetrics(night: CbtiDiaryCore): NightMetrics | null {
  const { deviceMetrics, bedTime, wakeTime } = night;
  // A device measure that doesn't fit gives null; there is no falling back to the user's answers.
  if (deviceMetrics) return measuredMetrics(night, deviceMetrics.tibMin, deviceMetrics.tstMin);
  if (!hasRequiredFields(night) || diaryTimelineError(night)) return null;
  const tibMin = timeInBedMinutes(bedTime, wakeTime);
  const tstMin = tibMin - sum(awakeMinutes(night));
  return { tibMin, tstMin, se: tstMin / tibMin };
}

export const isValidNight = (night: CbtiDiaryCore): boolean => !night.special && nightMetrics(night) !== null;

export function keptWakeAnchor({ wakeTime }: CbtiDiaryCore, wakeAnchor: string): boolean {
  // The shorter way round the clock counts: 23:50 and 00:10 are 1420 minutes apart by subtraction,
  // but really 20.
  const apart = Math.abs(parseHm(wakeTime) - parseHm(wakeAnchor));
  return Math.min(apart, 1440 - apart) <= ADHERENCE_WAKE_GRACE_MIN;
}

export function isAdherentNight(night: CbtiDiaryCore, { wakeAnchor, earliestBedTime }: PlanWindow): boolean {
  if (!night.bedTime || !keptWakeAnchor(night, wakeAnchor)) return false;
  if (!earliestBedTime) return true;
  // Leads before the wake anchor are compared, not clock times, so midnight doesn't matter. For
  // 00:30 and an anchor of 06:00 the lead is 330, and 345 is allowed. Going to bed late is no
  // breach.
  const allowed = bedLeadMinutes(earliestBedTime, wakeAnchor) + ADHERENCE_BED_GRACE_MIN;
  return bedLeadMinutes(night.bedTime, wakeAnchor) <= allowed;
}

export function rollingWindow<T extends { nightDate: string }>(nights: T[], endDate: string, days = 7): T[] {
  // The end date is one of the days, so 7 days start 6 days earlier. Dates compare as text, which
  // needs the YYYY-MM-DD form.
  const start = addCivilDays(endDate, 1 - days);
  return nights.filter(({ nightDate }) => nightDate >= start && nightDate <= endDate);
}

const numbers = (values: (number | null | undefined)[]) => values.filter((value) => typeof value === "number");

export function periodStats(nights: CbtiDiaryCore[], window: PlanWindow): CbtiPeriodStats {
  const valid = nights.filter(isValidNight);
  // The null filter only satisfies the type, as valid nights have metrics.
  const metrics = valid.map(nightMetrics).filter((night) => night !== null);
  const inBed = sum(metrics.map(({ tibMin }) => tibMin));
  const asleep = sum(metrics.map(({ tstMin }) => tstMin));
  const latencies = numbers(valid.map(({ solMin }) => solMin));
  const wakings = numbers(valid.map(({ wasoMin }) => wasoMin));
  // Averages use valid nights, but keptWakeNights also counts special and unmeasurable ones. The
  // efficiency weighs nights by length: 420 of 480 and 180 of 360 minutes give 600/840, about
  // 0.71, not the mean of the two ratios.
  return {
    nights: nights.length,
    validNights: valid.length,
    adherentNights: valid.filter((night) => isAdherentNight(night, window)).length,
    avgTibMin: valid.length ? inBed / valid.length : 0,
    avgTstMin: valid.length ? asleep / valid.length : 0,
    se: inBed > 0 ? asleep / inBed : 0,
    avgSolMin: meanOf(latencies),
    avgWasoMin: meanOf(wakings),
    solSamples: latencies.length,
    wasoSamples: wakings.length,
    sleepinessAvg: meanOf(numbers(valid.map(({ sleepiness }) => sleepiness))),
    keptWakeNights: nights.filter((night) => keptWakeAnchor(night, window.wakeAnchor)).length,
    specialNights: nights.filter(({ special }) => special).length,
  };
}
