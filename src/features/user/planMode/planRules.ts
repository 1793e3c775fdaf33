/*
 * Turns diary nights into a prescribed time in bed, first from a baseline period and then week by
 * week. evaluateBaseline says whether there are enough valid nights to start, initialWindow makes
 * the first prescription, and settleWeek changes it according to the verdict of judgeWeek.
 * Proposed lengths go through clampTib, which keeps them between a fixed floor and a ceiling taken
 * from the baseline. The wake time is the fixed point: the earliest bedtime is counted back from
 * it. Nothing is stored here, so callers must hand in the current prescription and the diary
 * entries each time.
 */
import { type CbtiDiaryCore, type CbtiPeriodStats, isValidNight, periodStats, rollingWindow } from "./diaryRules";
import { addCivilDays, addMinutesHm, averageBedTime, roundTo15, TIB_STEP_MIN } from "./planClock";

/** How the time in bed is found and changed. The maker's server settles each week by the same rules. */
export const CBTI_ENGINE_VERSION = "cbti-rules-3";
/**
 * Minutes, so five and a half hours. It beats the baseline wherever the two disagree.
 */
export const TIB_FLOOR_MIN = 330;
export const TIB_HARD_CEILING_MIN = 540;
export const BASELINE_DAYS = 7;
export const BASELINE_MAX_DAYS = 14;
/**
 * Asked of the baseline as well as of each weekly settlement.
 */
export const MIN_VALID_NIGHTS = 5;
/**
 * Compared with the average of the week, not with a single night.
 */
export const SHORT_SLEEP_MIN = 300;
/** After such a night nobody should drive, and after a second one a doctor should know. */
export const VERY_SHORT_SLEEP_MIN = 180;

export type SettlementReason =
  | "insufficient_nights"
  | "low_adherence"
  | "short_sleep"
  | "missing_sleepiness"
  | "sleepy"
  | "se_high"
  | "se_good"
  | "se_ok"
  | "se_low";
export type SettlementSuggestion = "backfill" | "offer_gentle" | "offer_pause";

export interface CbtiSettlement {
  engineVersion: string;
  reason: SettlementReason;
  stats: CbtiPeriodStats;
  oldTibMin: number;
  newTibMin: number;
  deltaMin: number;
  earliestBedTime: string;
  suggestions: SettlementSuggestion[];
}

/** Never more time in bed than the baseline week had. */
export function tibCeiling(baselineTibMin: number | null): number {
  // A baseline of null, zero or less counts as unknown and leaves the hard ceiling alone to
  // decide.
  const most = Math.min(baselineTibMin && baselineTibMin > 0 ? baselineTibMin : Infinity, TIB_HARD_CEILING_MIN);
  // Rounding down keeps the step from lifting the result above the baseline. The floor is applied
  // last, so a baseline of 300 still gives 330.
  return Math.max(TIB_FLOOR_MIN, Math.floor(most / TIB_STEP_MIN) * TIB_STEP_MIN);
}

/**
 * Rounds first and cuts afterwards, so a value rounded upwards cannot pass the ceiling. The
 * ceiling is at least the floor, so the two limits cannot cross.
 */
export const clampTib = (tibMin: number, baselineTibMin: number | null): number =>
  Math.min(Math.max(roundTo15(tibMin), TIB_FLOOR_MIN), tibCeiling(baselineTibMin));

export const earliestBedFor = (wakeAnchor: string, tibMin: number): string => addMinutesHm(wakeAnchor, -tibMin);

/**
 * Looks at 14 days at most, counted from startDate: a dayCount of 10 ends the range nine days
 * after the start. A dayCount of 20 still ends it thirteen days after.
 */
export function evaluateBaseline(
  nights: CbtiDiaryCore[],
  startDate: string,
  dayCount: number,
  wakeAnchor: string,
  endDate = addCivilDays(startDate, Math.min(dayCount, BASELINE_MAX_DAYS) - 1),
) {
  // Dates are compared as text, which is right only while they are all written year first with
  // padded months and days.
  const taken = nights.filter(({ nightDate }) => nightDate >= startDate && nightDate <= endDate);
  const { validNights, avgTibMin, avgTstMin, se } = periodStats(taken, { wakeAnchor, earliestBedTime: null });
  const avgBedTime = averageBedTime(taken.filter(isValidNight).map(({ bedTime }) => bedTime));
  const isReady = dayCount >= BASELINE_DAYS && validNights >= MIN_VALID_NIGHTS;
  // Nine days with four valid nights give "extend", fourteen days with four give "restart", and
  // seven days with five are enough for "ready".
  const status = isReady ? "ready" : dayCount >= BASELINE_MAX_DAYS ? "restart" : "extend";
  return { status, validNights, avgTibMin, avgTstMin, se, avgBedTime } as const;
}

