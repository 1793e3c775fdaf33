import { asNumber, type JsonRecord } from "@/core/read";
import { isOmeRadarAdapter } from "@/features/nights/devices/deviceIds";
import type { SensorData } from "@/features/nights/devices/types";
import { recordAfterSleepHistoryClear } from "../historyBoundary";
import { getNightDateFromDate, isPlausibleNightDate } from "../nightDate";
import { synthesizeNightForDate } from "../nightSynthesizer";
import { type NewObservation, upsertObservationByKey } from "../observationStore";
import { sanitizeSleepSummaryMinutes, stageTimestampToMs } from "../sleepMinutes";
import { isoOf, sleepObservationKey } from "./observationKey";
import { isToldAlready } from "./repeats";
import { snoredNights } from "./snoredNights";

/**
 * What watches the bed tells the same report with every reading: only a changed one builds its night anew. `isBetter`:
 * whether the one that is known stays in any case.
 */
async function fileReport(
  key: string,
  report: NewObservation,
  isBetter: (known: JsonRecord) => boolean = () => false,
): Promise<void> {
  const text = JSON.stringify(report.payload);
  if (await isToldAlready(key, ({ payload }) => isBetter(payload) || JSON.stringify(payload) === text)) return;
  // The device goes on telling what the user has deleted.
  if (!recordAfterSleepHistoryClear(report.nightDate, Date.parse(report.observedAt))) return;
  await upsertObservationByKey(key, report);
  await synthesizeNightForDate(report.nightDate);
}

export async function ingestRadarSleepReport({ adapterId, deviceId, timestamp, sleep, extra }: SensorData) {
  if (!isOmeRadarAdapter(adapterId) || !sleep) return;
  const end = extra?.endTime ?? extra?.edate ?? extra?.timeStamp ?? timestamp;
  const at = typeof end === "string" ? Date.parse(end) : (stageTimestampToMs(asNumber(end)) ?? Date.now());
  if (Number.isNaN(at)) return;
  const stages = {
    deepMinutes: sleep.deepMinutes ?? 0,
    lightMinutes: sleep.lightMinutes ?? 0,
    remMinutes: sleep.remMinutes ?? 0,
    awakeMinutes: sleep.awakeMinutes ?? 0,
  };
  const { deepMinutes, lightMinutes, remMinutes } = stages;
  const hasStages = [sleep.deepMinutes, sleep.lightMinutes, sleep.remMinutes].some((minutes) => minutes !== undefined);
  // The radar's own total is the time in bed.
  const asleep = hasStages ? deepMinutes + lightMinutes + remMinutes : (sleep.totalMinutes ?? 0);
  const totalMinutes = sanitizeSleepSummaryMinutes(asleep, stages);
  if (!totalMinutes) return;
  const nightDate = getNightDateFromDate(at);
  // A radar without a clock counts from 1970.
  if (!isPlausibleNightDate(nightDate)) return;
  await fileReport(sleepObservationKey("radar_report", adapterId, deviceId, nightDate), {
    source: { kind: "device_radar_report", adapterId, deviceId },
    observedAt: new Date(at).toISOString(),
    type: "radar_report",
    nightDate,
    payload: { totalMinutes, ...stages, score: asNumber(sleep.score) },
  });
}

/**
 * Every night that the pillow still remembers: who takes up the phone only in the evening has last night's too. What the
 * pillow has forgotten since stays as it was told.
 */
export async function ingestPillowSnoreReport(reading: SensorData): Promise<void> {
  const { adapterId, deviceId } = reading;
  for (const { nightDate, endMs, snoreTimes, stopTimes, moveTimes, snoreMinutes, reports } of snoredNights(reading)) {
    if (snoreTimes <= 0 && stopTimes <= 0) continue;
    const report: NewObservation = {
      source: { kind: "device_pillow_ble", adapterId, deviceId },
      observedAt: isoOf(endMs),
      type: "snore",
      nightDate,
      payload: { snoreMinutes, snoreEvents: snoreTimes, stopEvents: stopTimes, moveTimes, reports },
    };
    await fileReport(
      `pillow_snore:${deviceId}:${nightDate}`,
      report,
      (known) => (asNumber(known.snoreEvents) ?? 0) > snoreTimes,
    );
  }
}
