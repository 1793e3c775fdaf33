/*
 * Words a date in Chinese, taking the weekday in UTC because a date-only string parses as UTC
 * midnight.
 */
import { localClock } from "@/core/time";

const WEEKDAYS = "日一二三四五六";

/** 3月5日 · 星期四 */
export function dateLine(date = localClock().date): string {
  const [, month, day] = date.split("-").map(Number);
  return `${month}月${day}日 · 星期${WEEKDAYS[new Date(date).getUTCDay()]}`;
}
