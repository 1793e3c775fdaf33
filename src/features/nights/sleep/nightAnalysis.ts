import { civilDaysBetween, DAY_MS, HOUR_MS, isCivilDate, MINUTE_MS, shiftCivilDate, utcDate } from "@/core/time";
import { effectiveSleepDurationMinutes } from "./sleepMinutes";
import type { FieldRef, NightDate, SleepNight, StageMetric, StoredNight } from "./types";

export const SLEEP_BUSINESS_ZONE = "Asia/Shanghai";
const COVERAGE_FLOOR = 0.9;
const SHORT_NIGHT_MINUTES = 30;
const SHORT_NIGHT_LEAST_SPAN = 120;
const TOLERANCE_MINUTES = 3;
const ACTIVITY_MARGIN_MS = 2 * HOUR_MS;
const OBJECTIVE_SOURCES = ["device_sleep", "phone_motion", "device_radar_report", "device_pillow_ble"];

export type AnalysisNightState = "missing" | "self_report" | "fragment" | "complete";

export type AnalysisMetric =
  | "duration"
  | "latency"
  | "awakenings"
  | "score"
  | "heart"
  | "breath"
  | "snore"
  | "breathEvents"
  | "deep"
  | "light"
  | "rem"
  | "wake";

export const addCivilDays = shiftCivilDate;

export const civilDayDistance = (from: string, to: string): number =>
  isCivilDate(from) && isCivilDate(to) ? civilDaysBetween(from, to) : Number.NaN;

export const isAdjacentNightDate = (earlier: string, later: string): boolean => civilDayDistance(earlier, later) === 1;

type Night = SleepNight | StoredNight;

/** How long a source watched somebody asleep or, where it can't tell that, at least lie there. */
export const watchedMinutes = (night: Night): number =>
  ("lainMinutes" in night ? night.lainMinutes : undefined) ?? effectiveSleepDurationMinutes(night);

/** Minutes from start to end, or null when the two times do not frame one night. */
function validSpanMinutes({ sleepStartTimeMs: start, sleepEndTimeMs: end }: Night): number | null {
  if (start === undefined || end === undefined || !Number.isFinite(start) || !Number.isFinite(end)) return null;
  return start > 0 && end > start && end - start <= DAY_MS ? (end - start) / MINUTE_MS : null;
}

/** True when a source says itself that it missed a part of the night; `coverage`: the share of the time with readings. */
export const isPartlySeen = (
  stages: Pick<FieldRef, "mainSleep" | "sessionClosed"> | undefined,
  coverage: number | undefined,
): boolean =>
  stages?.mainSleep === false ||
  stages?.sessionClosed === false ||
  (coverage !== undefined && !(coverage >= COVERAGE_FLOOR && coverage <= 1));

/** A snore pillow counts all night and knows nothing of sleep: there is no half of it that could be completed. */
export const isOnlyHeard = (night: Night): boolean =>
  night.primarySource !== "user_self_report" &&
  watchedMinutes(night) === 0 &&
  night.fieldSources?.snore !== undefined &&
  night.fieldSources.sleepStages === undefined;

/** Whether a night is whole enough to be compared with others. */
export function getAnalysisNightState(night: Night | null | undefined): AnalysisNightState {
  if (!night || !isCivilDate(night.nightDate)) return "missing";
  if (night.primarySource === "user_self_report") return "self_report";
  if (!OBJECTIVE_SOURCES.includes(night.primarySource)) return "fragment";

  const duration = watchedMinutes(night);
  const stages = night.fieldSources?.sleepStages;
  if (isOnlyHeard(night)) return "missing";
  const coverage = stages?.observationWindow?.coverage;
  if (isPartlySeen(stages, coverage)) return "fragment";

  const span = validSpanMinutes(night);
  const hasTimes = night.sleepStartTimeMs !== undefined && night.sleepEndTimeMs !== undefined;
  if (hasTimes && (span === null || duration > span + TOLERANCE_MINUTES)) return "fragment";
  if (duration >= SHORT_NIGHT_MINUTES) return "complete";

  // A short night counts only when the device watched it from end to end.
  if (span === null || getAnalysisSourceKey(night) === null) return "fragment";
  if (stages?.mainSleep && stages.sessionClosed && coverage !== undefined) return "complete";
  const isWatched =
    stages?.recordedMetrics?.includes("awakeMinutes") &&
    span >= SHORT_NIGHT_LEAST_SPAN &&
    Math.abs(duration + (night.awakeMinutes ?? 0) - span) <= TOLERANCE_MINUTES;
  return isWatched ? "complete" : "fragment";
}

export function isUsableAnalysisNight(night: Night): boolean {
  const state = getAnalysisNightState(night);
  return state === "complete" || state === "self_report";
}

/** Only nights with the same key are compared in a trend; null compares with nothing. */
export function getAnalysisSourceKey(night: Night, metric?: "heart" | "breath"): string | null {
  const { sleepStages: stages, vitals, breathRate } = night.fieldSources ?? {};
  if (metric) {
    const ref = metric === "breath" ? (breathRate ?? vitals) : vitals;
    return ref?.adapterId && ref.deviceId ? `${ref.adapterId}:${ref.deviceId}:${ref.algorithmVersion ?? ""}` : null;
  }
  const version = stages?.algorithmVersion ?? "";
  if (night.primarySource === "user_self_report" || night.primarySource === "phone_motion") {
    return `${night.primarySource}:${version}`;
  }
  const only = night.contributingDevices?.length === 1 ? night.contributingDevices[0] : undefined;
  const device = stages?.adapterId && stages.deviceId ? `${stages.adapterId}:${stages.deviceId}` : only;
  return device ? `${night.primarySource}:${device}:${version}` : null;
}

