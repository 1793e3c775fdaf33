import { asNumber } from "@/core/read";
import { MINUTE_MS, parseTimeText } from "@/core/time";
import type { RadarReport } from "./types";

/**
 * When the reported night ended, as ISO text: it dates the night, however late the report is read. "" for a report that
 * names no time, which then belongs to no night.
 */
export function reportEndOf({ sdate, edate, inbed_time }: RadarReport): string {
  const start = parseTimeText(sdate);
  const end = parseTimeText(edate) ?? (start === null ? null : start + (asNumber(inbed_time) ?? 0) * MINUTE_MS);
  return end === null ? "" : new Date(end).toISOString();
}
