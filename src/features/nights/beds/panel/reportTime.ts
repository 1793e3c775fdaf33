/*
 * Words a report's time as month, day and clock, or falls back to a given text when the time can't
 * be parsed.
 */
import { asText } from "@/core/read";
import { clockText, localClock, parseTimeText } from "@/core/time";

/** When the last report came: 03-05 22:07. */
export function formatReportTime(time: unknown, fallback?: string): string {
  const at = parseTimeText(time);
  // Cuts off the year: 2026-03-05 becomes 03-05.
  if (at !== null) return `${localClock(at).date.slice(5)} ${clockText(at)}`;
  return asText(fallback)?.trim() ? (fallback as string) : "已更新";
}
