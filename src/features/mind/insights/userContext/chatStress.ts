import { activityWindowForAnalysisNight, SLEEP_BUSINESS_ZONE } from "@/features/nights/sleep/nightAnalysis";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { pickNightsWindow } from "./contextNights";

/** Something that the user said to Velmo. */
export interface SaidText {
  at: number;
  text: string;
}

const STRESS_WORDS = [
  ...["压力", "焦虑", "加班", "睡不着", "失眠", "烦", "崩溃", "紧绷", "心事", "难受", "累坏"],
] as const;
const QUOTED = /「[^」]*」|“[^”]*”|『[^』]*』/g;
const CLAUSE_END = /[，。；！？、]/;
/** Words before what others say, and before what only might be. */
const NOT_ONES_OWN = ["他说", "她说", "朋友", "同事", "别人", "假如", "如果"];
const DENIED = /不|没|并非|无/;
const REACH = 5;
const NIGHTS = 7;
const MOST_HINTS = 3;

/** The words of stress that the text says of its writer himself. */
export function extractStressFromText(text: string): string[] {
  if (/[？?]/.test(text)) return [];
  const clauses = text
    .replace(QUOTED, "")
    .split(CLAUSE_END)
    .filter((clause) => !NOT_ONES_OWN.some((words) => clause.includes(words)));
  return STRESS_WORDS.filter((word) =>
    clauses.some((clause) => {
      const index = clause.indexOf(word);
      return index >= 0 && !DENIED.test(clause.slice(Math.max(0, index - REACH), index));
    }),
  );
}

/** The time around a night from the evening before to noon, whatever is known of the sleep between them. */
export const getActivityWindowForNightDate = (nightDate: NightDate) =>
  activityWindowForAnalysisNight({ nightDate, timezone: SLEEP_BUSINESS_ZONE } as SleepNight);

const stressOfNight = ({ nightDate }: SleepNight, said: readonly SaidText[]): string[] => {
  const { startMs, endMs } = getActivityWindowForNightDate(nightDate);
  return said.filter(({ at }) => at >= startMs && at <= endMs).flatMap(({ text }) => extractStressFromText(text));
};

export function buildChatStressHints(nights: readonly SleepNight[], said: readonly SaidText[]): string[] {
  const words = pickNightsWindow(nights, NIGHTS).flatMap((night) => stressOfNight(night, said));
  return [...new Set(words)].slice(0, MOST_HINTS).map((word) => `睡前对话提到「${word}」`);
}

/** How many of the newest nights in a row were stressful. */
export function countChatStressNights(nights: readonly SleepNight[], said: readonly SaidText[]): number {
  const considered = pickNightsWindow(nights, NIGHTS);
  const lastCalm = considered.findLastIndex((night) => !stressOfNight(night, said).length);
  return considered.length - 1 - lastCalm;
}
