/*
 * Builds the full detail of one piece of advice from the advice itself and the user's nights. One
 * basis is selected first, and the confidence, anchors, windows and baseline text are all read
 * from it, so they speak of the same set of nights. A trial is attached where its metric can be
 * told, and its success criteria are then worked out from the measured starting value. The
 * finished detail is also what decides whether the user may start that trial.
 */
import { withBedRates } from "@/features/nights/sleep/bedRates";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { analysisMetricValue, selectNightWindow } from "@/features/nights/sleep/nightAnalysis";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import type { SleepNight } from "@/features/nights/sleep/types";
import { measureBaseline, metricOfNight } from "../experiments/measure";
import { type AdviceBasis, selectAdviceBasis } from "./basis";
import { buildAdviceDataAnchors } from "./dataAnchors";
import { DEFAULT_SCREEN_CUTOFF, entryOrLight, LEAST_NIGHTS } from "./entries";
import { getHomeAdviceEvidence } from "./evidence";
import { buildExperimentDesign, buildInsightContext, successFrom } from "./experimentDesign";
import { bedtimesOf, clockSpread, durationText, isSelfReported, meanOf, valuesOf } from "./figures";
import { isHomeAdviceActionAllowed } from "./selection";
import type {
  AdviceHistoryWindow,
  AdviceStep,
  ExperimentDesign,
  HomeAdviceDetail,
  HomeAdviceDetailInput,
  VerificationMetric,
} from "./types";

/**
 * The basis keeps no more than 30 days of history, so a longer window added here would show
 * nothing further back. The windows overlap: each one ends at the anchor date.
 */
const WINDOWS = [7, 14, 30] as const;
/** Measures for which the morning check-in is enough. */
const TOLD_BY_HAND: readonly VerificationMetric[] = ["subjective_energy", "data_completeness"];
const NO_DIAGNOSIS = "本建议用于睡眠健康管理，不用于诊断，也不替代医生或 CBT-I 治疗。";

/**
 * Bedtime regularity needs a start time and latency needs a latency. Every other metric,
 * deep_ratio included, is counted by the nights that carry a duration.
 */
function countCarrying(metric: VerificationMetric, { recent }: AdviceBasis): number {
  if (metric === "bedtime_regularity") {
    return recent.filter(({ sleepStartTimeMs }) => sleepStartTimeMs !== undefined).length;
  }
  return valuesOf(recent, metric === "latency" ? "latency" : "duration").length;
}

type Confidence = Pick<HomeAdviceDetail, "confidence" | "confidenceLabel">;

/**
 * The order of the checks matters. A missing observed night outranks everything else, and the
 * breathing advice gets its fixed medium level before self-reporting is looked at. Only what is
 * left is graded by the number of nights.
 */
function confidenceIn(adviceId: string, metric: VerificationMetric, basis: AdviceBasis): Confidence {
  const { observed } = basis;
  if (adviceId === "collect-three-nights" || !observed) {
    return { confidence: "insufficient", confidenceLabel: "数据积累中" };
  }
  if (adviceId === "breathing-risk-follow-up") {
    return { confidence: "medium", confidenceLabel: "同源设备信号 · 需复核" };
  }
  if (metric === "subjective_energy" || isSelfReported(observed)) {
    return { confidence: "low", confidenceLabel: "基于你的日记" };
  }
  // The label may speak of seven days because the count comes from recent, which holds the
  // observed night's own source within that window.
  const count = countCarrying(metric, basis);
  return count >= LEAST_NIGHTS
    ? { confidence: "medium", confidenceLabel: `近 7 天 ${count} 晚同源记录` }
    : { confidence: "low", confidenceLabel: "个人可比样本较少" };
}

/**
 * A night without a deep ratio adds nothing to the list, so the number of nights shown is the
 * number averaged. A ratio of 0 still counts, since ?? drops only null and undefined.
 */