export function initialWindow(baseline: {
  baselineSe: number;
  baselineAvgTibMin: number;
  baselineAvgTstMin: number;
  wakeAnchor: string;
}) {
  const { baselineSe, baselineAvgTibMin, baselineAvgTstMin, wakeAnchor } = baseline;
  // A good sleeper keeps the average time in bed; anybody else gets the average time asleep as the
  // new time in bed. With 480 minutes in bed and 360 asleep the efficiency is 0.75, so 360 is
  // prescribed, and a wake time of 07:00 gives 01:00.
  const isGood = baselineSe >= 0.85;
  const prescribedTibMin = clampTib(isGood ? baselineAvgTibMin : baselineAvgTstMin, baselineAvgTibMin);
  const reason = isGood ? "se_already_good" : "from_avg_sleep";
  return { prescribedTibMin, earliestBedTime: earliestBedFor(wakeAnchor, prescribedTibMin), reason } as const;
}

type Verdict = [reason: SettlementReason, change: number, ...suggestions: SettlementSuggestion[]];

/**
 * The first rule that fits wins, so doubts about the data and short sleep come before efficiency.
 * A change of 0 holds the window.
 */
function judgeWeek(stats: CbtiPeriodStats, requireSleepiness: boolean): Verdict {
  const { validNights, adherentNights, avgTstMin, se, sleepinessAvg } = stats;
  if (validNights < MIN_VALID_NIGHTS) return ["insufficient_nights", 0, "backfill"];
  // Exactly half is enough: 3 adherent nights of 6 pass, 2 of 5 do not.
  if (adherentNights * 2 < validNights) return ["low_adherence", 0];
  if (avgTstMin < SHORT_SLEEP_MIN) return ["short_sleep", 0, "offer_gentle"];
  if (requireSleepiness && sleepinessAvg === null) return ["missing_sleepiness", 0];
  // Sleepiness blocks the larger step and the cut, but an efficiency of 0.85 still earns 15
  // minutes.
  if (sleepinessAvg !== null && sleepinessAvg >= 3) {
    return ["sleepy", se >= 0.85 ? 15 : 0, "offer_gentle", "offer_pause"];
  }
  // The larger step needs a known, low sleepiness. At an efficiency of 0.92, an average of 2.5 or
  // a missing one falls through to 15 minutes.
  if (se >= 0.9 && sleepinessAvg !== null && sleepinessAvg <= 2) return ["se_high", 30];
  if (se >= 0.85) return ["se_good", 15];
  return se >= 0.8 ? ["se_ok", 0] : ["se_low", -15];
}

export function settleWeek(week: {
  wakeAnchor: string;
  prescribedTibMin: number;
  baselineTibMin: number | null;
  entries: CbtiDiaryCore[];
  settlementNightDate: string;
  requireSleepiness?: boolean;
}): CbtiSettlement {
  const { wakeAnchor, prescribedTibMin: oldTibMin, baselineTibMin, entries, settlementNightDate } = week;
  // The week is measured against the window that was in force during it, not against the one about
  // to be set.
  const window = { wakeAnchor, earliestBedTime: earliestBedFor(wakeAnchor, oldTibMin) };
  const stats = periodStats(rollingWindow(entries, settlementNightDate), window);
  const [reason, change, ...suggestions] = judgeWeek(stats, week.requireSleepiness ?? false);
  // An unchanged week skips the clamp, so the old value stays exactly as it was. Otherwise the
  // clamp may swallow the change: 330 less 15 comes back as 330, and deltaMin is 0 although the
  // reason is "se_low".
  const newTibMin = change === 0 ? oldTibMin : clampTib(oldTibMin + change, baselineTibMin);
  return {
    engineVersion: CBTI_ENGINE_VERSION,
    reason,
    stats,
    oldTibMin,
    newTibMin,
    deltaMin: newTibMin - oldTibMin,
    earliestBedTime: earliestBedFor(wakeAnchor, newTibMin),
    suggestions,
  };
}

/**
 * Compares the outcome and not the figures behind it: two results with different stats or old
 * times still count as the same.
 */
export const sameSettlement = (a: CbtiSettlement, b: CbtiSettlement): boolean =>
  a.reason === b.reason && a.newTibMin === b.newTibMin;
