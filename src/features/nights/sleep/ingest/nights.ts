import { asNumber } from "@/core/read";
import { civilDaysBetween } from "@/core/time";
import { isOmeRadarAdapter } from "@/features/nights/devices/deviceIds";
import type { SensorData } from "@/features/nights/devices/types";
import { getNightDateFromDate, getNightDateFromIso, isPlausibleNightDate, legacyDateToNightDate } from "../nightDate";
import { upsertSleepNight } from "../nightStore";
import { synthesizeNightForDate } from "../nightSynthesizer";
import { addObservation, loadObservations, upsertObservationByKey } from "../observationStore";
import { sanitizeSleepSummaryMinutes, stageTimestampToMs } from "../sleepMinutes";
import { reloadSleepConsumption } from "../sleepRecords";
import { isBesideTheNight, spanOfSummary } from "../sleepSpan";
import type { NightDate, SleepNight, SleepStageEntry } from "../types";
import { isoOf, sleepObservationKey } from "./observationKey";

export interface RingSleepSummary {
  /** An ISO time, or a YYYY-MM-DD date. */
  date: string;
  /** The phone's own date at that time when absent. */
  nightDate?: NightDate;
  totalMinutes?: number;
  deepMinutes?: number;
  lightMinutes?: number;
  remMinutes?: number;
  awakeMinutes?: number;
  score?: number;
  heartRate?: number;
  breathRate?: number;
  awakenings?: number;
  sleepStartTimeMs?: number;
  sleepEndTimeMs?: number;
  sleepStages?: SleepStageEntry[];
  adapterId?: string;
  deviceId?: string;
}

export interface PhoneSleepSession {
  sessionId: string;
  startTime: string;
  endTime: string;
  durationMinutes: number;
  deepSleepMinutes: number;
  lightSleepMinutes: number;
  remMinutes: number;
  awakeMinutes: number;
  score: number;
  latencyMinutes?: number;
  awakenings?: number;
}

export interface PhoneSleepAudioSummary {
  sessionId: string;
  observedAt: string;
  snoreMinutes: number;
  snoreEvents: number;
  clipIds: string[];
  breathEvents: { observedAt: string; clipId: string; confidence: number }[];
}

export interface ManualSleepRecord {
  /** Month and day, or a whole date. */
  date: string;
  score: number;
  /** Hours. */
  duration: number;
  deepRatio: number;
  remRatio: number;
  heartRate?: number;
  latency?: number;
  awakenings?: number;
  note?: string;
}

export async function ingestRingSleepSummary(summary: RingSleepSummary): Promise<void> {
  const { date, heartRate, breathRate, adapterId = "coolwear-ring", deviceId, nightDate: given, ...night } = summary;
  const observedAt = date.includes("T") ? date : `${date}T08:00:00`;
  const nightDate = given ?? getNightDateFromIso(observedAt);
  const device = { adapterId, ...(deviceId && { deviceId }) };
  const key = sleepObservationKey("sleep_summary", adapterId, deviceId, nightDate);
  const known = (await loadObservations()).find(({ id }) => id === key);
  if (known && isBesideTheNight(spanOfSummary(night), spanOfSummary(known.payload))) return;
  await upsertObservationByKey(key, {
    source: { kind: "device_sleep", ...device },
    observedAt,
    type: "sleep_summary",
    nightDate,
    payload: { ...night },
  });
  if (heartRate !== undefined || breathRate !== undefined) {
    await upsertObservationByKey(sleepObservationKey("sleep_vital", adapterId, deviceId, nightDate), {
      source: { kind: "device_vitals", ...device },
      observedAt,
      type: "vital",
      nightDate,
      payload: { heartRate, breathRate },
    });
  }
  await synthesizeNightForDate(nightDate);
}

/** What the phone heard during a session, filed under the session's night. */
async function addPhoneAudio(audio: PhoneSleepAudioSummary, nightDate: NightDate): Promise<void> {
  const { sessionId, observedAt, snoreMinutes, snoreEvents, clipIds, breathEvents } = audio;
  if (snoreEvents <= 0 && !breathEvents.length) return;
  const source = { kind: "phone_audio" } as const;
  if (snoreEvents > 0 || snoreMinutes > 0) {
    const payload = { snoreMinutes, snoreEvents, clipIds, disclaimer: "heuristic_non_medical" };
    await addObservation({ source, observedAt, type: "snore", sessionId, nightDate, payload });
  }
  for (const { observedAt: heardAt, clipId, confidence } of breathEvents) {
    const payload = { clipId, confidence, disclaimer: "suspected_rhythm_pause_non_medical" };
    await addObservation({ source, observedAt: heardAt, type: "breath_event", sessionId, nightDate, payload });
  }
}

