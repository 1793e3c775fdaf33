/*
 * Turns nights into the numbers by which a trial is judged. `metricOfNight` measures a single
 * night, `comparisonSource` tells which nights may be set against each other, and `aggregate`
 * makes one figure of many. `measureBaseline` applies them to the nights before a trial, and
 * `resultSamples` picks the matching values from the trial itself. Null means "can't be measured"
 * and is dropped, not counted as zero.
 */
import {
  analysisMetricValue,
  getAnalysisSourceKey,
  isUsableAnalysisNight,
  median,
  selectNightWindow,
} from "@/features/nights/sleep/nightAnalysis";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { bedtimeMinute, clockSpread } from "../advice/figures";
import type { VerificationMetric } from "../advice/types";
import type { AdviceExperiment } from "./types";

export const METRIC_UNITS: Readonly<Record<VerificationMetric, string>> = {
  duration: "分钟",
  latency: "分钟",
  bedtime_regularity: "分钟",
  deep_ratio: "%",
  breath_events: "次/晚",
  subjective_energy: "分",
  data_completeness: "晚",
};

export function metricOfNight(night: SleepNight, metric: VerificationMetric): number | null {
  if (!isUsableAnalysisNight(night)) return null;
  const duration = analysisMetricValue(night, "duration");
  switch (metric) {
    case "duration":
      return duration;
    case "latency":
      return analysisMetricValue(night, "latency");
    case "bedtime_regularity":
      return bedtimeMinute(night);
    case "deep_ratio": {
      const deep = analysisMetricValue(night, "deep");
      // A missing or zero duration gives null rather than a division by zero. 90 deep minutes of
      // 450 give 20.
      return deep !== null && duration ? (deep / duration) * 100 : null;
    }
    case "breath_events":
      return analysisMetricValue(night, "breathEvents");
    case "subjective_energy":
      return night.subjectiveMood ?? null;
    case "data_completeness":
      // A check-in is enough to count a night, even when no duration was measured.
      return duration !== null || night.checkInAt ? 1 : null;
  }
}

/**
 * The source of a night's measure. Nights are only compared with others of the same source; how somebody feels is asked
 * the same way on every device.
 */
export function comparisonSource(night: SleepNight, metric: VerificationMetric): string | null {
  if (metric === "subjective_energy" || metric === "data_completeness") return metric;
  // The time zone is part of the key, so nights of one device in two zones aren't compared.
  // Without a device key there is no source.
  const key = getAnalysisSourceKey(night);
  return key && `${key}:${night.timezone}`;
}

export function aggregate(values: readonly number[], metric: VerificationMetric): number | null {
  if (!values.length) return null;
  // Completeness is a count, bedtimes need a spread, and the other metrics take the median, which
  // a single odd night hardly moves.
  if (metric === "data_completeness") return values.length;
  return metric === "bedtime_regularity" ? clockSpread(values) : median(values);
}

/** The user's own nights before a trial, all of one source. */
export function measureBaseline(metric: VerificationMetric, nights: readonly SleepNight[], startDate: string) {
  const week = selectNightWindow(nights, startDate, 7).flatMap((night) => {
    const [value, source] = [metricOfNight(night, metric), comparisonSource(night, metric)];
    return value === null || source === null ? [] : [{ nightDate: night.nightDate, value, source }];
  });
  // The last measured night of the window sets the source, and samples of other sources are left
  // out: from sources a, a, b only b's sample stays. Without samples, source is undefined and
  // value null.
  const source = week.at(-1)?.source;
  const samples = week
    .filter((sample) => sample.source === source)
    .map(({ nightDate, value }) => ({ nightDate, value }));
  const value = aggregate(
    samples.map((sample) => sample.value),
    metric,
  );
  return { source, samples, value };
}

/**
 * Opportunities include nights without an answer; a trial that lacks them can offer only the
 * nights answered as done or skipped.
 */
const outcomeDates = ({ opportunities, completedNights, skippedNights }: AdviceExperiment): NightDate[] =>
  opportunities?.map(({ outcomeNightDate }) => outcomeNightDate) ?? [...completedNights, ...skippedNights];

/** What was measured in the nights of the trial that can be compared with those before it. */
export function resultSamples(experiment: AdviceExperiment, nights: readonly SleepNight[]): number[] {
  const { verificationMetric: metric, baselineSourceKey, completedNights } = experiment;
  if (!metric) return [];
  const byDate = new Map(nights.map((night) => [night.nightDate, night]));
  return outcomeDates(experiment).flatMap((date) => {
    const night = byDate.get(date);
    const value = night ? metricOfNight(night, metric) : null;
    if (!night || value === null) return [];
    // Completeness counts a night whatever was answered. Other metrics need a night that was done
    // and has the baseline's source; without a baseline source nothing is comparable.
    if (metric === "data_completeness") return [value];
    const isComparable = baselineSourceKey !== undefined && comparisonSource(night, metric) === baselineSourceKey;
    return isComparable && completedNights.includes(date) ? [value] : [];
  });
}

const LOWER_IS_BETTER: readonly VerificationMetric[] = ["latency", "bedtime_regularity"];
export const isLowerBetter = (metric: VerificationMetric): boolean => LOWER_IS_BETTER.includes(metric);
const BEST_FEELING = 4;

/**
 * Who is so well off that the wanted change isn't possible can only stay so: on which side of this value. Null for anybody
 * else.
 */
export function levelToKeep(metric: VerificationMetric, baseline: number | null, change: number): number | null {
  if (baseline === null) return null;
  // With a wanted change of 10, a baseline of 8 gives 10, the limit to stay under. 9.96 rounds to
  // 10 and gives null, so the decision agrees with the figure shown.
  if (isLowerBetter(metric)) return roundMetric(baseline) < change ? change : null;
  // A feeling of 3.5 can't rise by 1 without passing 4, so the level to hold is 3. From 3 the
  // change just fits, and the result is null.
  return metric === "subjective_energy" && baseline + change > BEST_FEELING ? BEST_FEELING - change : null;
}

/** The value as it is told. */
export const roundMetric = (value: number): number => Math.round(value * 10) / 10;
/**
 * At most one decimal: 9.86 is told as 9.9分钟, and 18 as 18分钟.
 */
export const formatMetric = (value: number, unit: string): string => `${roundMetric(value)}${unit}`;
