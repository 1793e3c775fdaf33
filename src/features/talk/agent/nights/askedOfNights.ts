import { nightDateToLegacyDate } from "@/features/nights/sleep/nightDate";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { SleepNight, SleepRecord } from "@/features/nights/sleep/types";
import { ENOUGH_MINUTES } from "@/features/nights/sleepSafety/sleepSafety";
import { comparableOf } from "@/features/nights/sleepWording/comparable";
import { findLength, findTimes, HALF_DAY } from "../requests/clockTimes";
import { NUMBER, readNumber } from "../requests/numbers";
import { tellAskedFigures, tellFigure, tellNoExtreme } from "./askedFigures";
import { nightOf } from "./askedNights";
import { NO_CAUSE, NORMS, tellWhy } from "./besideUsual";
import type { NightFigure } from "./learnt/labels";
import {
  amountText,
  changeName,
  FIGURE_NAMES,
  furthestName,
  isCompared,
  measureOf,
  nounOf,
  tellDifference,
  tellTogether,
} from "./nightFigures";
import type { NightQuestion } from "./nightQuestion";

const MOST_NAMED = 3;

/** An evening begins at noon: one in the morning is later than eleven at night. */
const inNight = (figure: NightFigure, value: number): number =>
  figure === "asleep" ? (value + HALF_DAY) % (2 * HALF_DAY) : value;

interface Known {
  night: SleepNight;
  value: number;
  comparisonSource: string | null;
}

/** The nights of which a figure was measured. */
const knownOf = (figure: NightFigure, nights: readonly SleepNight[]): Known[] =>
  nights.flatMap((night) => {
    const value = measureOf(figure, night);
    const { comparisonSource } = sleepNightToRecord(night);
    return value === null ? [] : [{ night, value: inNight(figure, value), comparisonSource }];
  });

const nameAll = (known: readonly Known[]) =>
  known
    .map(({ night }) => nightOf(night.nightDate))
    .join("、")
    .replace(/、([^、]*)$/, "和$1");

/** The nights with the highest or the lowest figure, among those that can stand beside each other. */
function findFurthest(known: readonly Known[], isMost: boolean): Known[] {
  const values = known.map(({ value }) => value);
  const furthest = isMost ? Math.max(...values) : Math.min(...values);
  return known.filter(({ value }) => value === furthest);
}

/** "On which night did I sleep least?" */
function tellFurthest(figure: NightFigure, isMost: boolean, nights: readonly SleepNight[]): string {
  if (!isCompared(figure)) return "";
  const measured = knownOf(figure, nights);
  const known = comparableOf(measured);
  const found = findFurthest(known, isMost);
  const [first] = found;
  if (!first) return `${FIGURE_NAMES[figure]}没有测到。`;
  const told = tellFigure(figure, first.night);
  if (found.length > 1 && found.length === known.length) return `这 ${known.length} 晚都一样，${told}。`;
  const isPart = known.length < measured.length;
  // "深睡最多的是昨夜，2小时": its name was said.
  const amount = told?.replace(FIGURE_NAMES[figure], "").trim();
  return `${furthestName(figure, isMost)}的是${nameAll(found.slice(0, MOST_NAMED))}，${amount}${isPart ? `（只比了同一个设备记的 ${known.length} 晚）` : ""}。`;
}

/** "Before twelve", "below 70", "not up to six hours". */
const BELOW = /低于|[少小]于|不[到足够满]|没有?睡?[到够满上]|以下/;
const ABOVE = /超过|[多高大]于/;
const LATER = /[以之]?后|过|才/;
const POINTS = /(\d{2,3}|[一二三四五六七八九]?十[一二三四五六七八九]?)分?/;
const TIMES = new RegExp(`(${NUMBER})[次回趟]`);

const isHour = (figure: NightFigure) => figure === "asleep" || figure === "woke";

