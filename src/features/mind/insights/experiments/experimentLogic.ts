/*
 * Carries a trial from advice to result. Building one fixes its baseline and its list of actions
 * with the nights that show their effect; an answer is written to that list and the trial is
 * settled at once; settling moves it from active, perhaps through awaiting_data, to completed.
 * Records are never changed in place: a function returns a new one, or the very same object when
 * nothing changed, so a caller can compare by identity. Dates are texts with the year first, which
 * is why they can be compared with < and >.
 */
import { HOUR_MS } from "@/core/time";
import {
  addCivilDays,
  civilDayDistance,
  dateInZone,
  median,
  minuteOfDayInZone,
  SLEEP_BUSINESS_ZONE,
} from "@/features/nights/sleep/nightAnalysis";
import type { NightDate, SleepNight, SleepRecord } from "@/features/nights/sleep/types";
import { metricChangeThreshold, successFrom } from "../advice/experimentDesign";
import type { HomeAdviceDetail, VerificationMetric } from "../advice/types";
import { formatMetric, METRIC_UNITS, measureBaseline, resultSamples } from "./measure";
import { buildExperimentResultSummary } from "./resultSummary";
import type { AdviceExperiment, ExperimentOpportunity, ExperimentResponse } from "./types";

/** A new day begins at this hour: whoever is up earlier is still in the night before. */
const DAY_BEGINS = 5;
/**
 * Days after the last night during which a trial still waits for missing nights.
 */
const GRACE_DAYS = 2;
/**
 * Days after the last night during which a finished result may still be rewritten.
 */
const REVISION_DAYS = 14;
/**
 * With fewer nights than this the baseline counts as insufficient, and a trial doesn't end before
 * its days of grace are over.
 */
const LEAST_SAMPLES = 3;
/** Advice that is followed on the next day. */
const NEXT_DAY = ["morning-light-anchor", "caffeine-cutoff", "shorten-long-nap"];
/** Advice that, begun in the small hours, still belongs to the night that is just beginning. */
const BEGIN_AT_ONCE = [...NEXT_DAY, "lower-pre-sleep-arousal", "collect-three-nights"];

export const isMorningExperiment = ({ sourceAdviceId }: AdviceExperiment): boolean =>
  sourceAdviceId === "morning-light-anchor";

/**
 * A zone that yields no date falls back to the business zone.
 */
export const experimentDate = (date: Date, zone = SLEEP_BUSINESS_ZONE): string =>
  dateInZone(date.getTime(), zone) ?? dateInZone(date.getTime(), SLEEP_BUSINESS_ZONE) ?? "";

/** The date by the user's day, which begins at five. */
const dayOf = (date: Date, zone?: string) => experimentDate(new Date(date.getTime() - DAY_BEGINS * HOUR_MS), zone);

/**
 * The outcome night carries the date after its action. From 2026-06-08 with a count of 2, the
 * actions are on the 8th and 9th and the nights are the 9th and 10th; an offset of 1 moves all of
 * them a day on.
 */
export function experimentOpportunities(startDate: string, count: number, offset = 0): ExperimentOpportunity[] {
  return Array.from({ length: count }, (_, index) => ({
    actionDate: addCivilDays(startDate, index + offset),
    outcomeNightDate: addCivilDays(startDate, index + offset + 1),
  }));
}

interface NewExperiment {
  detail: HomeAdviceDetail;
  startedAt: Date;
  recentRecords: readonly SleepRecord[];
  recentNights: readonly SleepNight[];
  id: string;
}

/**
 * For completeness there is nothing earlier to compare with, since only new nights count.
 * Otherwise a value from one or two nights is not shown as a baseline.
 */
function baselineTextOf(metric: VerificationMetric, count: number, value: number | null): string {
  if (metric === "data_completeness") return "本轮观察新增有效记录";
  return value === null || count < LEAST_SAMPLES
    ? `开始前有 ${count} 晚可比记录，个人基线尚不足`
    : `开始前 ${count} 晚同源基线 ${formatMetric(value, METRIC_UNITS[metric])}`;
}

