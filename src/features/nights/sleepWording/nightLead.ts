import { formatMoodLabel } from "@/features/nights/sleep/checkInOptions";
import { analysisMetricValue } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { DIARY, describeSleepSource, LAIN } from "./format";
import { formatSleepDuration } from "./sleepDuration";

type Scored = Pick<SleepNight, "primarySource" | "score">;

/** "80"; "约80" for what the user has typed in; null where there is no score. */
export function scoreText({ primarySource, score }: Scored): string | null {
  if (!score) return null;
  return `${primarySource === "user_self_report" ? "约" : ""}${Math.round(score)}`;
}

/** How a night felt stands first then, and no device knows that. */
export const isToldByFeeling = (night: SleepNight): boolean =>
  scoreText(night) === null && night.subjectiveMood !== undefined;

/** Nothing but how long a phone lay there stands first then, which is no length of sleep. */
export const isToldByLying = (night: SleepNight): boolean => night.lainMinutes !== undefined && !isToldByFeeling(night);

/** Whose word it is that stands first. */
export const leadSource = (night: SleepNight): string =>
  isToldByFeeling(night) ? DIARY : isToldByLying(night) ? LAIN : describeSleepSource(night);

/** What stands first for a night without a score: how it felt, else how long it was. */
export function nightLead(night: SleepNight): string | undefined {
  if (night.subjectiveMood !== undefined) return formatMoodLabel(night.subjectiveMood);
  const minutes = night.lainMinutes ?? analysisMetricValue(night, "duration");
  return minutes ? formatSleepDuration(minutes / 60) : undefined;
}
