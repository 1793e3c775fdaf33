/*
 * Turns the store's nights into the older `SleepRecord` rows and tells listeners when these may
 * have changed. Single lookups, recent rows and the shared history list all pass through one cache
 * keyed by the night object, so they hand out the same row for the same night. A reload goes in a
 * fixed order: load the store, refill the list, then emit. The way back, from a row to a stored
 * night, works the minutes out again from hours and shares.
 */
import { createEmitter } from "@/core/emitter";
import { liesAwake } from "./lyingAwake";
import { analysisMetricValue, getAnalysisSourceKey, hasToldStages } from "./nightAnalysis";
import { nightDateToLegacyDate } from "./nightDate";
import {
  getLastSleepNight,
  getRecentSleepNights,
  getSleepNightsSync,
  loadSleepNights,
  phoneTimeZone,
} from "./nightStore";
import { sleepHistory } from "./sleepHistory";
import { effectiveSleepDurationMinutes } from "./sleepMinutes";
import type { NightDate, SleepNight, SleepRecord, StoredNight } from "./types";

const updates = createEmitter();
export const subscribeSleepData = updates.subscribe;
export const notifySleepDataUpdated = () => updates.emit();

/**
 * Shifts the decimal point in the number's text instead of multiplying: 1.005 to 2 digits gives
 * 1.01, where 1.005 * 100 falls just below 100.5 and would give 1. A value whose own text has an
 * exponent, such as 1e-7, would become NaN.
 */
const rounded = (value: number, digits: number) => Number(`${Math.round(Number(`${value}e${digits}`))}e-${digits}`);

/** Where the night came from, for rows without a note of the user's own. */
function sourceNote(night: SleepNight): string | undefined {
  const { primarySource, contributingDevices, snoreMinutes = 0, pillowStopEvents = 0 } = night;
  const lines: string[] = [];
  if (primarySource === "phone_motion") {
    const { deepMinutes: deep = 0, lightMinutes: light = 0 } = night;
    lines.push(hasToldStages(night) ? `自动监测：深睡${deep}min，浅睡${light}min` : "自动监测");
  } else if (primarySource === "device_sleep") lines.push("设备同步估计");
  else if (primarySource === "user_self_report") lines.push("晨间打卡");
  else if (contributingDevices.length) lines.push(`设备同步：${contributingDevices.join(", ")}`);
  // These are added whatever the source was; with no line at all the empty text becomes undefined,
  // so the row has no note.
  if (snoreMinutes > 0) lines.push(`鼾声约${snoreMinutes}min`);
  if (pillowStopEvents > 0) lines.push(`枕头止鼾${pillowStopEvents}次`);
  return lines.join("；") || undefined;
}

/** The records by their nights: each look at a screen asks for all of them. A night told anew is another one. */
const made = new WeakMap<SleepNight, SleepRecord>();

/**
 * Callers share the record, so a change to it shows everywhere, and a night changed in place would
 * keep its old record.
 */
export function sleepNightToRecord(night: SleepNight): SleepRecord {
  const record = made.get(night) ?? makeRecord(night);
  made.set(night, record);
  return record;
}

function makeRecord(night: SleepNight): SleepRecord {
  // 0 for a night without a length; `share` then gives 0 instead of dividing by it. 90 deep
  // minutes of 450 give 0.2.
  const minutes = effectiveSleepDurationMinutes(night);
  const share = (part = 0) => (minutes ? rounded(part / minutes, 2) : 0);
  const isMeasured = (metric: "duration" | "score" | "deep") => analysisMetricValue(night, metric) !== null;
  return {
    date: nightDateToLegacyDate(night.nightDate),
    nightDate: night.nightDate,
    comparisonSource: getAnalysisSourceKey(night),
    metricAvailability: { duration: isMeasured("duration"), score: isMeasured("score"), deepRatio: isMeasured("deep") },
    score: night.score ?? 0,
    // The length to the minute: told in hours and minutes it must not differ from what the report says.
    duration: rounded(minutes / 60, 2),
    deepRatio: share(night.deepMinutes),
    remRatio: share(night.remMinutes),
    heartRate: night.avgHeartRate,
    latency: night.latencyMinutes,
    awakenings: night.awakenings,
    lainMinutes: night.lainMinutes,
    layAwake: liesAwake([night]) || undefined,
    breathEvents: analysisMetricValue(night, "breathEvents") ?? undefined,
    note: night.userNote || sourceNote(night),
  };
}

/** Refills the given list with the records of all loaded nights. */
export function syncSleepHistoryFromNights(records: SleepRecord[] = []): SleepRecord[] {
  // The nights are fetched and converted before the splice runs, so an error there leaves the list
  // as it was.
  records.splice(0, records.length, ...getSleepNightsSync().map(sleepNightToRecord));
  return records;
}

/** Every writer of nights calls this: the listeners find the store loaded and the records current. */
export async function reloadSleepConsumption(): Promise<void> {
  // If loading fails, the list stays untouched and nobody is notified.
  await loadSleepNights();
  syncSleepHistoryFromNights(sleepHistory);
  notifySleepDataUpdated();
}

export const getLastSleepNightSync = getLastSleepNight;
export function getLastSleepRecordSync(): SleepRecord | null {
  const night = getLastSleepNight();
  return night && sleepNightToRecord(night);
}
export const getLastNightRecordFromNights = getLastSleepRecordSync;
export const getRecentSleepRecordsSync = (count: number): SleepRecord[] =>
  getRecentSleepNights(count).map(sleepNightToRecord);
export const getRecentRecordsFromNights = getRecentSleepRecordsSync;

export function recordToMinimalNight(record: SleepRecord, nightDate: NightDate): StoredNight {
  // Hours with two decimals are off by at most 0.3 minutes, so rounding restores whole minutes:
  // 455 became 7.58, which gives 454.8 and again 455.
  const durationMinutes = Math.round(record.duration * 60);
  const deepMinutes = Math.round(durationMinutes * record.deepRatio);
  const remMinutes = Math.round(durationMinutes * record.remRatio);
  // The id depends on the date alone, so converting the same night again gives the same id. Light
  // sleep is what remains, kept from going below 0 when the shares add up to more than the whole.
  // The source is read from the note: without 设备 in it, or without a note, it is `phone_motion`.
  return {
    id: `migrated_${nightDate}`,
    nightDate,
    timezone: phoneTimeZone(),
    score: record.score,
    durationMinutes,
    deepMinutes,
    remMinutes,
    lightMinutes: Math.max(0, durationMinutes - deepMinutes - remMinutes),
    awakeMinutes: 0,
    latencyMinutes: record.latency,
    awakenings: record.awakenings,
    avgHeartRate: record.heartRate,
    primarySource: record.note?.includes("设备") ? "device_sleep" : "phone_motion",
    confidence: "medium",
    fieldSources: {},
    contributingDevices: [],
    userNote: record.note,
    synthesizedAt: new Date().toISOString(),
    version: 1,
  };
}
