/*
 * Boils sleep records down to averages and the best and worst night, then words them as one line
 * of evidence per dimension. Each mean covers only the scored nights that have the measure, so a
 * missing one stays undefined and doesn't count as zero. The evidence turns that into null, by
 * which the options drop the dimension.
 */
import type { SleepRecord } from "@/features/nights/sleep/types";
import { ENOUGH_MINUTES } from "@/features/nights/sleepSafety/sleepSafety";
import { decimalHours } from "@/features/nights/sleepWording/sleepDuration";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { meanOf, measuredValue, measuredValues, type NightMeasure, scoredNights, shortNumber } from "../measures";
import type { TrendDimension } from "../trendTypes";

/** What the scored nights say; a mean is missing where nobody measured it. */
export interface TrendStats {
  nights: readonly SleepRecord[];
  avgScore?: number | undefined;
  /** Hours. */
  avgDuration?: number | undefined;
  avgDeepRatio?: number | undefined;
  avgLatency?: number | undefined;
  avgAwakenings?: number | undefined;
  /**
   * Missing, like worst, when no night has a score; with a single scored night both are that
   * night.
   */
  best?: SleepRecord | undefined;
  worst?: SleepRecord | undefined;
}

/**
 * The factor sets the precision: with 10, the sample nights' 10 awakenings in 7 nights, 1.43,
 * become 14 / 10 = 1.4.
 */
const rounded = (value: number | undefined, factor = 1) =>
  value === undefined ? undefined : Math.round(value * factor) / factor;

export function buildStats(records: readonly SleepRecord[]): TrendStats {
  const nights = scoredNights(records);
  const average = (measure: NightMeasure) => meanOf(measuredValues(nights, measure));
  // toSorted returns a copy, so nights keeps its order. The sort is stable: among equal scores the
  // earlier record wins as best and the later as worst.
  const byScore = nights.toSorted((a, b) => b.score - a.score);
  return {
    nights,
    avgScore: rounded(average("score")),
    avgDuration: average("duration"),
    avgDeepRatio: average("deepRatio"),
    avgLatency: rounded(average("latency")),
    avgAwakenings: rounded(average("awakenings"), 10),
    best: byScore[0],
    worst: byScore.at(-1),
  };
}

const LEAST_DEEP = 0.2;

/** The line of evidence for a dimension; null where no night was measured. */
export function dimensionEvidence(dimension: TrendDimension, stats: TrendStats): string | null {
  const { nights, avgScore, avgDuration, avgDeepRatio, avgLatency, avgAwakenings, worst } = stats;
  const hidesScore = planBlocksNow("sleepScorePrimary");
  // Counts the nights that have this measure, which can be fewer than the scored ones.
  const counted = (measure: NightMeasure) => `近 ${measuredValues(nights, measure).length} 晚`;
  switch (dimension) {
    case "score":
      return hidesScore ? "计划期间先不看分数" : `均分 ${avgScore ?? "—"}，最低 ${worst?.score ?? "—"} 分`;
    case "duration": {
      if (avgDuration === undefined) return null;
      // The mean is in hours and the limit in minutes: 6.5 hours are compared as 390.
      const isShort = avgDuration * 60 < ENOUGH_MINUTES;
      return `平均睡 ${decimalHours(avgDuration)} 小时${isShort ? "，偏短" : ""}`;
    }
    case "deep_ratio": {
      if (avgDeepRatio === undefined) return null;
      return `深睡占比约 ${Math.round(avgDeepRatio * 100)}%${avgDeepRatio < LEAST_DEEP ? "，偏低" : ""}`;
    }
    case "latency": {
      if (avgLatency === undefined) return null;
      // Pointing out the lowest-scored night would give away the score, so this part goes when
      // scores are hidden.
      const lowest = worst && !hidesScore ? measuredValue(worst, "latency") : undefined;
      const onLowest = lowest === undefined ? "" : `，最低分那晚 ${lowest} 分钟`;
      return `${counted("latency")}入睡平均 ${avgLatency} 分钟${onLowest}`;
    }
    case "awakenings":
      return avgAwakenings === undefined ? null : `${counted("awakenings")}夜醒平均 ${shortNumber(avgAwakenings)} 次`;
    default:
      // Only bedtime_regularity gets here. The stats hold no figure for it, so its line is fixed.
      return "入睡时间波动较大，身体缺少固定锚点";
  }
}
