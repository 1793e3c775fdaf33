/*
 * Sets the averages of the user's recent nights beside a reference line for his sleep type and
 * words the result in three sentences. The averages come from the period statistics, and the
 * reference figures are constants kept here. The sleep-safety context, built from the same
 * records, decides whether the last sentence compares scores or speaks of too little sleep.
 */
import { buildSleepSafetyContextFromRecords } from "@/features/nights/sleepSafety/sleepSafety";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import { buildSleepPeriodStats } from "@/features/nights/sleepWording/sleepSummary";
import type { MainConcern } from "@/features/user/profile/types";

export interface CohortBaseline {
  avgScore: number;
  /**
   * A fraction of the sleep, not a percentage: 0.21 is worded as 21%.
   */
  avgDeepRatio: number;
  avgDurationHours: number;
  focusTopic: string;
}

export interface CohortInsightSnapshot {
  sleepType: string;
  baseline: CohortBaseline;
  /** Null with too few nights, or where nothing was measured. */
  userAvgScore: number | null;
  userAvgDeepRatio: number | null;
  userAvgDurationHours: number | null;
  scoreDelta: number | null;
  /**
   * In rounded percentage points, positive above the reference: 0.25 against 0.21 gives 4.
   */
  deepDeltaPct: number | null;
  insightLines: readonly string[];
}

const line = (avgScore: number, avgDeepRatio: number, avgDurationHours: number, focusTopic: string) => ({
  ...{ avgScore, avgDeepRatio, avgDurationHours, focusTopic },
});
/**
 * `Partial` makes a lookup possibly undefined, so the type checker insists on a fallback for sleep
 * types without a line.
 */
const BASELINES: Partial<Record<string, CohortBaseline>> = {
  浅睡易醒型: line(74, 0.21, 6.7, "夜醒与深睡时长"),
  深睡稳定型: line(86, 0.29, 7.4, "维持稳定节律"),
  入睡困难型: line(71, 0.23, 6.4, "入睡潜伏期"),
  早醒型: line(76, 0.24, 6.9, "清晨清醒与总时长"),
  碎片化型: line(69, 0.19, 6.2, "睡眠连续性与片段化"),
};
const ANY_TYPE = line(75, 0.24, 6.8, "睡眠节律");

const CONCERNS: Readonly<Record<MainConcern, string>> = {
  racing_mind: "同类型旅人常聊「脑子停不下来」",
  onset: "同类型旅人常在入睡前最难放松",
  maintenance: "同类型旅人更关注夜醒与浅睡",
  early_wake: "同类型旅人容易在清晨提前醒来",
  irregular: "同类型旅人正在摸索固定作息",
};

const WEEK = 7;
const LEAST = 3;
/**
 * The smallest difference worth a mention. Against a reference of 74, a score of 79 is named as
 * higher, while 78 still counts as level.
 */
const MARKED = 5;

function compare(scoreDelta: number | null): string {
  if (scoreDelta !== null && scoreDelta >= MARKED) return `你这周均分比参考线高 ${scoreDelta} 分，节奏不错`;
  if (scoreDelta !== null && scoreDelta <= -MARKED) return "你这周略低于同类型参考线，不必自责，我们一起慢慢调";
  return "你这周和同类型参考线差不多，稳定就是进步";
}

/** The user's last nights beside a fixed line for his sleep type. */
export function buildCohortInsightSnapshot(sleepType: string, concern?: MainConcern): CohortInsightSnapshot {
  const baseline = BASELINES[sleepType] ?? ANY_TYPE;
  const { avgScore, avgDeepRatio, avgDurationHours, focusTopic } = baseline;
  const week = buildSleepPeriodStats(WEEK);
  const { records } = week;
  // An average of 0 is read as not measured. Without this, a missing deep-sleep ratio would appear
  // as 21 points below a reference of 0.21.
  const known = (value: number) => (records.length >= LEAST && value > 0 ? value : null);
  const [userAvgScore, userAvgDeepRatio] = [known(week.avgScore), known(week.avgDeepRatio)];
  // `&&` hands null on. A score of 0 cannot slip through as a delta, since `known` has made it
  // null.
  const scoreDelta = userAvgScore && userAvgScore - avgScore;
  const deepDeltaPct = userAvgDeepRatio && Math.round((userAvgDeepRatio - avgDeepRatio) * 100);

  const { healthAdequacy, statisticalStability } = buildSleepSafetyContextFromRecords(records);
  const slept = formatSleepDuration(week.avgDuration);
  // Too little sleep matters more than how others score.
  const short =
    statisticalStability === "stable"
      ? `近 ${records.length} 晚时长波动小，但平均仅 ${slept}，属于稳定地不足`
      : `近 ${records.length} 晚平均睡 ${slept}，总时长不足应优先于同类分数比较`;
  // Short sleep outranks a good score: five nights of 6.5 hours on average get the sentence about
  // duration, though a score of 90 lies 16 above 74.
  const own = healthAdequacy === "adequate" ? compare(scoreDelta) : short;
  const deep = Math.round(avgDeepRatio * 100);
  return {
    ...{ sleepType, baseline, userAvgScore, userAvgDeepRatio, scoreDelta, deepDeltaPct },
    userAvgDurationHours: known(week.avgDuration),
    insightLines: [
      `「${sleepType}」旅人参考：均分约 ${avgScore}，睡约 ${formatSleepDuration(avgDurationHours)}，深睡约 ${deep}%`,
      concern ? CONCERNS[concern] : `本周关注：${focusTopic}`,
      records.length < LEAST ? "再记录 3 晚以上，Velmo就能把你和同类型参考线对比" : own,
    ],
  };
}
