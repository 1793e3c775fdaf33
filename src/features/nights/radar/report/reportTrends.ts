/*
 * Computes the figures behind the radar's sleep reports and formats times and durations for
 * display. Reports are sorted by start, cut to the newest nights and turned into labelled points,
 * from which a trend's mean, best and direction are drawn. In a trend's mean and best a 0 counts
 * as not measured, while the points keep it so that the row of nights stays whole. Nothing here
 * holds state or changes its input.
 */
import { mean } from "@/core/mean";
import { asText } from "@/core/read";
import { parseTimeText, twoDigits } from "@/core/time";
import { type SleepStageKey, STAGE_META } from "@/features/nights/sleepWording/format";
import type { RadarAssessResult, RadarReport } from "../types";

export type RadarReportPeriod = "day" | "week" | "month";
export type RadarTrendDirection = "rising" | "falling" | "stable" | "unknown";
export const RADAR_STAGES = ["deep", "light", "rem", "wake"] as const satisfies readonly SleepStageKey[];

export interface TrendPoint {
  label: string;
  value: number;
}
export interface RadarScoreTrend {
  points: TrendPoint[];
  avgScore: number;
  bestScore: number;
  targetDays: number;
}
export interface RadarStageTrend {
  key: SleepStageKey;
  points: TrendPoint[];
  avgMinutes: number;
  latestMinutes: number;
  bestMinutes: number;
}

const TARGET_SCORE = 80;
/**
 * Indexed by getDay, which starts with Sunday at 0.
 */
const WEEKDAYS = "日一二三四五六";
const FIELDS = { deep: "deep_sleeptime", light: "light_sleeptime", rem: "rem_time", wake: "wake_time" } as const;

export const stageMinutes = (report: RadarReport, key: SleepStageKey): number => report[FIELDS[key]] ?? 0;
/**
 * A start that can't be read counts as 0, which puts its report at the oldest end.
 */
const startOf = ({ sdate }: RadarReport) => parseTimeText(sdate) ?? 0;
export const sortReportsAsc = (reports: readonly RadarReport[]): RadarReport[] =>
  reports.toSorted((a, b) => startOf(a) - startOf(b));

/** A night is called by its evening, also one that began after midnight. */
function eveningOf(text: string | undefined): Date | null {
  const at = parseTimeText(text);
  if (at === null) return null;
  const date = new Date(at);
  // Noon parts the nights: 00:40 on the 5th goes to the 4th, 12:00 stays. On the 1st, setDate(0)
  // lands on the last day of the month before.
  if (date.getHours() < 12) date.setDate(date.getDate() - 1);
  return date;
}

function labelOf(report: RadarReport, nights: number): string {
  const date = eveningOf(report.sdate);
  if (!date) return "--";
  // Seven nights in a row have seven different weekdays; a longer span would repeat them, so it
  // gets dates.
  return nights <= 7 ? (WEEKDAYS[date.getDay()] ?? "") : `${date.getMonth() + 1}/${date.getDate()}`;
}

const pointsOf = (reports: readonly RadarReport[], nights: number, measure: (report: RadarReport) => number) =>
  sortReportsAsc(reports)
    .slice(-nights)
    .map((report): TrendPoint => ({ label: labelOf(report, nights), value: measure(report) }));

const meanOf = (values: readonly number[]) => Math.round(mean(values)) || 0;
const measuredIn = (points: readonly TrendPoint[]) => points.map(({ value }) => value).filter((value) => value > 0);

/** Nights without a score stay in the row, and count for nothing. */
export function buildScoreTrend(reports: readonly RadarReport[], nights: number): RadarScoreTrend {
  const points = pointsOf(reports, nights, ({ sleep_score: score = 0 }) => score);
  // May be empty, and then the 0 given to Math.max keeps the best from being -Infinity.
  const scores = measuredIn(points);
  return {
    points,
    avgScore: meanOf(scores),
    bestScore: Math.max(0, ...scores),
    targetDays: scores.filter((score) => score >= TARGET_SCORE).length,
  };
}

export function buildStageTrend(reports: readonly RadarReport[], key: SleepStageKey, nights: number): RadarStageTrend {
  const points = pointsOf(reports, nights, (report) => stageMinutes(report, key));
  const minutes = measuredIn(points);
  // For time awake less is better. With no measured night this is Infinity or -Infinity, which is
  // why the length is asked before it is given out.
  const best = key === "wake" ? Math.min(...minutes) : Math.max(...minutes);
  return {
    key,
    points,
    avgMinutes: meanOf(minutes),
    latestMinutes: points.at(-1)?.value ?? 0,
    bestMinutes: minutes.length ? best : 0,
  };
}

