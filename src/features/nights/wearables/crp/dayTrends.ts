/*
 * Loads the curves of one day for all metrics and fills the gaps from storage. The ring is asked
 * first; its answer is handed to storage where consent allows it, and a metric without values is
 * then looked up there. Storage is left alone when the session has changed during the reads.
 */
import { createLog } from "@/core/log";
import { holdSession } from "@/features/nights/deviceCore/live/snapshot";
import {
  CRP_METRICS,
  type CrpDay,
  type CrpMetric,
  type CrpTimingSeries,
  getStoredCrpTimingSeries,
  ingestCrpTimingHistoryBundle,
} from "@/features/nights/sleep/ingest/crpSeries";
import { canIngestDeviceHealth } from "@/features/user/consent/gates";
import { crpNative } from "./crpNative";
import { CRP_RING } from "./kinds";

export type DayTrends = Record<CrpMetric, CrpTimingSeries>;

const log = createLog("CrpRingPanel");

/**
 * Zeros count as gaps: [0, 0] has nothing to show, [0, 62] has.
 */
export const hasChartValues = ({ values }: CrpTimingSeries): boolean => values.some((value) => value > 0);

/** What the ring has lost meanwhile may still be stored. */
async function mergeStoredTimingSeries(deviceId: string, metric: CrpMetric, series: CrpTimingSeries) {
  return hasChartValues(series) ? series : ((await getStoredCrpTimingSeries(deviceId, series.day, metric)) ?? series);
}

/** The curves of the day as the ring recorded them by itself. What it tells is kept, if the user allows it. */
export async function loadDayTrends(day: CrpDay): Promise<DayTrends> {
  const deviceId = crpNative.getVitals().mac ?? "";
  // Taken before the reads, so that a change of ring during them can be noticed afterwards.
  const isCurrent = holdSession({ adapterId: CRP_RING, deviceId });
  const told = await Promise.all(CRP_METRICS.map((metric) => crpNative.fetchTimingHistory(metric, day)));
  const trends = (series: readonly CrpTimingSeries[]) =>
    Object.fromEntries(CRP_METRICS.map((metric, index) => [metric, series[index]])) as DayTrends;
  if (!isCurrent()) return trends(told);
  if (canIngestDeviceHealth()) {
    // Not awaited: the curves don't wait for storage, and a failure there is merely logged.
    ingestCrpTimingHistoryBundle(deviceId, day, trends(told)).catch((failure) => log.warn("history not kept", failure));
  }
  return trends(
    await Promise.all(
      CRP_METRICS.map((metric, index) => mergeStoredTimingSeries(deviceId, metric, told[index] ?? { day, values: [] })),
    ),
  );
}
