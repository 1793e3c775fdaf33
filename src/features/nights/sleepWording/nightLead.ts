import { formatMoodLabel } from "@/features/nights/sleep/checkInOptions";
import { analysisMetricValue } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { formatSleepDuration } from "./sleepDuration";

type Scored = Pick<SleepNight, "primarySource" | "score">;

/** "80"; "约80" for what the user has typed in; null where there is no score. */
export function scoreText({ primarySource, score }: Scored): string | null {
  if (!score) return null;
  return `${primarySource === "user_self_report" ? "约" : ""}${Math.round(score)}`;
}

/** What stands first for a night without a score: how it felt, else how long it was. */
export function nightLead(night: SleepNight): string | undefined {
  if (night.subjectiveMood !== undefined) return formatMoodLabel(night.subjectiveMood);
  const minutes = analysisMetricValue(night, "duration");
  return minutes ? formatSleepDuration(minutes / 60) : undefined;
}
