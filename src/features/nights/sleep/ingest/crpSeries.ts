/*
 * Keeps a ring's day curves of vitals as observations and finds them again by device, metric and
 * day. A bundle is taken apart into its metrics, and a curve goes to the observation store under a
 * key made of device, metric, day and start. Reading goes by the local date of that start, because
 * the stored word for the day ages while the date doesn't.
 */
import { asNumber } from "@/core/read";
import { localClock } from "@/core/time";
import type { CrpDay, CrpTimingSeries } from "@/platform/crpModule.types";
import { getNightDateFromIso } from "../nightDate";
import { getObservationsByType, loadObservations, upsertObservationByKey } from "../observationStore";
import { comparableDeviceId } from "./observationKey";

export type { CrpDay, CrpTimingSeries };

const DEFAULT_INTERVAL_MINUTES = 30;
const DEFAULT_ADAPTER = "crp-smart-ring";
export const CRP_METRICS = ["heartRate", "spo2", "hrv", "stress", "temperature"] as const;
export type CrpMetric = (typeof CRP_METRICS)[number];

function midnightOf(day: CrpDay): number {
  const midnight = new Date();
  midnight.setHours(0, 0, 0, 0);
  // Steps back by the calendar, not by 24 hours, so it is midnight also after a clock change; on
  // the 1st, day 0 becomes the last of the month before.
  if (day === "yesterday") midnight.setDate(midnight.getDate() - 1);
  return midnight.getTime();
}

interface SeriesInput {
  adapterId?: string;
  deviceId: string;
  metric: CrpMetric;
  day: CrpDay;
  series: CrpTimingSeries;
}

export async function ingestCrpTimingSeries(input: SeriesInput): Promise<void> {
  const { adapterId = DEFAULT_ADAPTER, metric, day, series } = input;
  // Without one value above zero nothing is written, so an empty answer can't replace a curve
  // stored under the same key.
  if (!series.values?.some((value) => value > 0)) return;
  const deviceId = comparableDeviceId(input.deviceId);
  // A missing or zero start falls back to local midnight: fetched at 09:00 and at 21:00, today's
  // curve then has the same key and replaces itself.
  const anchor = series.startTimeMs && series.startTimeMs > 0 ? series.startTimeMs : midnightOf(day);
  const observedAt = new Date(anchor).toISOString();
  await upsertObservationByKey(`obs_crp_ts_${deviceId}_${metric}_${day}_${anchor}`, {
    source: { kind: "device_vitals", adapterId, deviceId },
    observedAt,
    type: "vital_timing_series",
    nightDate: getNightDateFromIso(observedAt),
    payload: {
      metric,
      day,
      startTimeMs: series.startTimeMs,
      intervalMinutes: series.intervalMinutes ?? DEFAULT_INTERVAL_MINUTES,
      values: series.values,
      fromTimingHistory: true,
    },
  });
}

export async function ingestCrpTimingHistoryBundle(
  deviceId: string,
  day: CrpDay,
  bundle: Partial<Record<CrpMetric, CrpTimingSeries>>,
  adapterId = DEFAULT_ADAPTER,
): Promise<void> {
  if (!deviceId) return;
  for (const metric of CRP_METRICS) {
    const series = bundle[metric];
    if (series) await ingestCrpTimingSeries({ adapterId, deviceId, metric, day, series: { ...series, day } });
  }
}

export async function getStoredCrpTimingSeries(
  deviceId: string,
  day: CrpDay,
  metric: CrpMetric,
): Promise<CrpTimingSeries | null> {
  await loadObservations();
  const ids = [deviceId, comparableDeviceId(deviceId)];
  // What was today's curve when it was stored may be an older day's by now.
  const { date } = localClock(midnightOf(day));
  const found = getObservationsByType("vital_timing_series").find(
    ({ source, observedAt, payload }) =>
      ids.includes(source.deviceId ?? "") &&
      payload.metric === metric &&
      localClock(Date.parse(observedAt)).date === date,
  )?.payload;
  if (!found) return null;
  // The day is the one asked for: stored on Monday as "today", a curve comes back on Tuesday as
  // "yesterday".
  return {
    day,
    startTimeMs: asNumber(found.startTimeMs),
    intervalMinutes: asNumber(found.intervalMinutes) ?? DEFAULT_INTERVAL_MINUTES,
    values: Array.isArray(found.values) ? (found.values as number[]) : [],
  };
}
