import { asNumber } from "@/core/read";
import { civilDaysBetween, localClock, momentAfter, rollCivilDays } from "@/core/time";
import { getNightDateFromDate, getNightDateFromIso, isPlausibleNightDate, legacyDateToNightDate } from "../nightDate";
import { areSleepNightsSaved, getStoredNight, loadSleepNights, sleepToldAt, upsertSleepNight } from "../nightStore";
import { synthesizeNightForDate } from "../nightSynthesizer";
import { areObservationsSaved, loadObservations, upsertObservationByKey } from "../observationStore";
import { ringSleepFingerprint } from "../ringSleepDate";
import { fileSleep } from "../sleepDating";
import { reloadSleepConsumption } from "../sleepRecords";
import { isBesideTheNight, sleepOfNight, spanOfSummary } from "../sleepSpan";
import type { NightDate, SleepNight, SleepStageEntry } from "../types";
import { sleepObservationKey } from "./observationKey";
import { isToldAlready } from "./repeats";

export interface RingSleepSummary {
  /** An ISO time, or a YYYY-MM-DD date. */
  date: string;
  nightDate: NightDate;
  /** The clock that gave it this date, where that isn't the phone's. */
  timezone?: string;
  /** False for a sleep that may still go on. */
  sessionClosed?: boolean;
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
  /** The part of its time with readings, when some are missing. */
  coverageRatio?: number;
  /** The phone ended the app under the sleeper. */
  isCutOff?: boolean;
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
  score?: number;
  /** Hours. */
  duration: number;
  /** Without it nothing is known of the stages. */
  deepRatio?: number;
  remRatio: number;
  heartRate?: number;
  latency?: number;
  /** Minutes awake after falling asleep. */
  awake?: number;
  awakenings?: number;
  note?: string;
  /** For what a diary tells: when that was written, maybe on another phone. */
  diaryAt?: string;
}

/** The same sleep at the same time, and no stages that the stored one lacks. */
function tellsNothingNew(told: Partial<RingSleepSummary>, known: Partial<RingSleepSummary>): boolean {
  return (
    ringSleepFingerprint(told) === ringSleepFingerprint(known) &&
    told.sleepStartTimeMs === known.sleepStartTimeMs &&
    told.sleepEndTimeMs === known.sleepEndTimeMs &&
    told.sessionClosed === known.sessionClosed &&
    !(told.sleepStages?.length && !known.sleepStages?.length)
  );
}

export async function ingestRingSleepSummary(summary: RingSleepSummary): Promise<void> {
  const { date, heartRate, breathRate, adapterId = "coolwear-ring", deviceId, nightDate, ...night } = summary;
  const observedAt = date.includes("T") ? date : `${date}T08:00:00`;
  const device = { adapterId, ...(deviceId && { deviceId }) };
  const key = sleepObservationKey("sleep_summary", adapterId, deviceId, nightDate);
  const [observations] = await Promise.all([loadObservations(), loadSleepNights()]);
  const known = observations.find(({ id }) => id === key)?.payload;
  const stored = getStoredNight(nightDate);
  // Readings pass while nights stay, and another phone's have only the night.
  const held = known ? spanOfSummary(known) : stored && sleepOfNight(stored);
  const isOwn = known !== undefined || stored?.fieldSources.sleepStages?.observationId === key;
  if (held && isOwn && isBesideTheNight(spanOfSummary({ ...night }), held, nightDate)) return;
  if (await isToldAlready(key, ({ payload }) => tellsNothingNew(night, payload))) return;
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
    const snore = { source, observedAt, type: "snore", sessionId, nightDate, payload } as const;
    await upsertObservationByKey(`phone_snore:${sessionId}`, snore);
  }
  for (const { observedAt: heardAt, clipId, confidence } of breathEvents) {
    const payload = { clipId, confidence, disclaimer: "suspected_rhythm_pause_non_medical" };
    const event = { source, observedAt: heardAt, type: "breath_event", sessionId, nightDate, payload } as const;
    await upsertObservationByKey(`phone_breath:${clipId}`, event);
  }
}

const EVENING = 18;

/** Who goes to bed early and is up again before midnight slept the beginning of the coming night. */
function dateOfPhoneNight({ startTime, endTime }: PhoneSleepSession): NightDate {
  const nightDate = getNightDateFromIso(endTime);
  const { date, hour } = localClock(Date.parse(startTime));
  return date === nightDate && hour >= EVENING ? rollCivilDays(nightDate, 1) : nightDate;
}

/** Where the stages are known, time awake is no sleep: who lay awake all night slept none. */
function minutesAsleep(session: PhoneSleepSession): number {
  const { durationMinutes, deepSleepMinutes, lightSleepMinutes, remMinutes, awakeMinutes } = session;
  const asleep = deepSleepMinutes + lightSleepMinutes + remMinutes;
  return asleep + awakeMinutes > 0 ? Math.round(asleep) : durationMinutes;
}

