/*
 * Turns a piece of advice into a small trial with one change, a metric and a success criterion.
 * buildExperimentDesign joins the advice entry, the trial table and the thresholds by id and
 * metric, with general values where one has no match. successFrom words the criterion and can be
 * called again with the finished design once a baseline is known. buildInsightContext is
 * independent of this and flattens report fields.
 */
import type { ReportInsight } from "@/features/mind/ai/reportTypes";
import { isLowerBetter, levelToKeep } from "../experiments/measure";
import { DEFAULT_SCREEN_CUTOFF, getHomeAdviceKnowledgeEntry } from "./entries";
import type {
  AdviceInsightContext,
  AdviceLeverScore,
  AdviceVerification,
  ExperimentDesign,
  PersonalizedDose,
  VerificationMetric,
} from "./types";

/**
 * In the unit of the metric: minutes for duration, points for subjective_energy. Metrics without a
 * row, such as breath_events, use 1.
 */
const THRESHOLDS: Partial<Record<VerificationMetric, number>> = {
  duration: 20,
  latency: 5,
  bedtime_regularity: 10,
  deep_ratio: 3,
  subjective_energy: 0.5,
};

/** The change that counts as an effect. */
export const metricChangeThreshold = (metric: VerificationMetric): number => THRESHOLDS[metric] ?? 1;

interface Trial {
  change(numbers: { earlierBy: number; cutoff: number }): string;
  holdConstant: string[];
  /** Its last two letters name the change; the number follows. */
  success: string;
  /**
   * Printed straight after the number, so it has to suit the metric in the entry's verification.
   */
  unit: string;
  question: string;
}

/**
 * Keys are ids of advice entries. The two professional follow-ups and "collect-three-nights" have
 * no row, so they get no nightly question and keep the entry's own target as criterion.
 */
const TRIALS: Readonly<Record<string, Trial>> = {
  "protect-sleep-opportunity": {
    change: ({ earlierBy }) => `上床窗口提前约 ${earlierBy} 分钟，起床锚尽量不变`,
    holdConstant: ["咖啡", "运动习惯", "午睡安排"],
    success: "本轮已执行夜总时长中位数增加",
    unit: "分钟",
    question: "昨晚是否按目标上床窗口执行？",
  },
  "reduce-evening-screen": {
    change: ({ cutoff }) => `计划上床前 ${cutoff} 分钟停止刷短视频和工作消息`,
    holdConstant: ["上床时间", "咖啡摄入", "午睡"],
    success: "本轮已执行夜入睡用时中位数缩短",
    unit: "分钟",
    question: "昨晚是否在睡前窗口内停屏？",
  },
  "morning-light-anchor": {
    change: () => "起床后 30 分钟内接触约 10 分钟自然光",
    holdConstant: ["上床时间", "午睡时长", "咖啡摄入"],
    success: "本轮已执行夜入睡时点的波动收窄",
    unit: "分钟",
    question: "今早是否在起床后接触了自然光？",
  },
  "shorten-long-nap": {
    change: () => "午睡控制在 30 分钟内，并尽量安排得更早",
    holdConstant: ["上床窗口", "咖啡摄入", "运动安排"],
    success: "本轮已执行夜入睡用时中位数缩短",
    unit: "分钟",
    question: "行动日午睡是否控制在 30 分钟内？",
  },
  "lower-pre-sleep-arousal": {
    change: () => "睡前完成 5 分钟呼吸放松",
    holdConstant: ["上床时间", "咖啡摄入", "午睡"],
    success: "本轮已执行夜晨起主观感受中位数提高",
    unit: "分",
    question: "昨晚是否完成了呼吸练习？",
  },
  "stabilize-bedtime": {
    change: () => "把上床窗口收窄到 60 分钟内，并守住起床锚",
    holdConstant: ["咖啡摄入", "午睡", "运动安排"],
    success: "本轮已执行夜入睡时点的波动收窄",
    unit: "分钟",
    question: "昨晚是否落在计划上床窗口内？",
  },
  "caffeine-cutoff": {
    change: () => "把咖啡因截止时间提前到计划上床前至少 6 小时",
    holdConstant: ["上床窗口", "午睡", "运动安排"],
    success: "本轮已执行夜入睡用时中位数缩短",
    unit: "分钟",
    question: "行动日是否在截止时间后避免了咖啡因？",
  },
};

