import { mean } from "@/core/mean";
import { bedtimeMinute, clockText, wakeMinute } from "@/features/mind/insights/advice/figures";
import { sleepClockDifference } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { formatMeasuredMinutes } from "@/features/nights/sleepWording/format";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import type { NightFigure, ToldFigure } from "./learnt/labels";

/** What a figure is called: words that ask for it, too. */
export const FIGURE_NAMES: Readonly<Record<NightFigure, string>> = {
  asleep: "几点睡着",
  woke: "几点醒",
  slept: "睡了多久",
  deep: "深睡",
  light: "浅睡",
  rem: "快速眼动",
  awake: "醒了多久",
  times: "醒了几次",
  latency: "多久睡着",
  score: "评分",
  heart: "心率",
  snore: "打呼",
  pauses: "呼吸暂停",
  oxygen: "血氧",
  breath: "呼吸次数",
  turns: "翻身",
  moments: "中间几点醒",
  other: "这一项",
};

export const isOfPhone = ({ primarySource }: SleepNight): boolean => primarySource === "phone_motion";

/** A phone is laid down before somebody sleeps, and only one that felt him move knows when he did. */
export function asleepMinute(night: SleepNight): number | null {
  const laidDown = bedtimeMinute(night);
  if (laidDown === null || !isOfPhone(night)) return laidDown;
  return night.latencyMinutes === undefined ? null : laidDown + night.latencyMinutes;
}

/** How a figure is told of several nights; "…" stands for its amount. */
interface Measure {
  valueOf: (night: SleepNight) => number | null | undefined;
  tell: (value: number) => string;
  mean: string;
  /** Without one, the mean says more. */
  sum?: string;
  most: string;
  least: string;
  /** What goes up or down, and how it is called then. */
  noun: string;
  up: string;
  down: string;
  /** What he did more or less of than in another night, where there is a verb for it. */
  more?: readonly [more: string, less: string];
}

const times = (value: number) => `${Math.round(value * 10) / 10} 次`;
const points = (value: number) => `${Math.round(value)} 分`;
const rate = (value: number) => `${Math.round(value)} 次`;
const length = { tell: formatMeasuredMinutes, up: "多", down: "少" };
const hour = { tell: clockText, up: "晚", down: "早" };

const TOLD: Readonly<Record<ToldFigure, Measure>> = {
  asleep: {
    ...{ ...hour, valueOf: asleepMinute, noun: "睡着的时间", mean: "平均 … 睡着" },
    ...{ most: "睡得最晚", least: "睡得最早", more: ["晚睡着", "早睡着"] },
  },
  woke: {
    ...{ ...hour, valueOf: wakeMinute, noun: "醒来的时间", mean: "平均 … 醒" },
    ...{ most: "醒得最晚", least: "醒得最早", more: ["晚醒", "早醒"] },
  },
  slept: {
    ...{ valueOf: ({ durationMinutes }) => durationMinutes || null, tell: formatMeasuredMinutes },
    ...{ noun: "睡眠时长", up: "长", down: "短", mean: "平均睡 …", sum: "一共睡了 …" },
    ...{ most: "睡得最久", least: "睡得最少", more: ["多睡", "少睡"] },
  },
  deep: {
    ...{ ...length, valueOf: ({ deepMinutes }) => deepMinutes, noun: "深睡", mean: "平均深睡 …", sum: "一共深睡 …" },
    ...{ most: "深睡最多", least: "深睡最少" },
  },
  light: {
    ...{ ...length, valueOf: ({ lightMinutes }) => lightMinutes, noun: "浅睡", mean: "平均浅睡 …" },
    ...{ sum: "一共浅睡 …", most: "浅睡最多", least: "浅睡最少" },
  },
  rem: {
    ...{ ...length, valueOf: ({ remMinutes }) => remMinutes, noun: "快速眼动", mean: "平均快速眼动 …" },
    ...{ sum: "快速眼动一共 …", most: "快速眼动最多", least: "快速眼动最少" },
  },
  awake: {
    ...{ ...length, valueOf: ({ awakeMinutes }) => awakeMinutes, noun: "夜里醒着的时间", mean: "平均一晚醒着 …" },
    ...{ sum: "夜里一共醒着 …", most: "夜里醒着最久", least: "夜里醒着最短", more: ["多醒着", "少醒着"] },
  },
  times: {
    ...{ ...length, valueOf: ({ awakenings }) => awakenings, tell: times, noun: "夜里醒的次数", mean: "平均一晚醒 …" },
    ...{ sum: "夜里一共醒了 …", most: "夜里醒得最多", least: "夜里醒得最少", more: ["多醒", "少醒"] },
  },
  latency: {
    ...{ valueOf: ({ latencyMinutes }) => latencyMinutes, tell: formatMeasuredMinutes, noun: "入睡用时" },
    ...{
      up: "多",
      down: "少",
      mean: "平均躺下 …后睡着",
      sum: "躺下到睡着一共 …",
      most: "入睡最慢",
      least: "入睡最快",
    },
  },
  score: {
    ...{ valueOf: ({ score }) => score, tell: points, noun: "评分", up: "高", down: "低" },
    ...{ mean: "平均评分 …", most: "评分最高", least: "评分最低" },
  },
  heart: {
    ...{ valueOf: ({ avgHeartRate }) => avgHeartRate || null, tell: rate, noun: "心率", up: "高", down: "低" },
    ...{ mean: "平均心率 …", most: "心率最高", least: "心率最低" },
  },
  snore: {
    ...{ ...length, valueOf: ({ snoreMinutes }) => snoreMinutes, noun: "鼾声", mean: "平均一晚打呼 …" },
    ...{ sum: "一共打呼 …", most: "打呼最久", least: "打呼最少" },
  },
  breath: {
    ...{ ...length, valueOf: ({ avgBreathRate }) => avgBreathRate || null, tell: rate, noun: "每分钟呼吸" },
    ...{ mean: "平均每分钟呼吸 …", most: "呼吸最快", least: "呼吸最慢" },
  },
};

