import { plainText } from "@/core/plainText";
import { rollCivilDays } from "@/core/time";
import { shanghaiToday } from "@/features/nights/sleep/nightDate";

const WEEKDAYS = "一二三四五六日";
/** "The Monday after next" has two 下. */
const LATER_WEEK = /(下+)个?(?:周|星期|礼拜)([一二三四五六日天末])?/;
const AFTER_TOMORROW = /(大*)后天/;
/** "On Friday" is the coming one. */
const THIS_WEEK = /(?<![上每]个?)(?:周|星期|礼拜)([一二三四五六日天末])/;
/** Not in the next days, and not on a day that these words name by themselves: asked after now, it would still lie ahead. */
const FAR =
  /[下明后]个?[月年]|[月年][底末]|(?:天|周|星期|礼拜|月|年)[以之]?后|过[几两些][天日周]|[月\d一二三四五六七八九十][号日]/;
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

const dayOfWeek = (weekday: string): number => WEEKDAYS.indexOf(weekday.replace("天", "日").replace("末", "六"));

/** When to ask after what the user speaks of; null when it names nothing to come. */
export function scheduleEpisodeFollowUp(text: string): string | null {
  const plain = plainText(text);
  const [week, weeks = "", weekday = "一"] = LATER_WEEK.exec(plain) ?? [];
  if (week) {
    return morningOf(rollCivilDays(weekKey(), 7 * weeks.length + dayOfWeek(weekday)));
  }
  const [later, more = ""] = AFTER_TOMORROW.exec(plain) ?? [];
  if (later) return morningOf(rollCivilDays(shanghaiToday(), 2 + more.length));
  if (!SOON.test(plain)) return null;
  const today = shanghaiToday();
  const tomorrow = rollCivilDays(today, 1);
  if (plain.includes("明天")) return morningOf(tomorrow);
  const [, named] = THIS_WEEK.exec(plain) ?? [];
  if (named) {
    const day = rollCivilDays(weekKey(), dayOfWeek(named));
    if (day === today) return morningOf(tomorrow);
    return morningOf(day < today ? rollCivilDays(day, 7) : day);
  }
  return FAR.test(plain) ? null : morningOf(tomorrow);
}
