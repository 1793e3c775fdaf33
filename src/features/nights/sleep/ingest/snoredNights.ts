import { asArray, asNumber, asRecord, type JsonRecord } from "@/core/read";
import { localClock, rollCivilDays } from "@/core/time";
import type { SensorData } from "@/features/nights/devices/types";
import { isPlausibleNightDate } from "../nightDate";
import { stageTimestampToMs } from "../sleepMinutes";
import type { NightDate } from "../types";

const SECONDS_PER_SNORE = 2;
const EVENING = 18;

/** Who works at night sleeps until the afternoon: only from the evening on a piece belongs to the coming night. */
function nightOf(endMs: number): NightDate {
  const { date, hour } = localClock(endMs);
  return hour < EVENING ? date : rollCivilDays(date, 1);
}

/** Null for the time of a clock that was never set. */
function endOf(report: JsonRecord): number | null {
  const at = stageTimestampToMs(asNumber(report.endTime));
  return at !== null && isPlausibleNightDate(nightOf(at)) ? at : null;
}

/** What the pieces of a night add up to, unless that is told already. */
function count(reports: readonly JsonRecord[], told: JsonRecord = {}) {
  const sum = (name: string) =>
    asNumber(told[name]) ?? reports.reduce((total, report) => total + (asNumber(report[name]) ?? 0), 0);
  const snoreTimes = sum("snoreTimes");
  const minutes = Math.round((snoreTimes * SECONDS_PER_SNORE * 10) / 60) / 10;
  return {
    snoreTimes,
    stopTimes: sum("stopTimes"),
    moveTimes: sum("moveTimes"),
    snoreMinutes: asNumber(told.snoreMinutes) ?? Math.max(0, minutes),
  };
}

/** One night as a snore pillow counted it, and the pieces in which it tells it. */
export interface SnoredNight extends ReturnType<typeof count> {
  nightDate: NightDate;
  /** Until when it has counted. */
  endMs: number;
  reports: JsonRecord[];
}

/**
 * The nights that a reading of the pillow tells of, the newest first: the reading's own counts are of that one. What has
 * no time ended with the reading.
 */
export function snoredNights({ timestamp, extra }: Pick<SensorData, "timestamp" | "extra">): SnoredNight[] {
  const now = timestamp || Date.now();
  const reports = (asArray(extra?.reports) ?? []).map((report) => asRecord(report) ?? {});
  const nights = new Map<NightDate, { endMs: number; reports: JsonRecord[] }>();
  for (const report of reports) {
    const endMs = endOf(report) ?? now;
    const nightDate = nightOf(endMs);
    const night = nights.get(nightDate) ?? { endMs, reports: [] };
    nights.set(nightDate, { endMs: Math.max(endMs, night.endMs), reports: [...night.reports, report] });
  }
  if (!nights.size) nights.set(nightOf(now), { endMs: now, reports });
  return [...nights]
    .sort(([a], [b]) => (a < b ? 1 : -1))
    .map(([nightDate, night], age) => ({ nightDate, ...night, ...count(night.reports, age === 0 ? extra : {}) }));
}
