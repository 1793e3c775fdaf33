import { civilDayNumber, localClock, twoDigits } from "@/core/time";

/** The first day of 1970 was a Thursday. */
const WEEKDAYS = "四五六日一二三";

/** What a model is told of alarms: one that isn't told promises to wake people. */
const NO_ALARM = "你没法到点叫醒或提醒用户，也不要答应：手机的闹钟可以，带「早安唤醒」的床也可以，在它的设备页里设。";

/** The time as the user's phone shows it: without it a model takes midnight for noon, and last night for any night. */
export function describePresentTime(at = Date.now()): string {
  const { date, hour, minute } = localClock(at);
  const weekday = WEEKDAYS[civilDayNumber(date) % 7];
  return `现在是 ${date} 星期${weekday} ${hour}:${twoDigits(minute)}（用户手机上的时间）。${NO_ALARM}`;
}
