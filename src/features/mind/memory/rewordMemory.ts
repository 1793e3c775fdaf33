import { asWritten, toSimplified } from "@/core/simplified";
import { findMemoriesToForget } from "./memoryOperations";
import { getMemoriesSync } from "./memoryState";
import { aboutTheSame } from "./sameMatter";
import type { MemoryEntry } from "./types";

export interface Rewording {
  memory: MemoryEntry;
  text: string;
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

/** Figures change places where it is plain which; all else is added, in the user's own words. */
export function reword(text: string, change: string): string {
  const [before = text] = text.split(CHANGED);
  for (const place of PLACES) {
    const [old, ...others] = before.match(new RegExp(place, "g")) ?? [];
    if (old && !others.length && new RegExp(`^${place}$`).test(change)) return before.replace(old, () => change);
  }
  return `${before}${CHANGED}${change}`;
}

/** A message that changes what Velmo keeps; null when it names nothing that she does. */
export function parseRewording(message: string): Rewording | null {
  const [, quoted, matter = "", change] = REWORD.exec(toSimplified(message.trim())) ?? [];
  if (!change) return null;
  const told = getMemoriesSync().filter(({ pending, source }) => !pending && source === "user");
  const [memory] = quoted ? findMemoriesToForget(quoted) : aboutTheSame(matter, told);
  return memory ? { memory, text: reword(memory.text, asWritten(message, change)) } : null;
}