/**
 * The successCriteria in it is the fallback for advice without a trial.
 */
type Goal = Pick<ExperimentDesign, "metric" | "targetChange" | "successCriteria">;

/** What would show that the trial helps who begins it with this value; null where that isn't known. */
export function successFrom(adviceId: string, goal: Goal, baseline: number | null): string {
  const { metric, targetChange } = goal;
  const trial = TRIALS[adviceId];
  if (!trial) return goal.successCriteria;
  const level = levelToKeep(metric, baseline, targetChange);
  if (level === null) return `${trial.success} ≥${targetChange} ${trial.unit}`;
  // Cuts off the verb and asks to hold a level instead. For a level of 20 where lower is better,
  // "…入睡用时中位数缩短" becomes "…入睡用时中位数保持在 20 分钟以内".
  return `${trial.success.slice(0, -2)}保持在 ${level} ${trial.unit}${isLowerBetter(metric) ? "以内" : "以上"}`;
}

const UNKNOWN: AdviceVerification = {
  metric: "duration",
  metricLabel: "总睡眠时长",
  target: "观察个人趋势变化",
  windowNights: 3,
};
/**
 * Replaces the entry's own windowNights, which is 3 for some advice.
 */
const TRIAL_NIGHTS = 7;

/** One change, everything else as it was, and what would show that it helps. */
export function buildExperimentDesign(
  { adviceId }: Pick<AdviceLeverScore, "adviceId">,
  dose: Pick<PersonalizedDose, "adjustBedtimeMin"> | null = null,
  cutoff = DEFAULT_SCREEN_CUTOFF,
): ExperimentDesign {
  const entry = getHomeAdviceKnowledgeEntry(adviceId);
  const { metric, metricLabel, target } = entry?.verification ?? UNKNOWN;
  // A bedtime shift in the dose takes precedence over the threshold, whatever the metric.
  const targetChange = dose?.adjustBedtimeMin ?? metricChangeThreshold(metric);
  const trial = TRIALS[adviceId];
  // Without a dose, "protect-sleep-opportunity" asks for going to bed 30 minutes earlier but
  // counts 20 minutes more sleep as success.
  return {
    singleVariable:
      trial?.change({ earlierBy: dose?.adjustBedtimeMin ?? 30, cutoff }) ??
      entry?.steps[0]?.title ??
      "按建议完成今晚行动",
    holdConstant: trial?.holdConstant ?? ["咖啡", "运动习惯", "午睡安排"],
    metric,
    metricLabel,
    successCriteria: successFrom(adviceId, { metric, targetChange, successCriteria: target }, null),
    ...(trial && { nightlyCheckQuestion: trial.question }),
    windowNights: adviceId === "collect-three-nights" ? 3 : TRIAL_NIGHTS,
    targetChange,
  };
}

/**
 * Reads populationCompare without a check, so the report must contain it.
 */
export const buildInsightContext = (insight: ReportInsight): AdviceInsightContext => {
  const {
    deltaTitle,
    deltaSub,
    focusLabel,
    focusInsight,
    focusKey,
    populationCompare: compare,
    vitalsGlance,
  } = insight;
  return {
    deltaTitle,
    deltaSub,
    focusLabel,
    focusInsight,
    focusKey,
    populationYouLabel: compare.youLabel,
    populationNormLabel: compare.normLabel,
    populationNormRange: compare.normRange,
    populationCaption: compare.caption,
    populationFillPct: compare.fillPct,
    vitalsGlance,
  };
};
