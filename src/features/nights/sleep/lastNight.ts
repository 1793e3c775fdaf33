import { isUsableAnalysisNight } from "./nightAnalysis";
import { getNightDateBeforeNow, getNightDateFromDate } from "./nightDate";
import { getSleepNight } from "./nightStore";
import type { NightDate, SleepNight } from "./types";

/**
 * The night that the user means by "last night" (昨晚), by the phone's own clock: the one that ended today, with or
 * without data. Until 04:00 it is still the one that ended yesterday, unless today's is already stored.
 */
export function getLastNightDate(at?: number): NightDate {
  const today = getSleepNight(getNightDateFromDate(at));
  return today && isUsableAnalysisNight(today) ? today.nightDate : getNightDateBeforeNow(at);
}

/** Last night as it is stored; null when nothing is known of it. */
export const getLastNight = (): SleepNight | null => getSleepNight(getLastNightDate());
