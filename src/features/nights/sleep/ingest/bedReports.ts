import { asArray, asNumber, asRecord } from "@/core/read";
import { localClock, rollCivilDays } from "@/core/time";
import { isOmeRadarAdapter } from "@/features/nights/devices/deviceIds";
import type { SensorData } from "@/features/nights/devices/types";
import { getNightDateFromDate } from "../nightDate";
import { synthesizeNightForDate } from "../nightSynthesizer";
import { type NewObservation, upsertObservationByKey } from "../observationStore";
import { sanitizeSleepSummaryMinutes, stageTimestampToMs } from "../sleepMinutes";
import type { NightDate } from "../types";
import { isoOf, sleepObservationKey } from "./observationKey";
import { isToldAlready } from "./repeats";

/** What watches the bed tells the same report with every reading: only a changed one builds its night anew. */
async function fileReport(key: string, report: NewObservation & { nightDate: NightDate }): Promise<void> {
  const text = JSON.stringify(report.payload);
  if (await isToldAlready(key, ({ payload }) => JSON.stringify(payload) === text)) return;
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
  const totalMinutes = sanitizeSleepSummaryMinutes(sleep.totalMinutes ?? 0, stages);
  if (!totalMinutes) return;
  const nightDate = getNightDateFromDate(at);
  await fileReport(sleepObservationKey("radar_report", adapterId, deviceId, nightDate), {
    source: { kind: "device_radar_report", adapterId, deviceId },
    observedAt: new Date(at).toISOString(),
    type: "radar_report",
    nightDate,
    payload: { totalMinutes, ...stages, score: asNumber(sleep.score) },
  });
}

const SECONDS_PER_SNORE = 2;
const NOON = 12;

/** The night in which somebody snored: what is heard in the evening belongs to the coming date. */
function snoreNightDate(at: number): NightDate {
  const { date, hour } = localClock(at);
  return hour < NOON ? date : rollCivilDays(date, 1);
}

/** Until when the pillow has counted; now when it doesn't say. */
export function countedUntil({ timestamp, extra }: SensorData): number {
  const ends = (asArray(extra?.reports) ?? []).map((report) => stageTimestampToMs(asNumber(asRecord(report)?.endTime)));
  return Math.max(0, ...ends.map((end) => end ?? 0)) || timestamp || Date.now();
}

export async function ingestPillowSnoreReport(reading: SensorData): Promise<void> {
  const { adapterId, deviceId, timestamp, extra } = reading;
  const snoreEvents = asNumber(extra?.snoreTimes) ?? 0;
  const stopEvents = asNumber(extra?.stopTimes) ?? 0;
  if (snoreEvents <= 0 && stopEvents <= 0) return;
  const nightDate = snoreNightDate(countedUntil(reading));
  const estimated = Math.max(0, Math.round((snoreEvents * SECONDS_PER_SNORE * 10) / 60) / 10);
  await fileReport(`pillow_snore:${deviceId}:${nightDate}`, {
    source: { kind: "device_pillow_ble", adapterId, deviceId },
    observedAt: isoOf(timestamp),
    type: "snore",
    nightDate,
    payload: {
      snoreMinutes: asNumber(extra?.snoreMinutes) ?? estimated,
      snoreEvents,
      stopEvents,
      moveTimes: extra?.moveTimes,
      reports: extra?.reports,
    },
  });
}
