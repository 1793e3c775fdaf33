/*
 * Words a timestamp relative to now, in steps of minutes and hours, then as a local date.
 */
import { DAY_MS, HOUR_MS, MINUTE_MS } from "@/core/time";

const DATE_FORMAT = { month: "numeric", day: "numeric", hour: "2-digit", minute: "2-digit" } as const;

/** How long ago something was, and after a day its date. */
export function formatRelativeTime(time: string | null): string {
  if (!time) return "暂无";
  const moment = new Date(time);
  const age = Date.now() - moment.getTime();
  // A time in the future has a negative age and also lands here.
  if (age < MINUTE_MS) return "刚刚";
  if (age < HOUR_MS) return `${Math.floor(age / MINUTE_MS)} 分钟前`;
  if (age < DAY_MS) return `${Math.floor(age / HOUR_MS)} 小时前`;
  return moment.toLocaleString("zh-CN", DATE_FORMAT);
}