/** From what on a night counts; seven hours where somebody only asks whether he slept enough. */
function readLimit(figure: NightFigure, question: string): number | undefined {
  if (isHour(figure)) {
    const [time] = findTimes(question);
    if (!time) return undefined;
    // "Twelve" is midnight to who sleeps, and "seven" the morning to who wakes.
    const isLate = figure === "asleep" && !time.isExact && time.minutes % HALF_DAY >= HALF_DAY / 2;
    return inNight(figure, time.isExact ? time.minutes : (time.minutes % HALF_DAY) + (isLate ? HALF_DAY : 0));
  }
  if (figure === "score" || figure === "heart" || figure === "times") {
    const [, amount] = (figure === "times" ? TIMES : POINTS).exec(question) ?? [];
    return amount ? readNumber(amount) : undefined;
  }
  return findLength(question) || (figure === "slept" ? ENOUGH_MINUTES : undefined);
}

/** "Did I sleep seven hours on any night?", "any below 70?": how many, and which. */
function tellCount(figure: NightFigure, question: string, nights: readonly SleepNight[]): string {
  const limit = readLimit(figure, question);
  if (limit === undefined || !isCompared(figure)) return "";
  const isAbove = (isHour(figure) ? LATER : ABOVE).test(question);
  const isBelow = isHour(figure) ? !isAbove : BELOW.test(question);
  const found = knownOf(figure, nights).filter(({ value }) =>
    isBelow ? value < limit : isAbove ? value > limit : value >= limit,
  );
  const told = amountText(figure, inNight(figure, limit));
  const which = isHour(figure)
    ? `${told} ${isBelow ? "前" : "后"}${figure === "asleep" ? "睡着" : "醒"}的`
    : `${figure === "slept" ? "睡眠" : nounOf(figure)}${isBelow ? "不到" : isAbove ? "超过" : "够"} ${told}的`;
  const dates = found.map(({ night }) => nightDateToLegacyDate(night.nightDate)).join("、");
  return found.length ? `${which}有 ${found.length} 晚：${dates}。` : `${which}一晚也没有。`;
}

const LEAST_IN_LINE = 3;

/** "Why do I sleep less each day?", "since when does it fall?": not only within what is shown. */
function tellChange(figure: NightFigure, shown: readonly SleepNight[], all: readonly SleepNight[]): string {
  const known = comparableOf(knownOf(figure, all));
  const value = (index: number) => known[index]?.value ?? Number.NaN;
  const last = known.length - 1;
  if (last < 1 || !isCompared(figure)) return "";
  const isUp = value(last) > value(last - 1);
  let start = last;
  while (isUp ? value(start - 1) < value(start) : value(start - 1) > value(start)) start -= 1;
  const count = last - start + 1;
  const [first, newest] = [known[start], known[last]];
  // Three nights in a line say nothing of two weeks.
  if (first && newest && count >= LEAST_IN_LINE && 2 * count > shown.length) {
    const [from, to] = [first, newest].map(({ night }) => `${nightOf(night.nightDate)}${tellFigure(figure, night)}`);
    return `最近有记录的 ${count} 晚里，${changeName(figure, isUp)}：${from}，${to}。`;
  }
  const half = Math.min(shown.length, Math.floor(known.length / 2));
  if (half < LEAST_IN_LINE) return "记录还不够多，看不出变化。";
  const nights = known.map(({ night }) => night);
  const sides = [nights.slice(-half), nights.slice(-2 * half, -half)];
  return `${tellDifference(figure, sides, [`最近 ${half} 晚`, `再往前 ${half} 晚`])}。`;
}

/** "Why was the worst night so bad?"; undefined where no night among them is meant. */
function tellWhyOfSeveral(figure: NightFigure, question: string, nights: readonly SleepNight[]): string | undefined {
  if (!FURTHEST.test(question)) return undefined;
  const isMost = /最[好多高长久]/.test(question);
  const [found] = findFurthest(comparableOf(knownOf(figure, nights)), isMost);
  return found && tellFurthest(figure, isMost, nights) + tellWhy(found.night);
}

