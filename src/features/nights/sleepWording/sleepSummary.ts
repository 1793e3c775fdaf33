import { mean } from "@/core/mean";
import { rollCivilDays } from "@/core/time";
import { buildConsumptionSleepState, type SleepConsumptionState } from "@/features/nights/sleep/consumptionState";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { selectNightWindow } from "@/features/nights/sleep/nightAnalysis";
import type { NightDate, SleepRecord } from "@/features/nights/sleep/types";
import { ENOUGH_MINUTES } from "@/features/nights/sleepSafety/sleepSafety";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { hasBreathSignal } from "./breathSignal";
import { comparableOf } from "./comparable";
import { WHY_LAIN } from "./format";
import { formatSleepDuration } from "./sleepDuration";
import { getOneLiner, getWeatherMeta, lineForOthers } from "./sleepWeather";

export interface SleepPeriodStats {
  days: number;
  /** What the period is called in a sentence. */
  name: string;
  /** Oldest first. */
  records: SleepRecord[];
  /** The means are of the nights that have a value: 0 when none has. */
  avgScore: number;
  /** Hours. */
  avgDuration: number;
  avgDeepRatio: number;
  bestNight: SleepRecord | null;
  worstNight: SleepRecord | null;
  /** Score points against the period before. */
  trendVsPrior: number | null;
}

interface PeriodOptions {
  /** The days with their gaps, in place of as many nights that have a record. */
  calendarWindow?: boolean;
  /** The last of those days; last night when absent. */
  endDate?: NightDate;
  name?: string;
}

type Metric = keyof SleepRecord["metricAvailability"];
const measured = (records: readonly SleepRecord[], metric: Metric) =>
  records.filter((record) => record.metricAvailability[metric] && Number.isFinite(record[metric]));
const meanOf = (records: readonly SleepRecord[], metric: Metric) =>
  mean(measured(records, metric).map((record) => record[metric])) || 0;

export function buildSleepPeriodStats(
  days: number,
  { calendarWindow = false, endDate, name = `过去 ${days} 天` }: PeriodOptions = {},
): SleepPeriodStats {
  const { targetNightDate, allRecords } = buildConsumptionSleepState();
  const end = endDate ?? targetNightDate;
  const start = Math.max(0, allRecords.length - days);
  const records = calendarWindow ? selectNightWindow(allRecords, end, days) : allRecords.slice(start);
  const earlier = calendarWindow
    ? selectNightWindow(allRecords, rollCivilDays(end, -days), days)
    : allRecords.slice(Math.max(0, start - days), start);
  const scored = measured(records, "score");
  const scoredBefore = measured(earlier, "score");
  const alike = comparableOf([...scoredBefore, ...scored]);
  const before = scoredBefore.filter((record) => alike.includes(record));
  const avgScore = Math.round(meanOf(records, "score"));
  const isComparable =
    scored.length === days &&
    scored.every((record) => alike.includes(record)) &&
    before.length >= Math.min(3, days) &&
    scoredBefore.length === earlier.length;
  const byScore = (isBetter: (a: number, b: number) => boolean) =>
    comparableOf(scored).reduce<SleepRecord | null>(
      (best, record) => (!best || isBetter(record.score, best.score) ? record : best),
      null,
    );
  return {
    days,
    name,
    records,
    avgScore,
    avgDuration: meanOf(records, "duration"),
    avgDeepRatio: meanOf(records, "deepRatio"),
    bestNight: byScore((a, b) => a > b),
    worstNight: byScore((a, b) => a <= b),
    trendVsPrior: isComparable ? Math.round(avgScore - meanOf(before, "score")) : null,
  };
}

const AVERAGES: Record<Metric, (value: number) => string> = {
  score: (value) => String(Math.round(value)),
  duration: formatSleepDuration,
  deepRatio: (value) => `${Math.round(value * 100)}%`,
};

/**
 * How the nights were beside those before them. Who slept too little hears how long it was in place of praise; in the programme,
 * which keeps the nights short on purpose, he doesn't.
 */
function tellTrend({ records, avgDuration, trendVsPrior: points }: SleepPeriodStats): string {
  if (points === null) return "";
  if (points === 0) return "和前一段差不多。";
  if (points < 0) return `比前一段低 ${-points} 分，今晚可以早点放松。`;
  if (records.some(hasBreathSignal)) return `比前一段高 ${points} 分。`;
  const isShort = avgDuration * 60 < ENOUGH_MINUTES && !planBlocksNow("weeklyDurationNarrative");
  if (!isShort) return `比前一段高 ${points} 分，在慢慢变好。`;
  return `比前一段高 ${points} 分${avgDuration > 0 ? `，不过平均只睡了 ${formatSleepDuration(avgDuration)}` : ""}。`;
}

