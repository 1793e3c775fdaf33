import { toldNight } from "@/features/nights/sleep/toldNight";
import type { SleepNight, StoredNight } from "@/features/nights/sleep/types";

const MINUTE = 60_000;

interface Slept extends Partial<StoredNight> {
  /** When sleep began, on a Shanghai clock; from noon on it is the evening before. */
  from?: string;
}

/** A night of seven hours from 23:30 on, as a ring tells it and the phone stores it. */
export function storedRingNight(nightDate: string, { from = "23:30", ...over }: Slept = {}): StoredNight {
  const duration = over.durationMinutes ?? 420;
  const latency = over.latencyMinutes ?? 10;
  const morning = Date.parse(`${nightDate}T${from}:00+08:00`);
  const start = from >= "12" ? morning - 1440 * MINUTE : morning;
  return {
    id: nightDate,
    nightDate,
    timezone: "Asia/Shanghai",
    score: 80,
    durationMinutes: duration,
    deepMinutes: 90,
    lightMinutes: duration - 180,
    remMinutes: 90,
    awakeMinutes: 20,
    latencyMinutes: latency,
    sleepStartTimeMs: start,
    sleepEndTimeMs: start + (duration + (over.awakeMinutes ?? 20)) * MINUTE,
    primarySource: "device_sleep",
    confidence: "high",
    fieldSources: {},
    contributingDevices: ["crp-smart-ring:A1"],
    synthesizedAt: "",
    version: 1,
    ...over,
  };
}

/** What somebody without any device told in the morning. */
export const storedCheckInNight = (nightDate: string, over: Partial<StoredNight> = {}): StoredNight => ({
  ...storedRingNight(nightDate, { durationMinutes: 0, awakeMinutes: 0 }),
  score: 0,
  deepMinutes: 0,
  lightMinutes: 0,
  remMinutes: 0,
  latencyMinutes: undefined,
  sleepStartTimeMs: undefined,
  sleepEndTimeMs: undefined,
  primarySource: "user_self_report",
  confidence: "low",
  contributingDevices: [],
  subjectiveMood: 3,
  checkInAt: `${nightDate}T08:00:00+08:00`,
  ...over,
});

export const ringNight = (...slept: Parameters<typeof storedRingNight>): SleepNight =>
  toldNight(storedRingNight(...slept));
export const checkInNight = (...told: Parameters<typeof storedCheckInNight>): SleepNight =>
  toldNight(storedCheckInNight(...told));

/** Nights of June 2026, the last one on the given day. */
export const nightsUntil = (day: number, nights: readonly Slept[]): SleepNight[] =>
  nights.map((over, index) => ringNight(`2026-06-${String(day - nights.length + 1 + index).padStart(2, "0")}`, over));