export function buildHomeAdviceExperimentEntry(input: NewExperiment): AdviceExperiment {
  const { detail, startedAt, recentRecords, recentNights, id } = input;
  const { adviceId, verification, experimentDesign: design } = detail;
  const { metric } = verification;
  // Begun at 02:00 on 9 June, advice in the list starts on the 8th, other advice on the 9th.
  // Next-day advice then adds its offset of 1, so its first action falls on the 9th, after the
  // sleep that is still to come.
  const startDate = BEGIN_AT_ONCE.includes(adviceId) ? dayOf(startedAt) : experimentDate(startedAt);
  const { source, samples, value } = measureBaseline(metric, recentNights, experimentDate(startedAt));
  // The last seven records are taken first and those without a score dropped afterwards, so fewer
  // than seven may count.
  const scored = recentRecords.slice(-7).filter(({ score }) => score > 0);
  const baselineText = baselineTextOf(metric, samples.length, value);
  // Without values the average fields become 0, and median is not called on an empty list.
  const medianOf = (values: number[]) => (values.length ? median(values) : 0);
  // Baseline value and source are left out when there are none. The snapshot carries the baseline
  // text of this trial in place of the one in the advice.
  return {
    id,
    title: detail.title,
    instruction: design?.singleVariable ?? detail.steps.map(({ when, title }) => `${when} ${title}`).join("\n"),
    source: "home_advice",
    sourceAdviceId: adviceId,
    lever: detail.lever,
    verificationMetric: metric,
    verificationMetricLabel: verification.metricLabel,
    verificationTarget: design ? successFrom(adviceId, design, value) : verification.target,
    targetChange: design?.targetChange ?? metricChangeThreshold(metric),
    baselineText,
    ...(value !== null && { baselineMetricValue: value }),
    baselineMetricUnit: METRIC_UNITS[metric],
    baselineMetricSampleSize: samples.length,
    ...(source !== undefined && { baselineSourceKey: source }),
    baselineSamples: samples,
    evidenceRefIds: detail.evidence.map((evidence) => evidence.id),
    adviceDetailSnapshot: { ...detail, verification: { ...verification, baselineText } },
    targetDays: verification.windowNights,
    startedAt: startedAt.toISOString(),
    timeZone: SLEEP_BUSINESS_ZONE,
    opportunities: experimentOpportunities(startDate, verification.windowNights, NEXT_DAY.includes(adviceId) ? 1 : 0),
    completedNights: [],
    skippedNights: [],
    status: "active",
    baselineAvgScore: Math.round(medianOf(scored.map(({ score }) => score))),
    baselineAvgDurationHours: Math.round(medianOf(scored.map(({ duration }) => duration)) * 10) / 10,
  };
}

/** The day on whose morning it is asked whether the thing was done. */
export const answerDay = (experiment: AdviceExperiment, opportunity: ExperimentOpportunity): string =>
  isMorningExperiment(experiment) ? opportunity.actionDate : opportunity.outcomeNightDate;

/** Answers are taken from five o'clock of their day on. */
export function isAnswerable(experiment: AdviceExperiment, opportunity: ExperimentOpportunity, now: Date): boolean {
  // Both dates are in the trial's own zone, so travelling doesn't move the moment at which an
  // answer opens.
  const [today, day] = [experimentDate(now, experiment.timeZone), answerDay(experiment, opportunity)];
  const minute = minuteOfDayInZone(now.getTime(), experiment.timeZone ?? SLEEP_BUSINESS_ZONE) ?? 0;
  // On the day itself 04:59 is minute 299 and too early, while 05:00 is minute 300 and is taken.
  // From the next day on, any hour will do.
  return today > day || (today === day && minute >= DAY_BEGINS * 60);
}

interface Answer {
  experiment: AdviceExperiment;
  nightDate: NightDate;
  /**
   * The night that shows the effect, not the day of the action; it is the key by which the
   * opportunity is found.
   */
  response: ExperimentResponse;
  now?: Date;
  recentNights?: readonly SleepNight[];
}

