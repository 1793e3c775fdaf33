import { asWritten, toSimplified } from "@/core/simplified";
import { findMemoriesToForget } from "./memoryOperations";
import type { MemoryEntry } from "./types";

export interface Rewording {
  /** All that the words fit, at least one. Only a single one may be changed without a question. */
  memories: readonly MemoryEntry[];
  change: string;
}

/** "Make the one about the pills half past eight". */
const REWORD = /^把(?:「([\s\S]+)」|([^「」]{1,12}?)[这那]条)改[成为到][：:\s]*(\S[\s\S]*?)[。！!\s]*$/;
/** How a change begins that is told in a sentence of its own: "she has a new number, it's …". */
export const TOLD_LATER = "后来说：";
const CHANGED = "，改成";

const NUMBER = "(?:\\d[\\d.]*|[一二两三四五六七八九十百千万半]+)";
const HOUR = "(?<![周期拜])(?:\\d{1,2}|[一二两三四五六七八九十]{1,3})";
const WEEKDAY = "(?:周|星期|礼拜)[一二三四五六日天末]";
/** What can take the place of its like, as it stands in the change and in the memory: times, days, numbers of one thing, and figures. */
const PLACES = [
  [`${HOUR}(?:[:：]\\d\\d|点(?:半|[一三]刻|[一二三四五六七八九十\\d]{1,3}分?)?)`],
  [`下+个?${WEEKDAY}`, `(?:下+个?)?${WEEKDAY}`],
  [WEEKDAY],
  [`(?:正|腊|${NUMBER})月(?:初|廿)?${NUMBER}[号日]?`],
  ["大?[今明后]天"],
  ["[姓叫](?![我你他她])[^\\s，,。的了]{1,4}(?=了?(?:[\\s，,。]|$))"],
  ..."月号楼层岁片粒颗次块元斤级栋".split("").map((unit) => [NUMBER + unit]),
  ["\\d(?:[\\d\\s./-]*\\d)?"],
].map(([said = "", kept = said]) => ({ said, kept }));

const only = (text: string, pattern: string): string | null => {
  const [found, ...others] = text.match(new RegExp(pattern, "g")) ?? [];
  return found && !others.length ? found : null;
};

const IS_NOT = "(?:不是|不叫|不在|唔系|唔叫|勿是|哪是|哪里是)";
const IS = "(?:其实|应该)*(?:是|叫|在|系)";
/** "It isn't me, it's my mother" puts no word in another's place. */
const OLD = "(?![我你他她它](?:[\\s，,]|$))([^\\s，,。]{1,10}?)";
const NEW = "([^\\s，,。！!]{1,12}?)[的了啦呀啊]?";
const PAUSE = "[\\s，,。！!]";
const NOT_THAT = new RegExp(`${IS_NOT}[^\\s，,。]+`, "g");
/** "Not nuts, shrimps", "shrimps, not nuts", "the nuts were wrong, it's shrimps": what stood there, and what is to. */
const INSTEAD: [RegExp, old: number, now: number][] = [
  [new RegExp(`${IS_NOT}${OLD}${PAUSE}*${IS}${NEW}(?:${PAUSE}|$)`), 1, 2],
  [new RegExp(`(?<!不)${IS}${NEW}${PAUSE}+${IS_NOT}${OLD}(?:${PAUSE}|$)`), 2, 1],
  [new RegExp(`^(?=.{2})${OLD}(?:[这那][条个])?[说记写打]?错了?${PAUSE}*${IS}${NEW}(?:${PAUSE}|$)`), 1, 2],
];

/** Which words of a text somebody calls wrong, with what they should be; null where these don't stand there, or twice. */
export function readInstead(text: string, message: string): { from: string; to: string } | null {
  const [plain, said] = [toSimplified(text), toSimplified(message)];
  for (const [pattern, old, now] of INSTEAD) {
    const found = pattern.exec(said);
    const [from = "", to = ""] = [found?.[old], found?.[now]];
    if (from && to && plain.includes(from) && plain.indexOf(from) === plain.lastIndexOf(from))
      return { from, to: asWritten(message, to) };
  }
  return null;
}

/** What says only that something has changed. */
const ONLY_CHANGED =
  /[\s\p{P}我你他她它俺咱现在已经应该其实是就才又另新改换成到为了的吧啊呀哦哎呢啦喇咗涨降升提前推迟延后期调挪移搬记说讲写打听看算数弄搞错反不对正系而家号码]+/u;

/** The memory with a change in its place; null where it isn't plain which that is, or where the change says more than fits there. */
function putInPlace(text: string, change: string): string | null {
  const instead = readInstead(text, change);
  let changed = text;
  let isPlaced = false;
  const put = (old: string, next: string) => {
    const at = toSimplified(changed).indexOf(old);
    changed = changed.slice(0, at) + next + changed.slice(at + old.length);
  };
  if (instead) {
    put(instead.from, instead.to);
    return changed;
  }
  // "Not July, August".
  let rest = toSimplified(change).replace(NOT_THAT, "");
  for (const place of PLACES) {
    const next = only(rest, place.said);
    const old = next && only(toSimplified(changed), place.kept);
    if (!next || !old) continue;
    put(old, asWritten(change, next));
    isPlaced = true;
    rest = rest.replace(next, "，");
  }
  const isAll = rest.split(ONLY_CHANGED).every((words) => toSimplified(text).includes(words));
  return isAll && isPlaced ? changed : null;
}

/** Figures change places where it is plain which; all else is added, in the user's own words, and nothing gets lost. */
export function reword(text: string, change: string): string {
  const isSentence = change.startsWith(TOLD_LATER);
  const changed = putInPlace(text, isSentence ? change.slice(TOLD_LATER.length) : change);
  if (changed) return changed;
  if (isSentence) return `${text}，${change}`;
  // A figure that was itself added takes the next one.
  const place = PLACES.find(({ said }) => new RegExp(`^${said}$`).test(change));
  const before = place ? text.replace(new RegExp(`${CHANGED}${place.said}$`), "") : text;
  return `${before}${CHANGED}${change}`;
}

/** Whether a change takes the place of something that the memory says. */
export const hasPlaceFor = (text: string, change: string): boolean => !reword(text, change).startsWith(text);

/** "The one about when I take my pills". */
const AROUND_MATTER = /^(?:关于|我的?)+|(?:的?(?:时间|事儿?|事情))?的?$/g;

/** A message that changes what Velmo keeps; null when it names nothing that she does. */
export function parseRewording(message: string): Rewording | null {
  const [, quoted, matter = "", change] = REWORD.exec(toSimplified(message.trim())) ?? [];
  if (!change) return null;
  const memories = quoted
    ? findMemoriesToForget(quoted)
    : findMemoriesToForget(matter.replace(AROUND_MATTER, "")).filter(({ source }) => source === "user");
  return memories.length ? { memories, change: asWritten(message, change) } : null;
}
