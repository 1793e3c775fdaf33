import { mean } from "@/core/mean";
import { twoDigits } from "@/core/time";
import {
  analysisMetricValue,
  isUsableAnalysisNight,
  minuteOfDayInZone,
  selectNightWindow,
  sleepClockDifference,
} from "@/features/nights/sleep/nightAnalysis";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";

const LEAST_FOR_SPREAD = 3;
const MORNING_STRESS = ["压力", "焦虑", "紧绷"];

/** A night that counts: beside a phone that hardly moved, nobody knows how he slept. */
export const tellsSleep = (night: SleepNight): boolean =>
  night.lainMinutes === undefined && isUsableAnalysisNight(night);

export const isSelfReported = ({ primarySource }: SleepNight): boolean => primarySource === "user_self_report";

/** The rounded mean, or null of nothing. */
export const meanOf = (values: readonly number[]): number | null => (values.length ? Math.round(mean(values)) : null);

export const valuesOf = (nights: readonly SleepNight[], metric: Parameters<typeof analysisMetricValue>[1]): number[] =>
  nights.map((night) => analysisMetricValue(night, metric)).filter((value) => value !== null);

/** 45分钟, 7小时, 6小时5分 */
export function durationText(minutes: number): string {
  const whole = Math.max(0, Math.round(minutes));
  const [hours, rest] = [Math.floor(whole / 60), whole % 60];
  if (!hours) return `${rest}分钟`;
  return rest ? `${hours}小时${rest}分` : `${hours}小时`;
}

/** HH:MM of any count of minutes, also beyond midnight. */
export function clockText(minutes: number): string {
  const minute = ((Math.round(minutes) % 1440) + 1440) % 1440;
  return [Math.floor(minute / 60), minute % 60].map(twoDigits).join(":");
}

const minuteOf = (at: number | undefined, { timezone }: SleepNight): number | null =>
  at === undefined ? null : minuteOfDayInZone(at, timezone);
export const bedtimeMinute = (night: SleepNight) => minuteOf(night.sleepStartTimeMs, night);
export const wakeMinute = (night: SleepNight) => minuteOf(night.sleepEndTimeMs, night);

export const bedtimesOf = (nights: readonly SleepNight[]): number[] =>
  nights.map(bedtimeMinute).filter((minute) => minute !== null);

/** How far clock times lie apart (standard deviation); 23:50 and 00:10 are neighbours, and so are 11:50 and 12:10. */
export function clockSpread(minutes: readonly number[]): number | null {
  const [first] = minutes;
  if (first === undefined || minutes.length < LEAST_FOR_SPREAD) return null;
  const distances = minutes.map((minute) => sleepClockDifference(minute, first));
  const middle = mean(distances);
  return Math.sqrt(mean(distances.map((value) => (value - middle) ** 2)));
}

const DAY = [6 * 60, 18 * 60] as const;

/** Most of these nights were days: shift workers go to bed when others get up. */
export function sleepsByDay(nights: readonly SleepNight[]): boolean {
  const bedtimes = bedtimesOf(nights);
  return bedtimes.filter((minute) => minute >= DAY[0] && minute < DAY[1]).length * 2 > bedtimes.length;
}

/** The mean of the naps that were told. */
export const reportedNapAverage = (nights: readonly SleepNight[]): number | null =>
  meanOf(nights.flatMap(({ napMinutes: nap }) => (nap !== undefined && Number.isFinite(nap) && nap >= 0 ? [nap] : [])));

export const hasReportedAfternoonCaffeine = (nights: readonly SleepNight[]): boolean =>
  nights.some(({ caffeineAfter14 }) => caffeineAfter14 === true);

export const countStressedMornings = (nights: readonly SleepNight[]): number =>
  nights.filter(({ morningTags = [] }) => morningTags.some((tag) => MORNING_STRESS.some((word) => tag.includes(word))))
    .length;

export const weekUntil = (nights: readonly SleepNight[], nightDate: NightDate): SleepNight[] =>
  selectNightWindow(nights, nightDate, 7);