function deepBaseline(nights: readonly SleepNight[]): string {
  const shares = nights.flatMap((night) => metricOfNight(night, "deep_ratio") ?? []);
  const percent = meanOf(shares);
  return percent === null ? "尚无客观阶段基线" : `${shares.length} 晚设备均值约 ${percent}%`;
}

/** Where the user stood before he tries anything. */
function baselineText(metric: VerificationMetric, { observed, baseline, recent, week }: AdviceBasis): string {
  switch (metric) {
    // Duration is read from baseline, which leaves out the anchor night. A user whose one recent
    // night is that night is therefore told that there is no baseline yet, whereas the latency
    // case below reads recent and would include it.
    case "duration": {
      const values = valuesOf(baseline, "duration");
      const mean = meanOf(values);
      return mean === null ? "尚无可用时长基线" : `近窗 ${values.length} 晚同源均值 ${durationText(mean)}`;
    }
    case "latency": {
      const mean = meanOf(valuesOf(recent, "latency"));
      return mean === null ? "尚无可用入睡用时基线" : `近几晚平均 ${mean} 分钟`;
    }
    case "bedtime_regularity": {
      // The page names the same seven nights among its reasons: last night is one of them, as it is of a trial's baseline.
      const spread = clockSpread(bedtimesOf(recent));
      return spread === null ? "尚无可用睡眠时点基线" : `近 7 晚波动约 ${Math.round(spread)} 分钟`;
    }
    case "deep_ratio":
      return deepBaseline(baseline);
    // Zero events are a real reading and are printed as 0. Only a missing night or a null value
    // falls back to the text without a record.
    case "breath_events": {
      const events = observed && analysisMetricValue(observed, "breathEvents");
      return !observed || events === null
        ? "尚无可复核的设备记录"
        : `${formatNightDateLabel(observed.nightDate)}那晚设备记录 ${events} 次可疑事件`;
    }
    case "data_completeness":
      return `近 7 晚已有 ${week.length} 晚有效记录`;
    default:
      return observed?.subjectiveMood ? `最近晨起感受 ${observed.subjectiveMood}/4` : "从今晚和明早的主观感受开始记录";
  }
}

/**
 * Reads history, which mixes sources, so validNights may be higher than the same-source counts
 * elsewhere on the page. objectiveNights tells how many of them are not self-reported.
 */
function windowOf(days: (typeof WINDOWS)[number], { history, anchorDate }: AdviceBasis): AdviceHistoryWindow {
  const nights = selectNightWindow(history, anchorDate, days);
  return {
    days,
    validNights: nights.length,
    objectiveNights: nights.filter((night) => !isSelfReported(night)).length,
    averageDurationMinutes: meanOf(valuesOf(nights, "duration")),
    averageScore: meanOf(valuesOf(nights, "score")),
    averageLatencyMinutes: meanOf(valuesOf(nights, "latency")),
  };
}

/**
 * Fits two of the steps to the user and hands back the others untouched. It copies the step before
 * changing it, because the steps belong to the shared advice entry.
 */
function personalStep(step: AdviceStep, design: ExperimentDesign | null, input: HomeAdviceDetailInput): AdviceStep {
  if (step.id === "screen-cutoff") {
    const minutes = input.advice.screenCutoffMinutes ?? DEFAULT_SCREEN_CUTOFF;
    return { ...step, when: `计划上床前 ${minutes} 分钟`, durationMinutes: minutes };
  }
  if (step.id !== "protect-window" || !input.dose) return step;
  // The new detail replaces the entry's own text. Without a trial the filter drops the missing
  // part, and the suggested bedtime stands alone with no stray full stop.
  const detail = [design?.singleVariable, input.dose.suggestedBedtimeLabel].filter(Boolean).join("。");
  return { ...step, detail };
}

/**
 * The basis has to come first, since the anchors, the trial and the baseline all read it. Passing
 * now in fixes both the fallback anchor date and generatedAt, which makes the result repeatable.
 */