export const buildAllStageTrends = (reports: readonly RadarReport[], nights: number): RadarStageTrend[] =>
  RADAR_STAGES.map((key) => buildStageTrend(reports, key, nights));

/**
 * Zeros count here, unlike in a stage's trend: 40, 10 and 0 minutes make 17, not 25.
 */
export const averageStageMinutes = (reports: readonly RadarReport[]): Record<SleepStageKey, number> =>
  Object.fromEntries(
    RADAR_STAGES.map((key) => [key, meanOf(reports.map((report) => stageMinutes(report, key)))]),
  ) as Record<SleepStageKey, number>;

export function deepSleepRatio(report: RadarReport): number {
  // The whole is the sum of the four stages, awake included, and not the time in bed.
  const total = RADAR_STAGES.reduce((sum, key) => sum + stageMinutes(report, key), 0);
  return total > 0 ? Math.round((100 * stageMinutes(report, "deep")) / total) : 0;
}
export const averageDeepRatio = (reports: readonly RadarReport[]): number =>
  meanOf(reports.map(deepSleepRatio).filter((ratio) => ratio > 0));

/**
 * Where a measure is going. Of up to eight nights the last is compared with the one before, of more the later half with
 * the earlier.
 */
export function inferStageTrendDirection(points: readonly TrendPoint[]): RadarTrendDirection {
  // Zeros stay in here, so 300 minutes followed by 0 is a fall.
  const values = points.map(({ value }) => value);
  if (values.length < 2) return "unknown";
  const isLong = values.length > 8;
  // Where the later part begins. Nine values split at 4, four before and five after; eight split
  // at 7, leaving only the last.
  const middle = isLong ? Math.floor(values.length / 2) : values.length - 1;
  const before = isLong ? mean(values.slice(0, middle)) : (values[middle - 1] ?? 0);
  const change = mean(values.slice(middle)) - before;
  // The change has to reach 5, or 8 % of the value before if that is more (10 % for halves). From
  // 100 the bar is 8: 104 is stable, 109 rises. The floor of 5 keeps small values from swinging on
  // a minute or two.
  if (Math.abs(change) < Math.max(5, Math.abs(before) * (isLong ? 0.1 : 0.08))) return "stable";
  return change > 0 ? "rising" : "falling";
}

/** Numbers and numeric texts; anything else is left out. */
export const parseNumericSeries = (value: unknown): number[] =>
  (Array.isArray(value) ? value : [])
    .map((entry) => (typeof entry === "string" && !entry.trim() ? Number.NaN : Number(entry ?? Number.NaN)))
    .filter(Number.isFinite);

/**
 * A series that is short enough comes back as itself, not as a copy.
 */
export function downsampleSeries<T>(series: readonly T[], most: number): readonly T[] {
  if (series.length <= most) return series;
  // Spreads the picks evenly from the first item on. The series is longer than `most`, so the step
  // is over 1 and no index is picked twice.
  return Array.from({ length: most }, (_, index) => series[Math.floor((index * series.length) / most)] as T);
}

export function fmtMinutes(minutes: number | undefined): string {
  if (!minutes || minutes < 0) return "--";
  const hours = Math.floor(minutes / 60);
  // 125 becomes 2小时5分, 45 becomes 45分钟.
  return hours ? `${hours}小时${minutes % 60}分` : `${minutes}分钟`;
}

export function clockOf(text: string): string {
  const at = parseTimeText(text);
  if (at === null) return text;
  const date = new Date(at);
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}
function momentOf(text: string): string {
  const at = parseTimeText(text);
  if (at === null) return text;
  const date = new Date(at);
  return `${date.getMonth() + 1}/${date.getDate()} ${clockOf(text)}`;
}

/**
 * A missing end drops out together with its arrow.
 */
export const fmtDateRange = (start?: string, end?: string): string =>
  [start, end].flatMap((text) => (text ? [momentOf(text)] : [])).join(" → ") || "暂无时间";

export function fmtNightLabel(text?: string): string {
  const date = eveningOf(text);
  // A text that can't be read as a time is shown as it is.
  if (!date) return text || "最近一夜";
  return `${date.getMonth() + 1}月${date.getDate()}日 夜`;
}

const LISTS = { type_name: "types", reason_name: "reason", program_name: "program" } as const;

/** What the radar's maker says of the night. */
export function pickAssessLabels(assessment: RadarAssessResult | undefined, key: keyof typeof LISTS): string[] {
  const list: unknown = assessment?.[LISTS[key]];
  const entries = Array.isArray(list) ? (list as Record<string, unknown>[]) : [];
  // The empty array makes flatMap skip an entry without a text.
  return entries.flatMap((entry) => asText(entry?.[key]) || []);
}

export const stageLabel = (key: SleepStageKey) => STAGE_META[key].label;
