import { nightDateToLegacyDate } from "@/features/nights/sleep/nightDate";
import type { SleepNight, SleepRecord } from "@/features/nights/sleep/types";
import { formatMeasuredMinutes } from "@/features/nights/sleepWording/format";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { NUMBER, readNumber } from "../requests/numbers";
import { measureOf, tellFigure } from "./askedFigures";
import { ASKS_WHICH, nightOf } from "./askedNights";
import { FIGURE_NAMES, type NightFigure, readNightFigures } from "./nightFigures";

/** In the programme the diary counts: lengths are then not compared. */
const isCompared = (figure: NightFigure) => figure !== "duration" || !planBlocksNow("weeklyDurationNarrative");

/** "On which night did I sleep least?" */
const FURTHEST: readonly [NightFigure, asks: RegExp, isMost: boolean, name: string][] = [
  ["deep", /深睡\S*[多长久高]/, true, "深睡最多"],
  ["deep", /深睡\S*[少短低]/, false, "深睡最少"],
  ["heartRate", /心[率跳]\S*[高快]/, true, "心率最高"],
  ["heartRate", /心[率跳]\S*[低慢]/, false, "心率最低"],
  ["awakenings", /醒\S*[多勤]/, true, "夜里醒得最多"],
  ["awakenings", /醒\S*少/, false, "夜里醒得最少"],
  ["asleep", /[睡困]\S{0,3}晚(?!上)/, true, "睡得最晚"],
  ["asleep", /[睡困]\S{0,3}早(?!上)/, false, "睡得最早"],
  ["duration", /[睡困]\S{0,3}[多长久]/, true, "睡得最久"],
  ["duration", /[睡困]\S{0,3}[少短]/, false, "睡得最少"],
];

const NOON = 12 * 60;

/** Names the night that somebody looks for by one of its figures. */
function tellFurthest(message: string, nights: readonly SleepNight[]): string {
  // "The night on which I slept least, how long was that?"
  const question = message.replace(/多[久长少]/g, "");
  const [figure, , isMost, name] =
    (ASKS_WHICH.test(question) && FURTHEST.find(([, asks]) => asks.test(question))) || [];
  if (!figure || !isCompared(figure)) return "";
  const rank = (value: number) => {
    // An evening begins at noon: one in the morning is later than eleven at night.
    const amount = figure === "asleep" ? (value + NOON) % (2 * NOON) : value;
    return isMost ? -amount : amount;
  };
  const ranked = nights
    .flatMap((night) => {
      const value = measureOf(figure, night);
      return value === null ? [] : [{ night, rank: rank(value) }];
    })
    .toSorted((one, other) => one.rank - other.rank);
  const [first, next] = ranked;
  if (!first) return `${FIGURE_NAMES[figure]}没有测到。`;
  const told = tellFigure(figure, first.night);
  if (next && first.rank === ranked.at(-1)?.rank) return `这 ${ranked.length} 晚都一样，${told}。`;
  return `${name}的是${nightOf(first.night.nightDate)}，${told}。`;
}

const AMOUNT = new RegExp(`(${NUMBER})(个半|个)?(小时|钟头?|分(?!钟))(半|以[上下])?`);
const BELOW = /低于|[少小]于|不[到足够满]|没有?睡?[到够满]|以下/;
const ABOVE = /超过|[多高大]于/;

/** "Did I sleep seven hours on any night?", "any below 70?": how many, and which. */
function tellBeyond(question: string, nights: readonly SleepNight[]): string {
  const [, amount = "", half, unit, more] = AMOUNT.exec(question) ?? [];
  if (!unit || !/哪[一几]?[天晚夜]|[几多][少]?[天晚夜]|有没有/.test(question)) return "";
  const figure = unit === "分" ? "score" : question.includes("深睡") ? "deep" : "duration";
  if (!isCompared(figure)) return "";
  const hours = readNumber(amount) + (half === "个半" || more === "半" ? 0.5 : 0);
  const limit = figure === "score" ? readNumber(amount) : hours * 60;
  const isBelow = BELOW.test(question);
  const isAbove = ABOVE.test(question);
  const found = nights.filter((night) => {
    const value = measureOf(figure, night);
    return value !== null && (isBelow ? value < limit : isAbove ? value > limit : value >= limit);
  });
  const name = { score: "评分", deep: "深睡", duration: "睡眠" }[figure];
  const told = figure === "score" ? ` ${limit} 分` : ` ${formatMeasuredMinutes(limit)}`;
  const which = `${name}${isBelow ? "不到" : isAbove ? "超过" : "够"}${told}的`;
  const dates = found.map(({ nightDate }) => nightDateToLegacyDate(nightDate)).join("、");
  return found.length ? `${which}有 ${found.length} 晚：${dates}。` : `${which}一晚也没有。`;
}