/** A session told again replaces itself: its night may have gone on. Answers whether the phone could keep it. */
export async function ingestPhoneSleepBundle(
  session: PhoneSleepSession,
  audio: PhoneSleepAudioSummary | null,
): Promise<boolean> {
  await loadSleepNights();
  const [startMs, endMs] = [Date.parse(session.startTime), Date.parse(session.endTime)];
  const totalMinutes = minutesAsleep(session);
  const { nightDate, timezone } = fileSleep({ startMs, endMs, minutes: totalMinutes }, dateOfPhoneNight(session));
  await upsertObservationByKey(`phone_sleep:${session.sessionId}`, {
    source: { kind: "phone_motion" },
    observedAt: session.endTime,
    type: "sleep_summary",
    sessionId: session.sessionId,
    nightDate,
    payload: {
      totalMinutes,
      deepMinutes: session.deepSleepMinutes,
      lightMinutes: session.lightSleepMinutes,
      remMinutes: session.remMinutes,
      awakeMinutes: session.awakeMinutes,
      score: session.score,
      latencyMinutes: session.latencyMinutes,
      awakenings: session.awakenings,
      sleepStartTimeMs: startMs,
      sleepEndTimeMs: endMs,
      sessionClosed: !session.isCutOff,
      coverageRatio: session.coverageRatio,
      timezone,
    },
  });
  if (audio) await addPhoneAudio(audio, nightDate);
  await synthesizeNightForDate(nightDate);
  return (await areObservationsSaved()) && (await areSleepNightsSaved());
}

export const ingestPhoneSleepSession = (session: PhoneSleepSession) => ingestPhoneSleepBundle(session, null);

/** Opens the note of every night typed in by hand; what follows are the user's own words. */
export const MANUAL_NOTE = "手动录入（睡眠阶段为估算）";

/** A month and day written in January may mean last December. */
export function manualNightDate(date: string, writtenAt = Date.now()): NightDate {
  const year = new Date(writtenAt).getFullYear();
  const nightDate = legacyDateToNightDate(date, year);
  const isAhead = nightDate !== date && civilDaysBetween(getNightDateFromDate(writtenAt), nightDate) > 1;
  return isAhead ? legacyDateToNightDate(date, year - 1) : nightDate;
}

function estimatedStages(totalMinutes: number, { deepRatio, remRatio }: ManualSleepRecord) {
  if (deepRatio === undefined) return {};
  const deepMinutes = Math.round(totalMinutes * deepRatio);
  const remMinutes = Math.round(totalMinutes * remRatio);
  return {
    deepMinutes,
    remMinutes,
    lightMinutes: Math.max(0, totalMinutes - deepMinutes - remMinutes),
    awakeMinutes: 0,
  };
}

/** Answers the stored night, or null when the record names no believable date or could not be kept. */
export async function ingestManualSleepRecord(record: ManualSleepRecord): Promise<SleepNight | null> {
  const nightDate = manualNightDate(record.date);
  if (!isPlausibleNightDate(nightDate)) return null;
  const { diaryAt } = record;
  const totalMinutes = Math.round(record.duration * 60);
  await loadSleepNights();
  await upsertObservationByKey(`manual_sleep:${nightDate}`, {
    // The user's last word, though the clock that wrote the night before ran ahead. A diary is as old as it says on every
    // phone, also by such a clock: of two entries each phone must take the later one.
    ingestedAt: momentAfter(
      [sleepToldAt(getStoredNight(nightDate))],
      diaryAt === undefined ? undefined : Date.parse(diaryAt),
    ),
    source: { kind: "user_self_report" },
    observedAt: new Date().toISOString(),
    type: "sleep_summary",
    nightDate,
    payload: {
      totalMinutes,
      ...estimatedStages(totalMinutes, record),
      score: record.score,
      heartRate: record.heartRate,
      ...(record.awake !== undefined && { awakeMinutes: record.awake }),
      latencyMinutes: record.latency,
      awakenings: record.awakenings,
      ...(diaryAt && { diaryAt }),
    },
  });
  const night = await synthesizeNightForDate(nightDate);
  const ownWords = record.note?.replace(MANUAL_NOTE, "").replace(" · ", "");
  if (!night || !ownWords || ownWords === night.userNote) return night;
  const noted = await upsertSleepNight({ nightDate, userNote: ownWords });
  await reloadSleepConsumption();
  return noted;
}

type DiaryNight = Pick<ManualSleepRecord, "latency" | "awake" | "awakenings" | "diaryAt"> & { minutes: number };

/** How somebody slept by a diary. What else was typed in of this night stays. */
export async function ingestDiaryNight(nightDate: NightDate, told: DiaryNight): Promise<void> {
  const known = (await loadObservations()).find(({ id }) => id === `manual_sleep:${nightDate}`)?.payload ?? {};
  const shareOf = (part: unknown) => {
    const [stage, total] = [asNumber(part), asNumber(known.totalMinutes)];
    return stage !== undefined && total ? stage / total : undefined;
  };
  await ingestManualSleepRecord({
    date: nightDate,
    duration: told.minutes / 60,
    score: asNumber(known.score),
    deepRatio: shareOf(known.deepMinutes),
    remRatio: shareOf(known.remMinutes) ?? 0,
    heartRate: asNumber(known.heartRate),
    latency: told.latency ?? asNumber(known.latencyMinutes),
    awake: told.awake,
    awakenings: told.awakenings ?? asNumber(known.awakenings),
    diaryAt: told.diaryAt,
  });
}