interface Asked {
  nights: readonly SleepNight[];
  /** All nights that are known until then. */
  known: () => readonly SleepNight[];
  name: string;
}

/** "How long did I sleep altogether?", of one night its length, of several their sum. */
export const TOGETHER = /一共|[总拢]共|加起来|加一起|合计/;
/** "The worst one"; not "of late". */
export const FURTHEST = /最(?!近)./;
/** "Best and worst": two are looked for. */
const BOTH_ENDS = /最[好多高长久].*最[差少低短糟烂]|最[差少低短糟烂].*最[好多高长久]/;

/** "On the worst night", "on that with the best score". */
const ON_FURTHEST = /(?:^|[天晚周月里，,]|评分|分数?|睡得)最(?:(好|高|棒|香)|差|低|糟|烂|惨)的?那一?[天晚夜]/;

/** "When did I fall asleep on the worst night?" asks for that night's hour, and not for the earliest. */
function tellOnFurthest(
  figures: readonly NightFigure[],
  question: string,
  nights: readonly SleepNight[],
): string | undefined {
  const named = ON_FURTHEST.exec(question);
  const others = figures.filter((figure) => figure !== "score");
  if (!named || !others.length) return undefined;
  const isBest = named[1] !== undefined;
  const found = findFurthest(comparableOf(knownOf("score", nights)), isBest);
  const night = found.at(-1)?.night;
  const name = night && found.length > 1 ? nightOf(night.nightDate) : "那晚";
  return (
    night &&
    tellFurthest("score", isBest, nights) + tellAskedFigures(others, question.replace(named[0], ""), night, name)
  );
}

/** The answer to what is asked of several nights at once; empty where somebody asks how they were. */
export function tellAskedOfNights(
  { figures, kind }: NightQuestion,
  question: string,
  { nights, known, name }: Asked,
): string {
  // Who asks for the best night asks for the score.
  const [first = "score"] = figures;
  const onFurthest = kind === "why" ? undefined : tellOnFurthest(figures, question, nights);
  if (onFurthest) return name + onFurthest;
  if (kind === "most" || kind === "least") {
    const ends = BOTH_ENDS.test(question) ? [true, false] : [kind === "most"];
    const told = ends.map((isMost) => tellFurthest(first, isMost, nights)).join("");
    return told && name + told;
  }
  if (kind === "count") {
    const told = tellCount(first, question, nights);
    return told && `${name}${/^\d/.test(told) ? " " : ""}${told}`;
  }
  if (kind === "change") return tellChange(first, nights, known());
  if (kind === "why") return tellWhyOfSeveral(first, question, nights) ?? tellChange(first, nights, known()) + NO_CAUSE;
  const asked = kind === "norm" && !figures.length ? [first] : figures;
  const told = asked.map((figure) => {
    const isSum = kind === "sum" || TOGETHER.test(question);
    if (isSum && !isCompared(figure)) return "";
    const together = tellTogether(figure, nights, isSum);
    return together ? `${name}${together}。` : `${name}${FIGURE_NAMES[figure]}没有测到。`;
  });
  return told.join("") + (kind === "norm" ? NORMS[first] : tellNoExtreme(figures, question));
}

export const SORTS = /从[高多长好]到[低少短差]|从[低少短差]到[高多长好]|排[一个]*[下序队名]/;

/** "From the best to the worst, please." */
export function sortNights(question: string, records: readonly SleepRecord[]): readonly SleepRecord[] {
  if (!SORTS.test(question)) return records;
  const isRising = /从[低少短差]/.test(question);
  const metric = question.includes("深睡")
    ? "deepRatio"
    : /[多长]到|[少短]到|时长/.test(question)
      ? "duration"
      : "score";
  if (metric === "duration" && !isCompared("slept")) return records;
  return records.toSorted((one, other) => (isRising ? one[metric] - other[metric] : other[metric] - one[metric]));
}
