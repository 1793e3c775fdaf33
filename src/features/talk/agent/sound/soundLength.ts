import { clausesOf } from "@/core/plainText";
import { DAY, findLength, findTimes, HALF_DAY } from "../requests/clockTimes";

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

/** How long it is until the clock shows what a text tells; 0 when it tells no time. */
function minutesUntil(text: string, now: Date): number {
  const end = findTimes(text).at(-1);
  if (!end) return 0;
  const round = end.isExact ? DAY : HALF_DAY;
  const from = now.getHours() * 60 + now.getMinutes();
  return ((((end.minutes - from) % round) + round - 1) % round) + 1;
}

/** "Half an hour", or "until twelve": how long from now, in minutes; 0 when a text tells no such thing. What is told last counts. */
export function readSoundLength(said: string, now = new Date()): number {
  const text = MEANT.reduce((rest, [told, meant]) => rest.replace(told, meant), said);
  const length = clausesOf(text).map(findLength).findLast(Boolean);
  return length ? Math.min(HALF_DAY, Math.round(length)) : minutesUntil(text, now);
}

/** "Ten minutes more". */
const MORE = /(?:再?加|延长|再?多[放听])个?[\d一二两三四五六七八九十半][^，。\s了]{0,5}(?:分钟?|小时|钟头?|刻)/;
export const isForLonger = (text: string): boolean => MORE.test(text);
