import { plainText } from "@/core/plainText";
import { localClock } from "@/core/time";
import { timeOf, versionTime } from "./memoryEntry";
import type { MemoryEntry } from "./types";

/** Words that count from the day on which they are said: "tomorrow", "next Wednesday", "on the ninth", "just now". */
const COUNTS_FROM_THEN =
  /[今明昨前后]天|[今明][早晚儿年日]|昨[晚夜儿日]|听日|[上下这本]+个?(?:周|星期|礼拜|月)|(?<!每个?)(?:周|星期|礼拜)[一二三四五六日天末]|(?<![月每\d一二三四五六七八九十])[\d一二三四五六七八九十]{1,3}号|[月年][底末]|(?:天|周|星期|礼拜|小时|月|年)[以之]?后(?![面背脑腰])|过[几两些][天日周]|刚[才刚]?|现在|最近|去年/;
const IS_HABIT = /每|都|一般|平时|从来|总是?/;

function countsFromThen(text: string): boolean {
  const plain = plainText(text);
  return COUNTS_FROM_THEN.test(plain) && !IS_HABIT.test(plain);
}

/** When it was said last. A note is written anew when she wakes and reads it, which says nothing again. */
const saidAt = (memory: MemoryEntry): number =>
  memory.kind === "note" ? timeOf(memory.createdAt) : versionTime(memory);
const dayOf = (memory: MemoryEntry): string => localClock(saidAt(memory)).date;

/** Whether a memory speaks of a day that is counted from another one than today. */
export const isOfAnotherDay = (memory: MemoryEntry): boolean =>
  saidAt(memory) > 0 && dayOf(memory) !== localClock().date && countsFromThen(memory.text);

/** A memory as it is told, to the user as to the AI: an appointment of "next Wednesday" bears the day on which it was made. */
export function tellMemory(memory: MemoryEntry): string {
  if (!isOfAnotherDay(memory)) return memory.text;
  const [year, month, day] = dayOf(memory).split("-").map(Number);
  const isOfThisYear = localClock().date.startsWith(`${year}-`);
  return `${memory.text}（${isOfThisYear ? "" : `${year}年`}${month}月${day}日说的）`;
}
