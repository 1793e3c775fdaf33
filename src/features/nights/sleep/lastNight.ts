import { tonightsDay } from "@/core/days";
import { isUsableAnalysisNight, watchedMinutes } from "./nightAnalysis";
import { getNightDateBeforeNow, getNightDateFromDate } from "./nightDate";
import { getSleepNight } from "./nightStore";
import type { NightDate, SleepNight } from "./types";

/** Who has slept less and is awake before four lies awake: his night isn't over. */
export const LEAST_NIGHT_MINUTES = 240;

/**
 * The night that the user means by "last night" (昨晚), by the phone's own clock: the one that ended today, with or
 * without data. Until 04:00 it is still the one that ended yesterday, unless today's is already slept.
 */
export function getLastNightDate(at?: number): NightDate {
  const today = getSleepNight(getNightDateFromDate(at));
  const isSlept = today && isUsableAnalysisNight(today) && watchedMinutes(today) >= LEAST_NIGHT_MINUTES;
  return isSlept ? today.nightDate : getNightDateBeforeNow(at);
}

/** Last night as it is stored; null when nothing is known of it. */
export const getLastNight = (): SleepNight | null => getSleepNight(getLastNightDate());

/** The night in progress (今晚), by the phone's own clock: until noon the one that ends today, from noon on the coming one. */
export const getTonightDate = (at?: number): NightDate => tonightsDay(at);
