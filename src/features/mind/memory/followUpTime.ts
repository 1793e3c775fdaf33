import { plainText } from "@/core/plainText";
import { rollCivilDays } from "@/core/time";
import { shanghaiToday } from "@/features/nights/sleep/nightDate";

const WEEKDAYS = "一二三四五六日";
/** "The Monday after next" has two 下. */
const LATER_WEEK = /(下+)个?(?:周|星期|礼拜)([一二三四五六日天末])?/;
const AFTER_TOMORROW = /(大*)后天/;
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
  const plain = plainText(text);
  const [week, weeks = "", weekday = "一"] = LATER_WEEK.exec(plain) ?? [];
  if (week) {
    const day = WEEKDAYS.indexOf(weekday.replace("天", "日").replace("末", "六"));
    return morningOf(rollCivilDays(weekKey(), 7 * weeks.length + day));
  }
  const [later, more = ""] = AFTER_TOMORROW.exec(plain) ?? [];
  if (later) return morningOf(rollCivilDays(shanghaiToday(), 2 + more.length));
  return SOON.test(plain) ? morningOf(rollCivilDays(shanghaiToday(), 1)) : null;
}
