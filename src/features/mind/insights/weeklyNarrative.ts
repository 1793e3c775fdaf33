/*
 * Turns a list of sleep records into a short Chinese story by fixed rules. Records pass through
 * seriesOf once for each metric, so the averages of duration, score and deep ratio may rest on
 * different nights, and sampleCounts tells how many each had. The duration series carries the
 * rest: the pattern, the safety context, and the best and worst night. describePattern is asked
 * once that series has ENOUGH nights; with fewer, a neutral headline stands in its place.
 */
import { mean } from "@/core/mean";
import { civilDayNumber } from "@/core/time";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { buildSleepSafetyContextFromRecords } from "@/features/nights/sleepSafety/sleepSafety";
import { comparableOf } from "@/features/nights/sleepWording/comparable";
import { decimalHours } from "@/features/nights/sleepWording/sleepDuration";
import { planBlocksNow } from "@/features/user/planMode/planMode";

export type WeekPattern = "steady" | "rollercoaster" | "slipping" | "weekend_effect" | "insufficient_data";

interface Highlight {
  day: string;
  metric: string;
  value: string;
}

/** The story of a week, told by rules. */
export interface WeeklyNarrative {
  pattern: WeekPattern;
  headline: string;
  body: string;
  keyObservation: string;
  bestNight: Highlight;
  worstNight: Highlight;
  /** Hours. */
  avgDuration: number;
  avgScore: number;
  avgDeepRatio: number;
  sampleCounts: Record<Metric, number>;
  streak: { type: "none" | "late"; count: number };
  patternWarning?: string;
}

type Metric = "duration" | "score" | "deepRatio";
/**
 * Holds for two things: the duration nights needed before a pattern is named, and the nights with
 * a latency needed before a rise is told.
 */
const ENOUGH = 5;

const meanOf = (values: number[]) => mean(values) || 0;

const hoursText = (hours: number) => `${decimalHours(hours)} 小时`;

/**
 * Nights without the metric are dropped before comparableOf sees them, so they have no part in
 * what it picks.
 */
const seriesOf = (records: SleepRecord[], metric: Metric): SleepRecord[] =>
  comparableOf(records.filter((record) => record.metricAvailability[metric]));

/** A night is named by the morning it ends on; Saturday and Sunday mornings end the free nights. */
const isWeekend = ({ nightDate }: SleepRecord) => [0, 6].includes(new Date(`${nightDate}T00:00:00Z`).getUTCDay());

/** Each night after the other, and each time longer awake. */
function risingLatencies(records: SleepRecord[]): number[] | null {
  // A latency of 0 counts as measured. A night without one is left out, and the gap it leaves then
  // fails the next-day check below.
  const timed = records.filter(({ latency }) => latency !== undefined && latency >= 0);
  // Needs the oldest night first: in the other order the day difference is -1 and no rise is ever
  // found. The first night has no predecessor and passes.
  const isRising = timed.every((record, index) => {
    const before = timed[index - 1];
    if (!before) return true;
    const isNext = civilDayNumber(record.nightDate) - civilDayNumber(before.nightDate) === 1;
    return isNext && (record.latency ?? 0) > (before.latency ?? 0);
  });
  // The count matters even for an empty list, because every() is true there.
  return timed.length >= ENOUGH && isRising ? timed.map(({ latency }) => latency ?? 0) : null;
}

/**
 * Expects at least one night, since Math.min of nothing is Infinity. The first match wins: a
 * rising latency hides a weekend difference, and either hides the plain spread.
 */
function describePattern(series: SleepRecord[]): Pick<WeeklyNarrative, "pattern" | "headline" | "body"> {
  const durations = series.map(({ duration }) => duration);
  const [shortest, longest] = [Math.min(...durations), Math.max(...durations)];
  const latencies = risingLatencies(series);
  if (latencies) {
    return {
      pattern: "slipping",
      headline: "入睡用时逐晚增加",
      body: `连续 ${latencies.length} 晚同源记录，入睡用时从 ${latencies[0]} 分钟增至 ${latencies.at(-1)} 分钟。`,
    };
  }
  const [free, working] = [series.filter(isWeekend), series.filter((record) => !isWeekend(record))];
  const [freeMean, workingMean] = [free, working].map((nights) => meanOf(nights.map(({ duration }) => duration)));
  // Hours become whole minutes before the comparison, so a fraction lost in the subtraction can't
  // miss the limit: means of 8.5 and 7 hours give 90, which is just enough.
  const apart = Math.round(Math.abs((freeMean ?? 0) - (workingMean ?? 0)) * 60);
  if (working.length >= 3 && free.length >= 2 && apart >= 90) {
    return {
      pattern: "weekend_effect",
      headline: "周末与周一至周五的记录有差异",
      body: `周一至周五 ${working.length} 晚平均 ${hoursText(workingMean ?? 0)}，周末 ${free.length} 晚平均 ${hoursText(freeMean ?? 0)}。`,
    };
  }
  // A spread from 7 to 7.5 hours is 30 minutes and still steady; 31 minutes is not.
  const isSteady = Math.round((longest - shortest) * 60) <= 30;
  return {
    pattern: isSteady ? "steady" : "rollercoaster",
    headline: isSteady ? "同源时长波动较小" : "这段时间的睡眠时长有变化",
    body: `比较 ${series.length} 晚同源记录，时长介于 ${hoursText(shortest)} 到 ${hoursText(longest)}。`,
  };
}

export function generateWeeklyNarrative(records: SleepRecord[]): WeeklyNarrative | null {
  if (!records.length) return null;
  const timed = seriesOf(records, "duration");
  const scored = seriesOf(records, "score");
  const staged = seriesOf(records, "deepRatio");
  const avgDuration = meanOf(timed.map(({ duration }) => duration));
  const { healthAdequacy } = buildSleepSafetyContextFromRecords(timed);
  const pattern =
    timed.length >= ENOUGH
      ? describePattern(timed)
      : {
          pattern: "insufficient_data" as const,
          headline: "近 7 日睡眠观察",
          body: `窗口内有 ${records.length} 晚记录。`,
        };
  const average = timed.length
    ? `采用最近来源的 ${timed.length} 晚，总睡眠平均 ${hoursText(avgDuration)}。`
    : "这些记录还没有可比较的睡眠时长。";
  // Without any measured duration nothing is called short, whatever the safety context answers.
  const isShort = timed.length > 0 && healthAdequacy !== "adequate" && !planBlocksNow("weeklyDurationNarrative");
  // Sorts a copy, shortest first. A single night is both best and worst; with none, both
  // highlights show the placeholders.
  const byLength = timed.toSorted((a, b) => a.duration - b.duration);
  const highlight = (record: SleepRecord | undefined): Highlight => ({
    day: record?.date ?? "—",
    metric: "睡眠时长",
    value: record ? hoursText(record.duration) : "未测得",
  });
  // The critical headline must come after the spread pattern to replace its headline; body and
  // pattern stay as they were. Spreading false adds nothing.
  return {
    ...pattern,
    ...(isShort && healthAdequacy === "critical" && { headline: "这段时间记录的睡眠时长很短" }),
    keyObservation: average + (isShort ? " 时长不足，阶段占比需要结合记录完整度解释。" : ""),
    bestNight: highlight(byLength.at(-1)),
    worstNight: highlight(byLength[0]),
    avgDuration,
    avgScore: Math.round(meanOf(scored.map(({ score }) => score))),
    avgDeepRatio: meanOf(staged.map(({ deepRatio }) => deepRatio)),
    sampleCounts: { duration: timed.length, score: scored.length, deepRatio: staged.length },
    streak: { type: "none", count: 0 },
  };
}
