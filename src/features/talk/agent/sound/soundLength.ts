import { DAY, findLength, findTimes, HALF_DAY, type ToldTime } from "../requests/clockTimes";

/** "Ten minutes, no, twenty": what is said before it doesn't count any more. */
const TAKEN_BACK =
  /^.*(?:不[对够是行]|唔[够啱]|不用|[，,。\s…~]不[，,。\s…]|算了|改|延|换成|还是|太乐观|哎不)(?=.*(?:分|小时|钟|点|刻|十$))/su;
/** People count time in many ways. */
const MEANT: readonly [RegExp, string][] = [
  [/班(?=个(?:小时|钟))|办(?=个(?:小时|钟))/g, "半"],
  [/(?<=[二三四五])时(?=分)/g, "十"],
  [/廿/g, "二十"],
  [/min(?:utes?)?/gi, "分钟"],
  [/(?<=\d)h(?![a-z])/gi, "小时"],
  [/粒钟/g, "个钟"],
  [/半个点(?:儿|钟)?/g, "半小时"],
  // In the north-east an hour is a "点儿": with a "个", or after a number that no clock shows.
  [/([一两俩仨三四五六七八\d])个点儿?(?!\d)/g, "$1小时"],
  [/([俩仨])点儿?/g, "$1小时"],
  [/个?(小时|钟头?)半/g, "个半$1"],
  [/(?<![一二两三四五六七八九十\d放定听来播响唱设])个半(?=钟|小时)/g, "一个半"],
  [/(?<!点)一刻钟?/g, "15分钟"],
  [/(?<!点)三刻钟?/g, "45分钟"],
  [/个把(?=小时|钟)/g, "一个"],
  // "Timer 45".
  [
    /(?<=定时)(\d{2,3}|[一二三四五六七八九]?十[一二三四五六七八九]?)(?![\d一二三四五六七八九十:点分个小时刻])/g,
    "$1分钟",
  ],
  [/(?<=[十\d个])[来多](?=分|个|小时|钟)/g, ""],
];
/** What has played for an hour isn't to play for an hour. */
const PAST = /(?<![别莫])[放听响播哄等睡躺哭闹吵]了[^，。\s]{0,6}(?:分|小时|钟)|(?:分钟?|小时|钟头?)了/;

const IS_NOW = /(?:现在|这会儿?|而家|宜家|刚|已经)[^，,。\s]{0,3}$/;
const ENDS_THEN = /(?:到|至)[^，,。\s]{0,3}$/;
const ENDS_SO = /^[^，,。\s了]{0,6}[停关掐熄收撤歇]/;

const isNow = ({ before, after }: ToldTime): boolean =>
  IS_NOW.test(before) || (/^(?:整|多)?了(?!就|再)/.test(after) && !ENDS_THEN.test(before));

function minutesOf(text: string, now: Date): number {
  const times = findTimes(text);
  // Whoever tells what time it is counts from then.
  const told = times.find(isNow);
  const others = times.filter((time) => time !== told);
  const end =
    others.findLast(({ before }) => ENDS_THEN.test(before)) ??
    others.find(({ after }) => ENDS_SO.test(after)) ??
    (told && others.at(-1));
  if (!end) return 0;
  const from = told?.minutes ?? now.getHours() * 60 + now.getMinutes();
  const round = end.isExact && (told?.isExact ?? true) ? DAY : HALF_DAY;
  return ((((end.minutes - from) % round) + round - 1) % round) + 1;
}

/** "Not for an hour": the length that isn't wanted any more. */
const NOT_SO_LONG =
  /(?:不用|不要|不是|别)(?:放|要)?[\d一二两三四五六七八九十半个][^，。\s了]{0,5}(?:分钟?|小时|钟头?)/g;

/** "Half an hour", or "until twelve": how long from now, in minutes; 0 when a text tells no such thing. */
export function readSoundLength(said: string, now = new Date()): number {
  const text = MEANT.reduce((rest, [told, meant]) => rest.replace(told, meant), said);
  const rest = text.replace(NOT_SO_LONG, "").replace(TAKEN_BACK, "");
  const length = PAST.test(rest) ? 0 : findLength(rest) || findLength(text);
  return length ? Math.min(HALF_DAY, Math.round(length)) : minutesOf(rest, now) || minutesOf(text, now);
}

/** "Ten minutes more". */
const MORE = /(?:再?加|延长|再?多[放听])个?[\d一二两三四五六七八九十半][^，。\s了]{0,5}(?:分钟?|小时|钟头?|刻)/;
export const isForLonger = (text: string): boolean => MORE.test(text);