const MEASURES: Readonly<Partial<Record<NightFigure, Measure>>> = TOLD;

const isClock = (figure: NightFigure) => figure === "asleep" || figure === "woke";

/** A figure by which nights can be compared; null where it wasn't measured. */
export const measureOf = (figure: NightFigure, night: SleepNight): number | null =>
  MEASURES[figure]?.valueOf(night) ?? null;

/** "1小时11分钟", "23:47"; a dash where it wasn't measured. */
export const amountText = (figure: NightFigure, value: number | null): string =>
  (value !== null && MEASURES[figure]?.tell(value)) || "—";

/** In the programme the diary counts: lengths are then not compared. */
export const isCompared = (figure: NightFigure): boolean =>
  figure !== "slept" || !planBlocksNow("weeklyDurationNarrative");

/** 23:50 and 00:10 have midnight between them, not noon. */
function meanOf(figure: NightFigure, values: readonly number[]): number {
  const [first = 0] = values;
  return isClock(figure) ? first + mean(values.map((value) => sleepClockDifference(value, first))) : mean(values);
}

const valuesOf = (figure: NightFigure, nights: readonly SleepNight[]): number[] =>
  nights.flatMap((night) => measureOf(figure, night) ?? []);

/** "平均深睡 1小时11分钟", or what all nights make together; undefined where nothing was measured. */
export function tellTogether(figure: NightFigure, nights: readonly SleepNight[], isSum = false): string | undefined {
  const measure = MEASURES[figure];
  const values = valuesOf(figure, nights);
  if (!measure || !values.length) return undefined;
  const amount = isSum && measure.sum ? values.reduce((sum, value) => sum + value, 0) : meanOf(figure, values);
  return `${((isSum && measure.sum) || measure.mean).replace("…", measure.tell(amount))}（${values.length} 晚）`;
}

/** "睡得最久". */
export const furthestName = (figure: NightFigure, isMost: boolean): string =>
  MEASURES[figure]?.[isMost ? "most" : "least"] ?? "";

export const nounOf = (figure: NightFigure): string => MEASURES[figure]?.noun ?? FIGURE_NAMES[figure];

/** "评分一晚比一晚低". */
export const changeName = (figure: NightFigure, isUp: boolean): string =>
  `${nounOf(figure)}一晚比一晚${MEASURES[figure]?.[isUp ? "up" : "down"] ?? ""}`;

/** How much the first side has more than the other, or how much later it is; null where one of them wasn't measured. */
export function differenceOf(figure: NightFigure, sides: readonly (readonly SleepNight[])[]): number | null {
  const [one = [], other = []] = sides.map((nights) => valuesOf(figure, nights));
  if (!one.length || !other.length) return null;
  const [mine, others] = [meanOf(figure, one), meanOf(figure, other)];
  const difference = isClock(figure) ? sleepClockDifference(mine, others) : mine - others;
  // A part of a time awake tells something of a week; of a point or a minute it would be told as none.
  return figure === "times" ? Math.round(difference * 10) / 10 : Math.round(difference);
}

/**
 * How the first side differs from the other: "昨夜比12月23日晚上多睡 54分钟". Without names it goes on from another difference.
 * Undefined where one of them wasn't measured.
 */
export function tellDifference(
  figure: NightFigure,
  sides: readonly (readonly SleepNight[])[],
  names?: readonly string[],
): string | undefined {
  const measure = MEASURES[figure];
  const difference = differenceOf(figure, sides);
  if (!measure || difference === null) return undefined;
  const { noun, up, down, more = [up, down] } = measure;
  const amount = isClock(figure) ? formatMeasuredMinutes(Math.abs(difference)) : measure.tell(Math.abs(difference));
  const mean = measure.more && sides.some(({ length: nights }) => nights > 1) ? "平均" : "";
  const told = `${mean}${more[difference > 0 ? 0 : 1]} ${amount}`;
  if (!names) return difference ? `${measure.more ? "" : noun}${told}` : undefined;
  const [first, second] = names;
  if (!difference) return `${first}和${second}${noun}一样`;
  return `${first}${measure.more ? "" : `的${noun}`}比${second}${told}`;
}
