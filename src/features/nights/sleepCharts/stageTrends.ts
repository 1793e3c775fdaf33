/*
 * Turns a list of nights into one trend for each measure, and trends into text. `buildTrend`
 * selects the window that ends with the anchor, makes points of the nights that have a value, and
 * compares the last point with earlier ones of its source for the average, the direction and the
 * baseline. The anchor may lack a value itself, so the latest point can be older than it;
 * `latestForAi` words that case differently.
 */
import { mean } from "@/core/mean";
import { rollCivilDays } from "@/core/time";
import {
  analysisMetricValue,
  civilDayDistance,
  getAnalysisSourceKey,
  isAdjacentNightDate,
  latestNightDate,
  median,
  selectNightWindow,
} from "@/features/nights/sleep/nightAnalysis";
import { formatNightDateLabel, nightDateToLegacyDate } from "@/features/nights/sleep/nightDate";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { STAGE_META } from "@/features/nights/sleepWording/format";

export type StageTrendKey = "score" | "duration" | "deep" | "light" | "rem" | "wake";
export type TrendDirection = "up" | "down" | "stable" | "insufficient";

export interface StageTrendPoint {
  /** MM-DD */
  date: string;
  /** The day of the month. */
  label: string;
  value: number;
  nightDate: NightDate;
  /** 0 for the window's oldest night. */
  dayOffset: number;
  /** Only points of one source are compared; "" compares with none. */
  sourceKey: string;
}

/** How one measure of sleep moved over a window of nights. */
export interface ReportStageTrend {
  key: StageTrendKey;
  label: string;
  color: string;
  unit: string;
  lowerIsBetter: boolean;
  points: StageTrendPoint[];
  /**
   * Rounded, over the latest point and the points that share its source, not over all that are
   * drawn.
   */
  avgValue: number;
  /**
   * 0 if there are no points, so look at `points` to tell a missing value from a measured one.
   */
  latestValue: number;
  /**
   * The nearest earlier point of the same source, however many nights back within the window; null
   * if there is none.
   */
  previousValue: number | null;
  comparisonNightDate: NightDate | null;
  comparisonLabel: string;
  /**
   * A median; null until enough nights are found, while `baselineNights` still tells how many
   * there were.
   */
  baselineValue: number | null;
  baselineNights: number;
  baselineDates: NightDate[];
  anchorNightDate: NightDate | null;
  windowDays: number;
  direction: TrendDirection;
  deltaLabel: string;
}

type Measure = Pick<ReportStageTrend, "key" | "label" | "color" | "unit" | "lowerIsBetter">;

const stage = (key: keyof typeof STAGE_META): Measure => ({
  key,
  ...STAGE_META[key],
  unit: "分钟",
  lowerIsBetter: key === "wake",
});

const MEASURES: readonly Measure[] = [
  { key: "score", label: "评分", color: "#6C7BFF", unit: "分", lowerIsBetter: false },
  { key: "duration", label: "总时长", color: "#A78BFA", unit: "分钟", lowerIsBetter: false },
  stage("deep"),
  stage("light"),
  stage("rem"),
  stage("wake"),
];

const PREVIOUS_NIGHT = "前晚";
const LEAST_BASELINE_NIGHTS = 3;

/**
 * Uses just the last two values, the earlier one first. The unit decides the threshold as well as
 * the text.
 */
export function computeNightOverNightDirection(
  values: readonly number[],
  unit: string,
  comparisonLabel = PREVIOUS_NIGHT,
): Pick<ReportStageTrend, "direction" | "deltaLabel"> {
  // A single value lands in `earlier` and leaves `latest` undefined, which counts as insufficient.
  const [earlier, latest] = values.slice(-2);
  if (earlier === undefined || latest === undefined) {
    return { direction: "insufficient", deltaLabel: "同源记录不足，暂无法比较" };
  }
  const delta = latest - earlier;
  // Scores need a change of 2. Minutes need 8% of the earlier value but at least 5, so that short
  // stages don't swing on a few minutes: from 100 minutes it takes 8, from 30 it takes 5.
  const threshold = unit === "分" ? 2 : Math.max(5, Math.abs(earlier) * 0.08);
  if (Math.abs(delta) < threshold) return { direction: "stable", deltaLabel: `与${comparisonLabel}接近` };
  const amount = `${Math.round(Math.abs(delta))}${unit}`;
  return delta > 0
    ? { direction: "up", deltaLabel: `较${comparisonLabel} +${amount}` }
    : { direction: "down", deltaLabel: `较${comparisonLabel} -${amount}` };
}

/**
 * `|| 0` turns NaN into 0.
 */
const meanOf = (values: readonly number[]): number => Math.round(mean(values)) || 0;

/**
 * Nights without a value yield no point, so neighbours in the result may be days apart;
 * `dayOffset` keeps their true place in the window.
 */
