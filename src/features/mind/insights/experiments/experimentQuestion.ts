/*
 * Picks the question to ask about a trial for one date, and counts how far the trial has come.
 * `questionOf` finds the opportunity that belongs to the date, gives null when it can't be
 * answered at `now`, and lets `questionFor` fit the wording to the day of asking. Nothing is
 * stored here.
 */
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { NightDate } from "@/features/nights/sleep/types";
import { answerDay, experimentDate, isAnswerable, isMorningExperiment } from "./experimentLogic";
import type { AdviceExperiment, ExperimentCheckIn, ExperimentOpportunity } from "./types";

const NO_QUESTION = "这次按计划做了吗？";

function questionFor(experiment: AdviceExperiment, opportunity: ExperimentOpportunity, now: Date): string {
  const question = experiment.adviceDetailSnapshot?.experimentDesign?.nightlyCheckQuestion;
  if (!question) return NO_QUESTION;
  const isMorning = isMorningExperiment(experiment);
  const isCurrent = isMorning
    ? opportunity.actionDate === experimentDate(now, experiment.timeZone)
    : opportunity.outcomeNightDate === getLastNightDate(now.getTime());
  // The snapshot speaks of 今早 or 昨晚, which holds only on the current day. Later, 昨晚是否停屏？ becomes
  // 行动当晚是否停屏？; a question without such a start stays as it is.
  return isCurrent ? question : question.replace(/^(?:今早|昨晚)/, isMorning ? "行动当天早上" : "行动当晚");
}

/** Whether a trial's nights count by themselves: nobody is asked about them. */
export const countsByItself = ({ verificationMetric }: AdviceExperiment): boolean =>
  verificationMetric === "data_completeness";

/** What to ask about a running trial beside the night of this date; null when there is nothing to ask yet. */
export function questionOf(
  experiment: AdviceExperiment | null,
  nightDate: NightDate | undefined,
  now = new Date(),
): ExperimentCheckIn | null {
  if (!experiment || countsByItself(experiment)) return null;
  const today = experimentDate(now, experiment.timeZone);
  const asked = nightDate ?? today;
  const isTodaysMorning = isMorningExperiment(experiment) && asked === today;
  // For today, a morning trial is matched by its answer day, not by its outcome night.
  const opportunity = experiment.opportunities?.find((other) =>
    isTodaysMorning ? answerDay(experiment, other) === today : other.outcomeNightDate === asked,
  );
  if (!opportunity || !isAnswerable(experiment, opportunity, now)) return null;
  return { experiment, opportunity, question: questionFor(experiment, opportunity, now) };
}

export function getExperimentProgress(experiment: AdviceExperiment) {
  const { resultSamples = 0, completedNights, skippedNights, targetDays, opportunities } = experiment;
  const done = countsByItself(experiment) ? resultSamples : completedNights.length;
  const notApplicable = opportunities?.filter(({ response }) => response === "not_applicable").length ?? 0;
  // With 5 done, 1 skipped, 1 not applicable and a target of 7, `tracked` is 7 and the rate 71. A
  // target of 0 gives 0 instead of a division by zero.
  return {
    done,
    skipped: skippedNights.length,
    target: targetDays,
    tracked: done + skippedNights.length + notApplicable,
    completionRate: targetDays ? Math.round((done / targetDays) * 100) : 0,
  };
}