/** The mean in words; undefined when no night has a value. */
export const averageText = (records: readonly SleepRecord[], metric: Metric): string | undefined =>
  measured(records, metric).length ? AVERAGES[metric](meanOf(records, metric)) : undefined;

function explainScores(records: readonly SleepRecord[]): string {
  const scored = comparableOf(measured(records, "score"));
  const [first, last] = [scored[0], scored.at(-1)];
  if (!first || !last || scored.length < 2) return "至少两晚有同一个设备的评分才能比较变化。";
  const change = last.score - first.score;
  const comparison = change === 0 ? "首末两次评分持平" : `末次比首次${change > 0 ? "高" : "低"} ${Math.abs(change)} 分`;
  const isFalling = scored.every(({ score }, index) => index === 0 || score < (scored[index - 1]?.score ?? 0));
  const tail =
    scored.length === 2 ? "这段时间有两晚可比较。" : isFalling ? `有评分的 ${scored.length} 晚逐次走低。` : "";
  return `${first.date} 为 ${first.score} 分，${last.date} 为 ${last.score} 分，${comparison}。${tail}判断变化原因还需要结合这几晚的睡眠时长、夜间醒来和作息记录。`;
}

/** In how many of the nights something was heard of the breath; empty where in none. */
export function tellSignals(records: readonly SleepRecord[]): string {
  const signals = records.filter(hasBreathSignal).length;
  return signals ? `其中 ${signals} 晚记到可疑的呼吸事件，是什么要请医生看。` : "";
}

export function buildSleepSummaryText(
  stats: SleepPeriodStats,
  { explainScores: explains }: { explainScores?: boolean } = {},
): string {
  const { name, records } = stats;
  if (!records.length) return "还没有足够的睡眠记录。今晚开启监测或连接戒指，Velmo才能帮你看趋势。";
  const told = (metric: Metric, tell: (average: string, nights: number) => string) => {
    const average = averageText(records, metric);
    return average && tell(average, measured(records, metric).length);
  };
  return [
    `${name}有 ${records.length} 晚记录。`,
    tellSignals(records),
    told("score", (average, nights) => `${nights} 晚有评分，均分 ${average}。`),
    told("duration", (average, nights) => `平均睡眠时长 ${average}（${nights} 晚）。`),
    told("deepRatio", (average, nights) => `平均深睡估计 ${average}（${nights} 晚）。`),
    records.every(({ lainMinutes }) => lainMinutes !== undefined) && `${WHY_LAIN}。`,
    tellTrend(stats),
    explains && explainScores(records),
  ]
    .filter(Boolean)
    .join("");
}

export interface LastNightSummary {
  record: SleepRecord | null;
  headline: string;
  /** A sentence on what was measured alone; may be empty. */
  oneLiner: string;
  /** The same for others to read. */
  publicLine: string;
  /** Date, score, duration, deep share, latency, awakenings. */
  tableRows: string[][];
}

/** Last night in words. A screen passes on the sleep and the date that it follows. */
export function buildLastNightSummary(
  sleep: Pick<SleepConsumptionState, "lastRecord" | "isSubjectiveEstimated"> = buildConsumptionSleepState(),
  last = getLastNightDate(),
): LastNightSummary {
  const { lastRecord: record, isSubjectiveEstimated } = sleep;
  if (!record) return { record: null, headline: "暂无昨夜数据", oneLiner: "", publicLine: "", tableRows: [] };
  const { metricAvailability: has, latency, awakenings, lainMinutes } = record;
  const cell = (isKnown: boolean, text: string) => (isKnown ? text : "—");
  const counted = (value: number | undefined, unit: string) => cell(Number.isFinite(value), `${value}${unit}`);
  // What the user typed in was not measured, but he told it: it shows as his estimate.
  const rated = (metric: "score" | "deepRatio", text: string) =>
    !has[metric] && isSubjectiveEstimated && record[metric] > 0 ? `约${text}` : cell(has[metric], text);
  return {
    record,
    headline: getWeatherMeta(record, last).headline,
    oneLiner: getOneLiner(record, last),
    publicLine: lineForOthers(record, last),
    tableRows: [
      [
        record.date,
        rated("score", String(Math.round(record.score))),
        lainMinutes
          ? `躺了 ${formatSleepDuration(lainMinutes / 60)}`
          : cell(has.duration, formatSleepDuration(record.duration)),
        rated("deepRatio", `${Math.round(record.deepRatio * 100)}%`),
        counted(latency, "分钟"),
        counted(awakenings, "次"),
      ],
    ],
  };
}
