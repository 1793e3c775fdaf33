import { mean } from "@/core/mean";
import { analysisMetricValue } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";

const LEAST_NIGHTS = 3;
const FAR_TOO_LITTLE = 240;

export const isFarTooLittle = (nightCount: number, averageMinutes: number): boolean =>
  nightCount >= LEAST_NIGHTS && averageMinutes < FAR_TOO_LITTLE;

/**
 * Whether so little sleep, night after night, is a matter for a doctor. Nobody who hears so is told to sleep longer as
 * well: if he could, he would.
 */
export function sleepsFarTooLittle(week: readonly SleepNight[]): boolean {
  const minutes = week.flatMap((night) => analysisMetricValue(night, "duration") ?? []);
  return isFarTooLittle(minutes.length, mean(minutes));
}

/** What he hears then, wherever advice is given. */
export const SEE_DOCTOR = {
  title: "这几晚睡得太少，医生能帮上忙",
  text: "睡不着也好，没空睡也好，都可以跟医生说说。",
} as const;
