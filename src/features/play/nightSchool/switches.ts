import { twoDigits } from "@/core/time";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { isNightSchoolDebugAlwaysOpenSync } from "./preferences";

/** Energy for a class, and on top of it for the last class of a season. */
export const NIGHT_SCHOOL_DAILY_REWARD = 10;
export const NIGHT_SCHOOL_GRADUATION_BONUS = 10;

export const NIGHT_SCHOOL_SEGMENT_LABELS = {
  cold_open: "冷开场",
  data_beat: "你的昨夜",
  main_lesson: "今日课",
  class_corner: "同班一角",
  homework: "今晚练",
  ceremony: "熄灯典礼",
  stinger: "明晚预告",
} as const;
export type NightSchoolSegmentId = keyof typeof NIGHT_SCHOOL_SEGMENT_LABELS;

export const NIGHT_SCHOOL_SEGMENT_ORDER: readonly NightSchoolSegmentId[] = [
  "cold_open",
  "data_beat",
  "main_lesson",
  "class_corner",
  "homework",
  "ceremony",
  "stinger",
];
/** A class with an experiment has no class corner and ends with the lights going out. */
export const NIGHT_LAB_SEGMENT_ORDER: readonly NightSchoolSegmentId[] = [
  "cold_open",
  "data_beat",
  "main_lesson",
  "homework",
  "stinger",
  "ceremony",
];

export function nightSchoolPlaybackOrder(episode: {
  segments: readonly { id: NightSchoolSegmentId }[];
  nightLab?: unknown;
}): NightSchoolSegmentId[] {
  const order = episode.nightLab ? NIGHT_LAB_SEGMENT_ORDER : NIGHT_SCHOOL_SEGMENT_ORDER;
  return order.filter((wanted) => episode.segments.some(({ id }) => id === wanted));
}

/** The doors stand open in the evening and over midnight, by the phone's own clock. */
export const NIGHT_SCHOOL_OPEN_HOUR = 20;
export const NIGHT_SCHOOL_CLOSE_HOUR = 1;
const PUNCTUAL_MINUTES = 30;

export function isNightSchoolWindowOpen(now = new Date()): boolean {
  const hour = now.getHours();
  return isNightSchoolDebugAlwaysOpenSync() || hour >= NIGHT_SCHOOL_OPEN_HOUR || hour < NIGHT_SCHOOL_CLOSE_HOUR;
}

/** Whether somebody who comes now is punctual; never while a developer keeps the doors open. */
export const isNightSchoolPunctualWindow = (now = new Date()): boolean =>
  !isNightSchoolDebugAlwaysOpenSync() &&
  now.getHours() === NIGHT_SCHOOL_OPEN_HOUR &&
  now.getMinutes() < PUNCTUAL_MINUTES;

export function getMsUntilNightSchoolOpen(now = new Date()): number {
  return isNightSchoolWindowOpen(now) ? 0 : new Date(now).setHours(NIGHT_SCHOOL_OPEN_HOUR, 0, 0, 0) - now.getTime();
}

/** 2:05:09, 5:09 or 0:00. */
export function formatCountdown(ms: number): string {
  const seconds = Math.ceil(ms / 1000);
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor((seconds % 3600) / 60)];
  return `${hours > 0 ? `${hours}:${twoDigits(minutes)}` : minutes}:${twoDigits(seconds % 60)}`;
}

export const isProphecyRevealMorning = (now = new Date()): boolean => now.getHours() >= 5 && now.getHours() <= 11;

/** The phone's calendar date: after midnight it is the next one, though the evening's doors still stand open. */
export const tonightNightDate = (now = new Date()): string => getNightDateFromDate(now.getTime());
