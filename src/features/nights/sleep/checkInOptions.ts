/*
 * Holds the fixed choices for the check-in's mood, bedtime, nap and morning tag answers, and two
 * formatters that turn a stored mood or bedtime value back into its label.
 */
import type { BedtimeBucket } from "./types";

export const MOOD_OPTIONS = [
  { value: 1, emoji: "😫", label: "很差" },
  { value: 2, emoji: "😐", label: "一般" },
  { value: 3, emoji: "🙂", label: "还行" },
  { value: 4, emoji: "😊", label: "很好" },
] as const;

export const BEDTIME_OPTIONS: readonly { value: BedtimeBucket; label: string }[] = [
  { value: "before_23", label: "23:00 前" },
  { value: "23_01", label: "23:00–01:00" },
  { value: "after_01", label: "01:00 后" },
];

export const MORNING_TAG_OPTIONS = ["累", "清醒", "做梦多", "易醒", "脑子转", "睡不够", "睡得沉"] as const;

export const NAP_OPTIONS = [
  { value: 0, label: "没午睡" },
  { value: 15, label: "约 15 分钟" },
  { value: 30, label: "约 30 分钟" },
  { value: 45, label: "45 分钟以上" },
] as const;

/**
 * A value that isn't in the list is shown as it is: 4 gives "很好", 5 gives "5".
 */
export const formatMoodLabel = (mood: number): string =>
  MOOD_OPTIONS.find(({ value }) => value === mood)?.label ?? String(mood);
export const formatBedtimeLabel = (bucket: string): string =>
  BEDTIME_OPTIONS.find(({ value }) => value === bucket)?.label ?? bucket;