export function buildHomeAdviceDetail(input: HomeAdviceDetailInput): HomeAdviceDetail {
  const { advice, lastNight, nights, insight, personalPattern, reasoningDetail, dose, now = new Date() } = input;
  const entry = entryOrLight(advice.id);
  // The anchor is the last night's own date even where that night turns out unusable and observed
  // is null. The clock decides only when no last night was given. Both inputs go through
  // withBedRates so that the observed night and the history are measured alike.
  const basis = selectAdviceBasis(
    lastNight && withBedRates(lastNight),
    nights.map(withBedRates),
    lastNight?.nightDate ?? getLastNightDate(now.getTime()),
  );
  const { anchors, vitals } = buildAdviceDataAnchors(advice.id, basis);
  const { metric } = entry.verification;
  // A trial of what nobody measures would end without a result.
  const isTold = TOLD_BY_HAND.includes(metric) || basis.history.some((night) => metricOfNight(night, metric) !== null);
  // The gate comes before the caller's own experimentDesign, so a supplied design is dropped as
  // well when the advice is a consultation or its metric can't be told.
  const trial =
    advice.action === "expert_consultation" || !isTold
      ? null
      : (input.experimentDesign ?? buildExperimentDesign({ adviceId: advice.id }, dose, advice.screenCutoffMinutes));
  const start = measureBaseline(metric, basis.history, basis.anchorDate).value;
  // The criteria of a supplied design are overwritten too, so that the target fits the start
  // measured just above. The copy leaves the caller's design unchanged.
  const design = trial && { ...trial, successCriteria: successFrom(advice.id, trial, start) };
  // Optional parts are spread in only when they exist, so an absent one leaves no key behind. The
  // screen cutoff is compared with undefined instead, which lets a cutoff of 0 through.
  return {
    adviceId: advice.id,
    title: advice.title,
    reason: advice.reason,
    action: advice.action,
    illustrationTheme: advice.illustrationTheme,
    ctaLabel: advice.ctaLabel,
    lever: entry.lever,
    ...confidenceIn(advice.id, metric, basis),
    dataAnchors: anchors,
    windows: WINDOWS.map((days) => windowOf(days, basis)),
    steps: entry.steps.map((step) => personalStep(step, design, input)),
    verification: {
      ...entry.verification,
      ...(design && { windowNights: design.windowNights, target: design.successCriteria }),
      baselineText: baselineText(metric, basis),
    },
    evidence: getHomeAdviceEvidence(entry.evidenceRefIds),
    limitations: [
      NO_DIAGNOSIS,
      ...(basis.observed && isSelfReported(basis.observed)
        ? ["这晚的数据来自你的自报，客观分期及体征未参与判断。"]
        : []),
      ...(vitals.quality === "insufficient" ? ["目前没有足够的同源夜间体征建立个人基线。"] : []),
      ...entry.contraindications.slice(0, 2),
    ],
    ...(personalPattern && { personalPattern }),
    ...(insight && { insightContext: buildInsightContext(insight) }),
    ...(reasoningDetail && { reasoning: reasoningDetail }),
    ...(dose && { dose }),
    ...(design && { experimentDesign: design }),
    reasoningMode: input.reasoningMode ?? "rule",
    ...(basis.observed && { observedNightDate: basis.observed.nightDate }),
    protocolVersion: 2,
    ...(advice.screenCutoffMinutes !== undefined && { screenCutoffMinutes: advice.screenCutoffMinutes }),
    generatedAt: now.toISOString(),
  };
}

/**
 * Whether the action is allowed is asked at the moment of this call and isn't stored in the
 * detail. A detail built without a trial is refused by the first condition.
 */
export const canStartHomeAdviceExperiment = ({ experimentDesign, action, adviceId }: HomeAdviceDetail): boolean =>
  experimentDesign !== undefined && action !== "expert_consultation" && isHomeAdviceActionAllowed(adviceId);
