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
const HOUR = "(?:\\d{1,2}|[一二两三四五六七八九十]{1,3})";
/** What can take the place of its like: times of day, and figures. */
const PLACES = [
  `${HOUR}(?:[:：]\\d\\d|点(?:半|[一三]刻|[一二三四五六七八九十\\d]{1,3}分?)?)`,
  "\\d(?:[\\d\\s./-]*\\d)?",
];
const CHANGED = "，改成";

/** Figures change places where it is plain which; all else is added, in the user's own words, and nothing gets lost. */
export function reword(text: string, change: string): string {
  const place = PLACES.find((one) => new RegExp(`^${one}$`).test(change));
  const [old, ...others] = (place && text.match(new RegExp(place, "g"))) || [];
  if (old && !others.length) return text.replace(old, () => change);
  // A figure that was itself added takes the next one.
  const before = place ? text.replace(new RegExp(`${CHANGED}${place}$`), "") : text;
  return `${before}${CHANGED}${change}`;
}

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
