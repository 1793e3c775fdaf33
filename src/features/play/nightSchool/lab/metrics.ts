/*
 * Reads a metric off a sleep record and words a reading as Chinese text for the user.
 * `deviceVerdict` in reveal.ts takes the night's value with `labMetricValue`, sets the `median` of
 * the earlier nights beside it, and puts both through `labMetricText`.
 */
import type { SleepRecord } from "@/features/nights/sleep/types";
import { decimalHours } from "@/features/nights/sleepWording/sleepDuration";
import type { LabMetric } from "../labTypes";
import { measuredValue, type NightMeasure } from "../measures";

export const LAB_METRIC_LABELS: Readonly<Record<LabMetric, string>> = {
  latency: "入睡潜伏期",
  awakenings: "夜醒次数",
  deep_ratio: "深睡占比",
  duration: "总睡眠时长",
  score: "综合评分",
  subjective_energy: "醒来精神",
};

/**
 * `subjective_energy` has no entry, so `labMetricValue` answers undefined for it and a device
 * verdict on it ends as insufficient data.
 */
const MEASURES: Partial<Record<LabMetric, NightMeasure>> = {
  latency: "latency",
  awakenings: "awakenings",
  deep_ratio: "deepRatio",
  duration: "duration",
  score: "score",
};

/** Undefined also for what no device can know. */
export function labMetricValue(record: SleepRecord, metric: LabMetric): number | undefined {
  const measure = MEASURES[metric];
  return measure && measuredValue(record, measure);
}

/** The median of the finite values; null when there is none. */
export function median(values: readonly (number | undefined)[]): number | null {
  const finite = values.filter((value) => value !== undefined).filter(Number.isFinite);
  const sorted = finite.toSorted((a, b) => a - b);
  // For an odd count both indexes meet on the middle value. For 10, 20, 30, 40 they pick 30 and
  // 20, which gives 25. An empty list leaves both undefined.
  const upper = sorted[Math.floor(sorted.length / 2)];
  const lower = sorted[Math.ceil(sorted.length / 2) - 1];
  return upper === undefined || lower === undefined ? null : (lower + upper) / 2;
}

export function labMetricText(metric: LabMetric, value: number): string {
  switch (metric) {
    case "deep_ratio":
      // The ratio is a fraction of one: 0.18 reads as 18%.
      return `${Math.round(value * 100)}%`;
    case "duration":
      return `${decimalHours(value)} 小时`;
    case "latency":
      return `${Math.round(value)} 分钟`;
    case "awakenings":
      return `${value} 次`;
    default:
      return `${Math.round(value)} 分`;
  }
}