/** The same record when the answer is not taken. */
export function markExperimentNight(answer: Answer): AdviceExperiment {
  const { experiment, nightDate, response, now = new Date(), recentNights = [] } = answer;
  const { status, pausedOn, opportunities = [] } = experiment;
  const opportunity = opportunities.find(({ outcomeNightDate }) => outcomeNightDate === nightDate);
  const isOpen = ["active", "awaiting_data", "paused_by_plan"].includes(status);
  // A completed or abandoned trial takes no more answers. Giving the same answer twice changes
  // nothing, so the time of the first one stays.
  if (!isOpen || !opportunity || opportunity.response === response) return experiment;
  // In a trial that was paused, only actions dated before the pause can be answered.
  if (!isAnswerable(experiment, opportunity, now) || (pausedOn && opportunity.actionDate >= pausedOn)) {
    return experiment;
  }
  const answered = opportunities.map((other) =>
    other === opportunity ? { ...other, response, answeredAt: now.toISOString() } : other,
  );
  // Both lists are built anew from all answers, so a night changed from done to missed moves from
  // one to the other. One that was not applicable is in neither.
  const nightsWith = (wanted: ExperimentResponse) =>
    answered.filter((other) => other.response === wanted).map(({ outcomeNightDate }) => outcomeNightDate);
  const marked = {
    ...experiment,
    opportunities: answered,
    completedNights: nightsWith("done"),
    skippedNights: nightsWith("missed"),
  };
  // The answer may be the last thing the trial waited for, so it is settled in the same step.
  return settleSleepExperiment(marked, recentNights, now);
}

/** Whether a trial's last question can still be answered today. */
function isLastAnswerOpen(experiment: AdviceExperiment, last: ExperimentOpportunity, today: string): boolean {
  const isAsked = experiment.verificationMetric !== "data_completeness";
  // Settling asks this only from the date of the last outcome night on. A morning trial's answer
  // day is the day before that, so it is never held open here; other trials wait through that one
  // day.
  return isAsked && experiment.status === "active" && !last.response && today <= answerDay(experiment, last);
}

/** Ends a trial whose nights are over, and follows nights that arrive late. The same record when nothing changes. */
export function settleSleepExperiment(
  experiment: AdviceExperiment,
  nights: readonly SleepNight[],
  now = new Date(),
): AdviceExperiment {
  const { status, verificationMetric: metric, targetDays, completedNights, resultSamples: known } = experiment;
  const last = experiment.opportunities?.at(-1);
  // Paused and abandoned trials are left alone, and so is one without opportunities, which has no
  // end to measure from.
  if (!last || !["active", "awaiting_data", "completed"].includes(status)) return experiment;
  const today = experimentDate(now, experiment.timeZone);
  const samples = resultSamples(experiment, nights).length;
  const daysSince = civilDayDistance(last.outcomeNightDate, today);
  // The last night is still ahead. Only a trial that counts nights keeps its number of samples up
  // to date meanwhile.
  if (daysSince < 0) {
    return metric === "data_completeness" && samples !== known ? { ...experiment, resultSamples: samples } : experiment;
  }
  if (isLastAnswerOpen(experiment, last, today)) return experiment;

  const wasCompleted = status === "completed";
  // Completeness needs every target day; other trials need a sample for each night on which the
  // thing was done.
  const needed = metric === "data_completeness" ? targetDays : completedNights.length;
  // With 5 nights done and 5 samples the trial ends at once; with 4 samples it waits, and two days
  // after the last night it ends with what there is.
  if (!wasCompleted && daysSince < GRACE_DAYS && !(needed >= LEAST_SAMPLES && samples >= needed)) {
    // When neither status nor count would change, the same record goes back.
    const isKnown = status === "awaiting_data" && known === samples;
    return isKnown ? experiment : { ...experiment, status: "awaiting_data", resultSamples: samples };
  }
  // On day 14 a result can still be revised, on day 15 no longer. Fewer samples than before mean
  // that nights have gone, and the fuller result is kept.
  if (wasCompleted && (daysSince > REVISION_DAYS || samples < (known ?? 0))) return experiment;
  const resultSummary = buildExperimentResultSummary(experiment, nights);
  // The same wording is no revision; without this check the number and the time would change at
  // every settling.
  if (wasCompleted && resultSummary === experiment.resultSummary) return experiment;
  // The first result gets revision 1, and each rewording adds one.
  return {
    ...experiment,
    status: "completed",
    resultSummary,
    resultSamples: samples,
    resultRevision: (experiment.resultRevision ?? 0) + 1,
    resultUpdatedAt: now.toISOString(),
  };
}