function pointsOf(nights: readonly SleepNight[], { key }: Measure, anchor: NightDate, windowDays: number) {
  return nights.flatMap((night): StageTrendPoint[] => {
    const value = analysisMetricValue(night, key);
    if (value === null) return [];
    const { nightDate } = night;
    const date = nightDateToLegacyDate(nightDate);
    // In a window of 7, the anchor gets 6 and the night three days before it gets 3.
    const dayOffset = windowDays - 1 - civilDayDistance(nightDate, anchor);
    return [{ date, label: date.slice(-2), value, nightDate, dayOffset, sourceKey: getAnalysisSourceKey(night) ?? "" }];
  });
}

function buildTrend(measure: Measure, nights: readonly SleepNight[], windowDays: number, anchor: NightDate | null) {
  // Takes its end as a parameter because the baseline needs a second window, which ends a day
  // earlier.
  const pointsUntil = (end: NightDate) =>
    pointsOf(selectNightWindow(nights, end, windowDays), measure, end, windowDays);
  const points = anchor ? pointsUntil(anchor) : [];
  const latest = points.at(-1);
  // An empty key fails even against itself, so a latest point without a source finds neither a
  // previous night nor a baseline.
  const isSameSource = ({ sourceKey }: StageTrendPoint) => sourceKey !== "" && sourceKey === latest?.sourceKey;
  // The last point is cut off first, or it would be found as its own predecessor.
  const previous = points.slice(0, -1).findLast(isSameSource);
  const comparisonLabel =
    !latest || !previous || isAdjacentNightDate(previous.nightDate, latest.nightDate)
      ? PREVIOUS_NIGHT
      : `上次同源记录（${formatNightDateLabel(previous.nightDate)}）`;
  // The window moves back a day instead of losing its last night: for the anchor 7 June and 7 days
  // it runs from 31 May to 6 June, so it can hold a night that isn't among `points`.
  const baseline =
    anchor && latest?.nightDate === anchor ? pointsUntil(rollCivilDays(anchor, -1)).filter(isSameSource) : [];
  const compared = latest && previous ? [previous.value, latest.value] : [];
  // The latest point is let in by identity, since without a source `isSameSource` would reject it
  // too.
  const alike = points.filter((point) => point === latest || isSameSource(point));
  return {
    ...measure,
    points,
    avgValue: meanOf(alike.map(({ value }) => value)),
    latestValue: latest?.value ?? 0,
    previousValue: previous?.value ?? null,
    comparisonNightDate: previous?.nightDate ?? null,
    comparisonLabel,
    baselineValue: baseline.length >= LEAST_BASELINE_NIGHTS ? median(baseline.map(({ value }) => value)) : null,
    baselineNights: baseline.length,
    baselineDates: baseline.map(({ nightDate }) => nightDate),
    anchorNightDate: anchor,
    windowDays,
    ...computeNightOverNightDirection(compared, measure.unit, comparisonLabel),
  };
}

/** Six measures over the nights that end with the anchor; each night is only compared with others of its own source. */
export const buildReportStageTrends = (
  nights: readonly SleepNight[],
  windowDays = 7,
  anchor: NightDate | null = latestNightDate(nights) ?? null,
): ReportStageTrend[] => MEASURES.map((measure) => buildTrend(measure, nights, windowDays, anchor));

/**
 * Has no entry for "insufficient"; `trendDirectionLabel` must handle that before it looks here.
 */
const DIRECTION_LABELS = { up: "上升", down: "下降", stable: "平稳" };

export const trendDirectionLabel = ({
  direction,
  deltaLabel,
}: Pick<ReportStageTrend, "direction" | "deltaLabel">): string =>
  direction === "insufficient" ? deltaLabel : `${DIRECTION_LABELS[direction]} · ${deltaLabel}`;

function latestForAi({ points, anchorNightDate, unit }: ReportStageTrend, anchorWord: string): string {
  const latest = points.at(-1);
  if (!latest) return "未测得";
  return latest.nightDate === anchorNightDate
    ? `${anchorWord}${latest.value}${unit}`
    : `所选夜缺测，上次 ${latest.nightDate}：${latest.value}${unit}`;
}

/** The trends for prompts, one line a measure. */
export const formatTrendsForAi = (trends: readonly ReportStageTrend[], anchorWord = "昨夜"): string =>
  trends
    .map((trend) => {
      const { label, unit, points, direction, deltaLabel, baselineValue, baselineNights } = trend;
      const baseline =
        baselineValue === null ? "同源基线不足" : `${baselineNights} 晚同源中位数 ${baselineValue}${unit}`;
      // No points join to an empty string, which the fallback word replaces.
      const series = points.map(({ nightDate, value }) => `${nightDate}:${value}${unit}`).join(", ") || "无";
      return `${label}（${latestForAi(trend, anchorWord)}，方向:${direction}，${deltaLabel}，${baseline}）序列: ${series}`;
    })
    .join("\n");
