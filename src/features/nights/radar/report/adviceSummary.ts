/*
 * Words a period's sleep figures as lines of Chinese text. A day with its report is told against
 * the night before and the last seven nights; a week, a month or a day without a report is told as
 * a range of nights. The figures come from reportTrends, and here they are compared and put into
 * sentences.
 */
import type { RadarReport } from "../types";
import {
  averageDeepRatio,
  averageStageMinutes,
  buildAllStageTrends,
  buildScoreTrend,
  deepSleepRatio,
  inferStageTrendDirection,
  type RadarReportPeriod,
  type RadarStageTrend,
  sortReportsAsc,
  stageLabel,
  stageMinutes,
  type TrendPoint,
} from "./reportTrends";

const DIRECTIONS = { rising: "走高", falling: "走低", stable: "整体平稳", unknown: "样本不足" } as const;
/**
 * In minutes. A smaller difference is called close; from exactly 5 on the number is told.
 */
const CLOSE = 5;

/**
 * A night of 0 drops out here, though its point stays in the trend. The unit 分 reads as points
 * after a score and as minutes after a stage.
 */
const seriesOf = (points: readonly TrendPoint[], none: string) =>
  points
    .filter(({ value }) => value > 0)
    .map(({ label, value }) => `${label}${value}分`)
    .join(" → ") || none;

function compareStage({ key, avgMinutes }: RadarStageTrend, report: RadarReport, previous: RadarReport): string {
  const minutes = stageMinutes(report, key);
  const change = Math.round(minutes - stageMinutes(previous, key));
  const toMean = minutes - avgMinutes;
  // With 100 minutes now, 112 the night before and a mean of 104, the change of -12 is told and
  // the -4 to the mean is called close. A mean of 0 comes from no measured night, so its note is
  // filtered out.
  const notes = [
    Math.abs(change) < CLOSE ? "与前晚接近" : `较前晚${change > 0 ? "+" : ""}${change}分`,
    avgMinutes > 0 &&
      (Math.abs(toMean) < CLOSE ? "与近7晚均值接近" : `${toMean > 0 ? "高于" : "低于"}近7晚均值${Math.abs(toMean)}分`),
  ].filter(Boolean);
  return `${stageLabel(key)}${minutes}分（${notes.join("，")}）`;
}

function tellDay(report: RadarReport, range: readonly RadarReport[]): string[] {
  const [deep, light, rem, wake] = (["deep", "light", "rem", "wake"] as const).map((key) => stageMinutes(report, key));
  const { sleep_score: score = 0, inbed_time: inBed = 0 } = report;
  const overview = `【本晚总览】评分${score || "--"}，在床${inBed}分钟，深睡${deep}分、浅睡${light}分、REM${rem}分、清醒${wake}分，深睡占比${deepSleepRatio(report)}%。`;
  // The second latest of the range is taken as the night before, so the range has to end with the
  // night being told.
  const previous = sortReportsAsc(range).at(-2);
  if (!previous) return [overview];
  const { avgScore, bestScore } = buildScoreTrend(range, 7);
  const trends = buildAllStageTrends(range, 7);
  const directions = trends.map((trend) => {
    const direction = DIRECTIONS[inferStageTrendDirection(trend.points)];
    return `${stageLabel(trend.key)}近7晚${direction}（均${trend.avgMinutes}分，序列：${seriesOf(trend.points, "无数据")}）`;
  });
  return [
    overview,
    `【近7晚参照】均分${avgScore}，最佳${bestScore}；本晚评分${score >= avgScore ? "高于" : "低于"}近7晚均值。`,
    `【阶段对比】${trends.map((trend) => compareStage(trend, report, previous)).join("; ")}.`,
    `【近7晚阶段走势】${directions.join("；")}。`,
  ];
}

function tellRange(reports: readonly RadarReport[], nights: number): string[] {
  const span = `近${nights}晚`;
  const { points, avgScore, bestScore, targetDays } = buildScoreTrend(reports, nights);
  // These means count nights of 0 minutes and take every report given, while the trends below
  // leave zeros out and stop at the last `nights`, so the two can differ.
  const { deep, light, rem, wake } = averageStageMinutes(reports);
  return [
    `【${span}总览】均分${avgScore}，最佳${bestScore}，评分≥80共${targetDays}晚；评分序列：${seriesOf(points, "无")}。`,
    `【结构均值】深睡${deep}分/晚、浅睡${light}分/晚、REM${rem}分/晚、清醒${wake}分/晚；深睡占比均${averageDeepRatio(reports)}%。`,
    ...buildAllStageTrends(reports, nights).map((trend) => {
      const best = `${trend.key === "wake" ? "最少" : "最多"}${trend.bestMinutes}分`;
      const direction = DIRECTIONS[inferStageTrendDirection(trend.points)];
      return `【${stageLabel(trend.key)}趋势】${span}均${trend.avgMinutes}分，最近一晚${trend.latestMinutes}分，${best}；走势${direction}；逐晚：${seriesOf(trend.points, "无数据")}。`;
    }),
  ];
}

interface SummaryInput {
  period: RadarReportPeriod;
  dayReport: RadarReport | null;
  rangeReports: readonly RadarReport[];
}

/** The figures of a period in words, for the AI. */
export const buildRadarAdviceDataSummary = ({ period, dayReport, rangeReports }: SummaryInput): string =>
  (period === "day" && dayReport
    ? tellDay(dayReport, rangeReports)
    : tellRange(rangeReports, period === "month" ? 30 : 7)
  ).join("\n");
