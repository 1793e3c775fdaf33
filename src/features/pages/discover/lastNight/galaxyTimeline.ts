/*
 * Makes a short list of the latest nights, each with a label, a headline and whether it was
 * published. The nights must come in oldest first, since the last `count` of them are taken and
 * then reversed. The slice is a new array, so the reversal leaves the caller's own as it was.
 */
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import { getWeatherMeta } from "@/features/nights/sleepWording/sleepWeather";
import type { PublishedNight } from "@/features/play/social/nights/publishedNights";

export interface GalaxyTimelineEntry {
  nightDate: NightDate;
  label: string;
  /** Score and duration only where they were measured. */
  score?: number;
  durationLabel?: string;
  published: boolean;
  headline: string;
}

/**
 * `as const` keeps the literal types that the options of Intl.DateTimeFormat ask for.
 */
const day = { month: "short", day: "numeric", weekday: "short" } as const;
const thisYears = new Intl.DateTimeFormat("zh-CN", day);
const olderOnes = new Intl.DateTimeFormat("zh-CN", { year: "numeric", ...day });

/** 3月5日周四, with its year when that is another one than last night's. */
function labelOf(nightDate: NightDate, lastNight: NightDate): string {
  // A date alone would be read as midnight UTC, which is still the day before to the west of it.
  // With a time it is read as local, and noon stays clear of clock changes around midnight.
  const noon = new Date(`${nightDate}T12:00:00`);
  // Formatting an invalid date would throw, so the raw text is shown instead.
  if (Number.isNaN(noon.getTime())) return nightDate;
  return (nightDate.slice(0, 4) === lastNight.slice(0, 4) ? thisYears : olderOnes).format(noon);
}

/** The newest nights first. */
export const buildGalaxyTimeline = (
  nights: readonly SleepNight[],
  shared: readonly PublishedNight[],
  lastNight: NightDate,
  count = 8,
): GalaxyTimelineEntry[] =>
  nights
    .slice(-count)
    .reverse()
    .map((night) => {
      const record = sleepNightToRecord(night);
      // An unmeasured figure is left out as a key, not set to 0.
      const { metricAvailability: has, nightDate } = record;
      return {
        nightDate,
        label: labelOf(nightDate, lastNight),
        ...(has.score && { score: record.score }),
        ...(has.duration && { durationLabel: formatSleepDuration(record.duration) }),
        published: shared.some((one) => one.nightDate === nightDate),
        headline: getWeatherMeta(record, lastNight).headline,
      };
    });
