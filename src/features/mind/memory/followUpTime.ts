import { rollCivilDays } from "@/core/time";
import { shanghaiToday } from "@/features/nights/sleep/nightDate";

const WEEKDAYS = "一二三四五六日";
const NEXT_WEEK = /下(?:周|星期)([一二三四五六日天])?/;
/** Words for what one has to get through: worth asking after on the next day. */
const SOON = /答辩|面试|考试|担心|紧张|重要|明天/;

/** Eight in the morning of a date, as clocks in China show it. */
export const morningOf = (date: string): string => `${date}T00:00:00.000Z`;

/** The Monday of this week. */
export function weekKey(): string {
  const today = shanghaiToday();
  const weekday = new Date(`${today}T00:00:00Z`).getUTCDay();
  return rollCivilDays(today, -((weekday + 6) % 7));
}

/** When to ask after what the user speaks of; null when it names nothing to come. */
export function scheduleEpisodeFollowUp(text: string): string | null {
  const nextWeek = NEXT_WEEK.exec(text);
  if (nextWeek) {
    const weekday = WEEKDAYS.indexOf((nextWeek[1] ?? "一").replace("天", "日"));
    return morningOf(rollCivilDays(weekKey(), 7 + weekday));
  }
  if (text.includes("后天")) return morningOf(rollCivilDays(shanghaiToday(), 2));
  return SOON.test(text) ? morningOf(rollCivilDays(shanghaiToday(), 1)) : null;
}