export async function ingestPhoneSleepBundle(
  session: PhoneSleepSession,
  audio: PhoneSleepAudioSummary | null,
): Promise<void> {
  const nightDate = getNightDateFromIso(session.endTime);
  await addObservation({
    source: { kind: "phone_motion" },
    observedAt: session.endTime,
    type: "sleep_summary",
    sessionId: session.sessionId,
    nightDate,
    payload: {
      totalMinutes: session.durationMinutes,
      deepMinutes: session.deepSleepMinutes,
      lightMinutes: session.lightSleepMinutes,
      remMinutes: session.remMinutes,
      awakeMinutes: session.awakeMinutes,
      score: session.score,
      latencyMinutes: session.latencyMinutes,
      awakenings: session.awakenings,
      sleepStartTimeMs: Date.parse(session.startTime),
      sleepEndTimeMs: Date.parse(session.endTime),
      sessionClosed: true,
    },
  });
  if (audio) await addPhoneAudio(audio, nightDate);
  await synthesizeNightForDate(nightDate);
}

export const ingestPhoneSleepSession = (session: PhoneSleepSession) => ingestPhoneSleepBundle(session, null);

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
  await upsertObservationByKey(sleepObservationKey("radar_report", adapterId, deviceId, nightDate), {
    source: { kind: "device_radar_report", adapterId, deviceId },
    observedAt: new Date(at).toISOString(),
    type: "radar_report",
    nightDate,
    payload: { totalMinutes, ...stages, score: asNumber(sleep.score) },
  });
  await synthesizeNightForDate(nightDate);
}

/** Opens the note of every night typed in by hand; what follows are the user's own words. */
export const MANUAL_NOTE = "手动录入（睡眠阶段为估算）";

/** A month and day typed in January may mean last December. */
export function manualNightDate(date: string): NightDate {
  const year = new Date().getFullYear();
  const nightDate = legacyDateToNightDate(date, year);
  const isAhead = nightDate !== date && civilDaysBetween(getNightDateFromDate(), nightDate) > 1;
  return isAhead ? legacyDateToNightDate(date, year - 1) : nightDate;
}

/** Answers the stored night, or null when the record names no believable date or could not be kept. */
export async function ingestManualSleepRecord(record: ManualSleepRecord): Promise<SleepNight | null> {
  const nightDate = manualNightDate(record.date);
  if (!isPlausibleNightDate(nightDate)) return null;
  const totalMinutes = Math.round(record.duration * 60);
  const deepMinutes = Math.round(totalMinutes * record.deepRatio);
  const remMinutes = Math.round(totalMinutes * record.remRatio);
  await upsertObservationByKey(`manual_sleep:${nightDate}`, {
    source: { kind: "user_self_report" },
    observedAt: new Date().toISOString(),
    type: "sleep_summary",
    nightDate,
    payload: {
      totalMinutes,
      deepMinutes,
      remMinutes,
      lightMinutes: Math.max(0, totalMinutes - deepMinutes - remMinutes),
      awakeMinutes: 0,
      score: record.score,
      latencyMinutes: record.latency,
      awakenings: record.awakenings,
    },
  });
  const night = await synthesizeNightForDate(nightDate);
  const ownWords = record.note?.replace(MANUAL_NOTE, "").replace(" · ", "");
  if (!night || !ownWords || ownWords === night.userNote) return night;
  const noted = await upsertSleepNight({ nightDate, userNote: ownWords });
  await reloadSleepConsumption();
  return noted;
}

const SECONDS_PER_SNORE = 2;

export async function ingestPillowSnoreReport({ adapterId, deviceId, timestamp, extra }: SensorData): Promise<void> {
  const snoreEvents = asNumber(extra?.snoreTimes) ?? 0;
  const stopEvents = asNumber(extra?.stopTimes) ?? 0;
  if (snoreEvents <= 0 && stopEvents <= 0) return;
  const nightDate = getNightDateFromDate();
  const estimated = Math.max(0, Math.round((snoreEvents * SECONDS_PER_SNORE * 10) / 60) / 10);
  await upsertObservationByKey(`pillow_snore:${deviceId}:${nightDate}`, {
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
  await synthesizeNightForDate(nightDate);
}
