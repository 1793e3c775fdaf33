/*
 * Sorts a night by what a report can rest on: measured sleep, the user's own answers, or nothing.
 */
import { watchedMinutes } from "./nightAnalysis";
import type { SleepNight, StoredNight } from "./types";

export type ReportDataMode = "zero" | "subjective" | "objective";

/** A measured night, not the user's own account of it. */
export const isObjectiveNight = (night: SleepNight | StoredNight | null | undefined): boolean =>
  Boolean(night && night.primarySource !== "user_self_report" && watchedMinutes(night) > 0);

export function resolveReportDataMode(night: SleepNight | null): ReportDataMode {
  if (!night) return "zero";
  if (isObjectiveNight(night)) return "objective";
  // A check-in alone is enough, and so is a latency of 0. Answers on a night from another source
  // still give "zero".
  const hasAnswers =
    (night.durationMinutes ?? 0) > 0 ||
    Boolean(night.checkInAt) ||
    night.subjectiveMood !== undefined ||
    night.latencyMinutes !== undefined;
  return night.primarySource === "user_self_report" && hasAnswers ? "subjective" : "zero";
}
