import { planBlocksNow } from "@/features/user/planMode/planMode";
import { getDisplaySleepWindow } from "./displayNight";
import { getLastNightDate } from "./lastNight";
import { analysisMetricValue, selectNightWindow } from "./nightAnalysis";
import { currentNights } from "./nightStore";
import type { SleepNight } from "./types";

/** Who lay there for so long had the time for enough sleep. */
const LONG_IN_BED = 420;
const LEAST_SHARE_ASLEEP = 0.85;
const WEEK = 7;

/** Minutes of one night. */
interface BedTimes {
  asleep: number;
  inBed: number;
}

/**
 * Whether nights were short because somebody lay awake, and not for want of time. He must neither be sent to bed earlier nor
 * told to sleep longer: he would lie awake for longer still.
 */
export function wasAwake(nights: readonly BedTimes[]): boolean {
  const sum = (part: keyof BedTimes) => nights.reduce((total, night) => total + night[part], 0);
  return sum("inBed") >= LONG_IN_BED * nights.length && sum("asleep") < LEAST_SHARE_ASLEEP * sum("inBed");
}

/** Nothing where one of the two isn't known. */
function timesOf(night: SleepNight): BedTimes[] {
  const asleep = analysisMetricValue(night, "duration");
  if (asleep === null) return [];
  // A diary tells apart how long somebody lay awake before his sleep and in the midst of it.
  const { latencyMinutes, awakeMinutes } = night;
  const isDiary = night.primarySource === "user_self_report" && (latencyMinutes ?? awakeMinutes) !== undefined;
  const inBed = isDiary
    ? asleep + (latencyMinutes ?? 0) + (awakeMinutes ?? 0)
    : getDisplaySleepWindow(night).inBedMinutes;
  return inBed === null ? [] : [{ asleep, inBed }];
}

export const liesAwake = (nights: readonly SleepNight[]): boolean => wasAwake(nights.flatMap(timesOf));

/** The same of the last seven nights, for who speaks to the user without them at hand. */
export const liesAwakeLately = (): boolean => liesAwake(selectNightWindow(currentNights(), getLastNightDate(), WEEK));

/** Who must not be sent to bed earlier, nor praised for it: he lies awake there, or his sleep plan says when to go. */
export const mustNotHurryToBed = (): boolean => planBlocksNow("earlyBedPersonaCopy") || liesAwakeLately();
