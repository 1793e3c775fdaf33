/*
 * Turns the band's recorded histories into chart descriptions, in the order of LOOKS. For each
 * vital, listCharts takes its series, skips it without a positive value, and adds the axis, the
 * count and the newest reading. A 0 is a gap that stays in `values`, so that positions go on
 * matching the timestamps.
 */
import { MINUTE_MS } from "@/core/time";
import type { TrendChart } from "@/features/nights/deviceKit/types";
import type { HealthWearTrends } from "./historyBundle";

const LOOKS: readonly { key: TrendChart; title: string; unit: string; color: string }[] = [
  { key: "heartRate", title: "心率", unit: "bpm", color: "#ef4444" },
  { key: "spo2", title: "血氧", unit: "%", color: "#3b82f6" },
  { key: "hrv", title: "HRV", unit: "ms", color: "#8b5cf6" },
  { key: "stress", title: "压力", unit: "指数", color: "#ec4899" },
  { key: "temperature", title: "体温", unit: "°C", color: "#f59e0b" },
  { key: "bloodPressure", title: "血压", unit: "mmHg", color: "#dc2626" },
];
const USUAL_INTERVAL = 30;

/** The systolic value where both halves were measured. */
function seriesOf(trends: HealthWearTrends, key: TrendChart) {
  if (key !== "bloodPressure") return trends[key];
  const { timestamps = [], sbp = [], dbp = [] } = trends.bloodPressure ?? {};
  // With sbp [120, 118] and dbp [80, 0] this gives [120, 0]: the half reading becomes a gap but
  // keeps its place.
  return { timestamps, values: sbp.map((value, index) => (value > 0 && (dbp[index] ?? 0) > 0 ? value : 0)) };
}

/** The chart takes values at equal distances. */
function axisOf(timestamps: readonly number[]) {
  const [startTimeMs = 0] = timestamps;
  const steps = timestamps.length - 1;
  const span = Math.max((timestamps.at(-1) ?? 0) - startTimeMs, MINUTE_MS);
  // The average distance: three timestamps over 60 minutes make two steps of 30. A single
  // timestamp has no distance, so the usual one stands in.
  const intervalMinutes = steps < 1 ? USUAL_INTERVAL : Math.max(1, Math.round(span / steps / MINUTE_MS));
  return { startTimeMs, intervalMinutes };
}

/** What the band has recorded, each curve with its newest value; a vital without any is left out. */
export const listCharts = (trends: HealthWearTrends) =>
  LOOKS.flatMap((look) => {
    const { timestamps = [], values = [] } = seriesOf(trends, look.key) ?? {};
    // Zeros at the end are passed over, so value and time come from the last real reading.
    const latest = values.findLastIndex((value) => value > 0);
    if (latest < 0) return [];
    const count = values.filter((value) => value > 0).length;
    return [{ ...look, values, ...axisOf(timestamps), count, latest: values[latest], latestAt: timestamps[latest] }];
  });