const CHANGES =
  /越来越|一[天晚日夜]比一[天晚日夜]|[在往]下?[掉降涨升]|开始[掉降涨变]|下[降滑跌]|走[低高]|变[多少好差长短]/;
const DOWNWARD = /(?<!多)[少短差低掉降滑跌]/;
const SCALES = {
  score: ["评分", "低", "高"],
  deep: ["深睡", "少", "多"],
  duration: ["睡眠时长", "短", "长"],
} as const;

/** "Why do I sleep less each day?", "since when does it fall?": not only within what is shown. */
function tellChange(question: string, findNights: () => readonly SleepNight[]): string {
  // Of hours and awakenings no such line is told.
  if (!CHANGES.test(question) || /越来越[早晚]|[早晚]了|醒/.test(question)) return "";
  const isOfLength = /[睡困]\S{0,4}[少短多长]/.test(question) || readNightFigures(question).includes("duration");
  const figure = question.includes("深睡") ? "deep" : isOfLength ? "duration" : "score";
  const known = findNights().filter((night) => measureOf(figure, night) !== null);
  const last = known.at(-1);
  if (!last || known.length < 2 || !isCompared(figure)) return "";
  const isUp = !DOWNWARD.test(question);
  const [name, less, more] = SCALES[figure];
  const value = (index: number) => measureOf(figure, known[index] as SleepNight) ?? 0;
  let start = known.length - 1;
  while (start > 0 && (isUp ? value(start - 1) < value(start) : value(start - 1) > value(start))) start--;
  const first = known[start] as SleepNight;
  const count = known.length - start;
  const way = `一晚比一晚${isUp ? more : less}`;
  const told = (night: SleepNight) => `${nightOf(night.nightDate)}${tellFigure(figure, night)}`;
  if (count < 3) return `${name}没有${way}：${told(known.at(-2) as SleepNight)}，${told(last)}。`;
  return `有记录的 ${count} 晚里，${name}${way}：${told(first)}，${told(last)}。`;
}

/** "How many hours is that together?" */
function tellSum(question: string, nights: readonly SleepNight[], name: string): string {
  if (!/加起来|加一起|[一总拢]共|合计/.test(question) || !/小时|钟头?|多久|多长|时[间长]|睡了?多少/.test(question))
    return "";
  const minutes = nights.flatMap((night) => measureOf("duration", night) ?? []);
  const sum = minutes.reduce((total, length) => total + length, 0);
  return sum && isCompared("duration") ? `${name}一共睡了 ${formatMeasuredMinutes(sum)}（${minutes.length} 晚）。` : "";
}

/** The answer to what is asked of several nights at once; empty where their table says it all. */
export const tellAskedOfNights = (
  question: string,
  { nights, known, name }: { nights: readonly SleepNight[]; known: () => readonly SleepNight[]; name: string },
): string =>
  tellBeyond(question, nights) ||
  tellChange(question, known) ||
  tellSum(question, nights, name) ||
  tellFurthest(question, nights);

const SORTS = /从[高多长好]到[低少短差]|从[低少短差]到[高多长好]|排[一个]*[下序队名]/;

/** "From the best to the worst, please." */
export function sortNights(question: string, records: readonly SleepRecord[]): readonly SleepRecord[] {
  if (!SORTS.test(question)) return records;
  const isRising = /从[低少短差]/.test(question);
  const metric = question.includes("深睡")
    ? "deepRatio"
    : /[多长]到|[少短]到|时长/.test(question)
      ? "duration"
      : "score";
  if (metric === "duration" && !isCompared(metric)) return records;
  return records.toSorted((one, other) => (isRising ? one[metric] - other[metric] : other[metric] - one[metric]));
}
