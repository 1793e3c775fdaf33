/*
 * Builds each snapshot from a blank one out of the pillow's counts and, where consent allows,
 * passes the reading on as a snore report.
 */
import { asNumber } from "@/core/read";
import { blankSnapshot } from "@/features/nights/devices/liveSensor";
import { ingestPillowSnoreReport } from "@/features/nights/sleep/ingest/bedReports";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import { type ReadingBranch, start } from "./branch";

/** The snore pillow counts and measures nothing of the body. */
export const pillowBranch: ReadingBranch = {
  merge({ timestamp, extra }) {
    // A count of 0 is still a count and gets the reading's time; without a number the time stays
    // null.
    const hasCounted = asNumber(extra?.snoreTimes) !== undefined;
    return {
      ...blankSnapshot,
      movementScore: asNumber(extra?.moveTimes) ?? null,
      updatedAt: hasCounted ? "刚刚（枕头）" : "已连接",
      updatedAtMs: hasCounted ? timestamp : null,
      ...(extra && { extra }),
    };
  },

  passOn(reading) {
    if (canIngestDeviceHealth()) start("snoring", ingestPillowSnoreReport(reading));
  },
};
