import { buildRollingWeekTimeline } from "@/features/mind/insights/rollingWeek";
import type { SleepRecord } from "@/features/nights/sleep/types";

const DAWN = 5;
const LATE = 22;

/** How many of the last seven nights have data. */
export const archivedNights = (records: readonly SleepRecord[]): number =>
  buildRollingWeekTimeline(records).filter(({ hasData }) => hasData).length;

/** Whether to ask for the check-in: until late in the evening, and as long as the week is empty even then. */
export function shouldShowMorningCheckInStrip(
  isCheckedIn: boolean,
  hour: number,
  records: readonly SleepRecord[],
): boolean {
  if (isCheckedIn || hour < DAWN) return false;
  return hour < LATE || archivedNights(records) === 0;
}