const notNegative = (value: number | undefined) =>
  value !== undefined && Number.isFinite(value) && value >= 0 ? value : null;
const positive = (value: number | undefined) => notNegative(value) || null;

const STAGE_FIELDS: Record<"deep" | "light" | "rem" | "wake", StageMetric> = {
  deep: "deepMinutes",
  light: "lightMinutes",
  rem: "remMinutes",
  wake: "awakeMinutes",
};

export const hasToldStages = ({ deepMinutes, lightMinutes, remMinutes }: SleepNight): boolean =>
  (deepMinutes ?? lightMinutes ?? remMinutes) !== undefined;

export function analysisMetricValue(night: SleepNight, metric: AnalysisMetric): number | null {
  if (!isUsableAnalysisNight(night)) return null;
  const isSelfReport = night.primarySource === "user_self_report";
  if (metric === "duration") {
    const duration = effectiveSleepDurationMinutes(night);
    return night.durationMinutes === undefined || (isSelfReport && duration === 0) ? null : duration;
  }
  if (metric === "latency") return notNegative(night.latencyMinutes);
  if (metric === "awakenings") return notNegative(night.awakenings);
  // The one thing of such a night that only a device can have told.
  if (metric === "breathEvents") return notNegative(night.suspectedBreathEvents);
  if (isSelfReport) return null;
  switch (metric) {
    case "score":
      return night.score ?? null;
    case "heart":
      return positive(night.avgHeartRate);
    case "breath":
      return positive(night.avgBreathRate);
    case "snore":
      return notNegative(night.snoreMinutes);
    default:
      return hasToldStages(night) ? (night[STAGE_FIELDS[metric]] ?? null) : null;
  }
}

/** The nights of the `size` civil days that end with `endDate`, one for each date, oldest first. */
export function selectNightWindow<T extends { nightDate: NightDate }>(
  nights: readonly T[],
  endDate: string,
  size: number,
): T[] {
  const byDate = new Map<NightDate, T>();
  for (const night of nights) {
    const distance = civilDayDistance(night.nightDate, endDate);
    if (distance >= 0 && distance < size) byDate.set(night.nightDate, night);
  }
  return [...byDate.values()].sort(byNightDate);
}

export const byNightDate = (a: { nightDate: NightDate }, b: { nightDate: NightDate }): number =>
  a.nightDate < b.nightDate ? -1 : a.nightDate > b.nightDate ? 1 : 0;

export const latestNightDate = (nights: readonly SleepNight[]): NightDate | undefined =>
  nights
    .map(({ nightDate }) => nightDate)
    .filter(isCivilDate)
    .sort()
    .at(-1);

export function median(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  const middle = sorted.length / 2;
  const upper = sorted[Math.floor(middle)] ?? Number.NaN;
  return Number.isInteger(middle) ? ((sorted[middle - 1] ?? Number.NaN) + upper) / 2 : upper;
}

const clocks = new Map<string | undefined, Intl.DateTimeFormat>();

/** The wall clock of a zone, read as if it were UTC; throws for an unknown zone. */
function wallClockMs(at: number, zone: string | undefined): number {
  let clock = clocks.get(zone);
  if (!clock) {
    clock = new Intl.DateTimeFormat("en-US", {
      timeZone: zone,
      hourCycle: "h23",
      year: "numeric",
      month: "numeric",
      day: "numeric",
      hour: "numeric",
      minute: "numeric",
    });
    clocks.set(zone, clock);
  }
  const parts = Object.fromEntries(clock.formatToParts(at).map(({ type, value }) => [type, Number(value)]));
  return Date.UTC(parts.year ?? 0, (parts.month ?? 1) - 1, parts.day, parts.hour, parts.minute);
}

export function minuteOfDayInZone(at: number, zone?: string): number | null {
  try {
    const minute = (wallClockMs(at, zone) % DAY_MS) / MINUTE_MS;
    return Number.isFinite(minute) ? minute : null;
  } catch {
    return null;
  }
}

/** The date on a zone's calendar, or null for an unknown zone. */
export function dateInZone(at: number, zone: string): string | null {
  try {
    return utcDate(wallClockMs(at, zone));
  } catch {
    return null;
  }
}

/** How much later a is than b on the clock face, from −720 to 719. */
export const sleepClockDifference = (a: number, b: number): number => ((a - b + 2160) % 1440) - 720;

/** The moment at which a zone's clock shows this date and hour. */
function momentInZone(date: string, hour: number, zone: string): number {
  const wanted = Date.parse(`${date}T00:00:00Z`) + hour * HOUR_MS;
  let at = wanted;
  for (let shift = 0; shift < 3; shift++) {
    const difference = wanted - wallClockMs(at, zone);
    if (!difference) break;
    at += difference;
  }
  return at;
}

/** The time around a night in which what the user did may have touched it. */
export function activityWindowForAnalysisNight(night: Night): { startMs: number; endMs: number } {
  if (validSpanMinutes(night) !== null) {
    return {
      startMs: (night.sleepStartTimeMs ?? 0) - ACTIVITY_MARGIN_MS,
      endMs: (night.sleepEndTimeMs ?? 0) + ACTIVITY_MARGIN_MS,
    };
  }
  if (!isCivilDate(night.nightDate)) return { startMs: Number.NaN, endMs: Number.NaN };
  const isKnownZone = night.timezone && minuteOfDayInZone(0, night.timezone) !== null;
  const zone = isKnownZone ? night.timezone : SLEEP_BUSINESS_ZONE;
  return {
    startMs: momentInZone(addCivilDays(night.nightDate, -1), 18, zone),
    endMs: momentInZone(night.nightDate, 12, zone),
  };
}
