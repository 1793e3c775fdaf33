import { rollCivilDays } from "@/core/time";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { selectNightWindow } from "@/features/nights/sleep/nightAnalysis";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { formatSleepDuration } from "./sleepDuration";
import { getOneLiner, getWeatherMeta } from "./sleepWeather";

export interface SleepPeriodStats {
  days: number;
  /** Oldest first. */
  records: SleepRecord[];
  avgScore: number;
  /** Hours. */
  avgDuration: number;
  avgDeepRatio: number;
  bestNight: SleepRecord | null;
  worstNight: SleepRecord | null;
  /** Score points against the period before. */
  trendVsPrior: number | null;
}

type Metric = keyof SleepRecord["metricAvailability"];
const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / (values.length || 1);
const measured = (records: SleepRecord[], metric: Metric) =>
  records.filter((record) => record.metricAvailability[metric] && Number.isFinite(record[metric]));

/** The last nights that have a record, or, with `calendarWindow`, those of the last days with their gaps. */
export function buildSleepPeriodStats(
  days: number,
  { calendarWindow = false }: { calendarWindow?: boolean } = {},
): SleepPeriodStats {
  const { allRecords, targetNightDate } = buildConsumptionSleepState();
  const [start, end] = [Math.max(0, allRecords.length - days), allRecords.length];
  const records = calendarWindow ? selectNightWindow(allRecords, targetNightDate, days) : allRecords.slice(start, end);
  const earlier = calendarWindow
    ? selectNightWindow(allRecords, rollCivilDays(targetNightDate, -days), days)
    : allRecords.slice(Math.max(0, start - days), start);
  const avgScore = Math.round(mean(records.map(({ score }) => score)));
  const isComparable =
    records.length === days &&
    earlier.length >= Math.min(3, days) &&
    (!calendarWindow || [...records, ...earlier].every(({ metricAvailability }) => metricAvailability.score));
  const byScore = (isBetter: (a: number, b: number) => boolean) =>
    records.reduce<SleepRecord | null>(
      (best, record) => (!best || isBetter(record.score, best.score) ? record : best),
      null,
    );
  return {
    days,
    records,
    avgScore,
    avgDuration: mean(records.map(({ duration }) => duration)),
    avgDeepRatio: mean(records.map(({ deepRatio }) => deepRatio)),
    bestNight: byScore((a, b) => a > b),
    worstNight: byScore((a, b) => a <= b),
    trendVsPrior: isComparable ? Math.round(avgScore - mean(earlier.map(({ score }) => score))) : null,
  };
}

function explainScores(scored: SleepRecord[]): string {
  const [first, last] = [scored[0], scored.at(-1)];
  if (!first || !last || scored.length < 2) return "至少两晚有评分才能比较变化。";
  const change = last.score - first.score;
  const comparison = change === 0 ? "首末两次评分持平" : `末次比首次${change > 0 ? "高" : "低"} ${Math.abs(change)} 分`;
  const isFalling = scored.every(({ score }, index) => index === 0 || score < (scored[index - 1]?.score ?? 0));
  const tail =
    scored.length === 2 ? "这段时间有两晚可比较。" : isFalling ? `有评分的 ${scored.length} 晚逐次走低。` : "";
  return `${first.date} 为 ${first.score} 分，${last.date} 为 ${last.score} 分，${comparison}。${tail}判断变化原因还需要结合这几晚的睡眠时长、夜间醒来和作息记录。`;
}

export function buildSleepSummaryText(
  { days, records, trendVsPrior }: SleepPeriodStats,
  options: { explainScores?: boolean } = {},
): string {
  if (!records.length) return "还没有足够的睡眠记录。今晚开启监测或连接戒指，Velmo才能帮你看趋势。";
  const scored = measured(records, "score");
  const timed = measured(records, "duration");
  const staged = measured(records, "deepRatio");
  const parts = [`过去 ${days} 天有 ${records.length} 晚记录。`];
  if (scored.length) {
    parts.push(`${scored.length} 晚有评分，均分 ${Math.round(mean(scored.map(({ score }) => score)))}。`);
  }
  if (timed.length) {
    const average = formatSleepDuration(mean(timed.map(({ duration }) => duration)));
    parts.push(`平均睡眠时长 ${average}（${timed.length} 晚）。`);
  }
  if (staged.length) {
    const average = Math.round(mean(staged.map(({ deepRatio }) => Math.round(deepRatio * 100))));
    parts.push(`平均深睡估计 ${average}%（${staged.length} 晚）。`);
  }
  if (trendVsPrior !== null) {
    parts.push(
      trendVsPrior >= 0
        ? `比前一段高 ${trendVsPrior} 分，在慢慢变好。`
        : `比前一段低 ${-trendVsPrior} 分，今晚可以早点放松。`,
    );
  }
  if (options.explainScores) parts.push(explainScores(scored));
  return parts.join("");
}

export interface LastNightSummary {
  record: SleepRecord | null;
  headline: string;
  oneLiner: string;
  /** Date, score, duration, deep share, latency, awakenings. */
  tableRows: string[][];
}

export function buildLastNightSummary(): LastNightSummary {
  const record = buildConsumptionSleepState().lastRecord;
  if (!record) return { record: null, headline: "暂无昨夜数据", oneLiner: "", tableRows: [] };
  const { metricAvailability: has, latency, awakenings } = record;
  const isWhole = has.score && has.duration && has.deepRatio;
  const cell = (isKnown: boolean, text: string) => (isKnown ? text : "—");
  const counted = (value: number | undefined, unit: string) => cell(Number.isFinite(value), `${value}${unit}`);
  return {
    record,
    headline: isWhole ? getWeatherMeta(record).headline : "睡眠记录",
    oneLiner: isWhole ? getOneLiner(record) : "部分睡眠指标缺测，表格用横线标记。",
    tableRows: [
      [
        record.date,
        cell(has.score, String(Math.round(record.score))),
        cell(has.duration, formatSleepDuration(record.duration)),
        cell(has.deepRatio, `${Math.round(record.deepRatio * 100)}%`),
        counted(latency, "分钟"),
        counted(awakenings, "次"),
      ],
    ],
  };
}
