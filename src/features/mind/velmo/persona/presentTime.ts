import { civilDayNumber, localClock } from "@/core/time";

/** The first day of 1970 was a Thursday. */
const WEEKDAYS = "四五六日一二三";

/** The time as the user's phone shows it: without it a model takes midnight for noon, and last night for any night. */
export function describePresentTime(at = Date.now()): string {
  const { date, hour, minute } = localClock(at);
  const weekday = WEEKDAYS[civilDayNumber(date) % 7];
  return `现在是 ${date} 星期${weekday} ${hour}:${String(minute).padStart(2, "0")}（用户手机上的时间）。`;
}
