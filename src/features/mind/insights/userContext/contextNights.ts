/*
 * Picks the nights worth counting and reduces them to means and summaries. Every window goes
 * through `validNights` first, so unmeasured nights neither take up a place nor enter a mean.
 */
import { mean } from "@/core/mean";
import { watchedMinutes } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import type { ContextNightSummary, ContextWindowStats } from "./types";

/** The nights that something measured or somebody timed, oldest first. */
export const validNights = (nights: readonly SleepNight[]): SleepNight[] =>
  nights.filter((night) => watchedMinutes(night) > 0).sort((a, b) => (a.nightDate < b.nightDate ? -1 : 1));

/**
 * Gives fewer nights when fewer are valid. `count` must be above 0, since `slice(-0)` would keep
 * them all.
 */
export const pickNightsWindow = (nights: readonly SleepNight[], count: number): SleepNight[] =>
  validNights(nights).slice(-count);

/** The rounded mean of what was measured at all; null when nothing was. */
export function meanOf(values: readonly (number | undefined)[]): number | null {
  // Zero is a measurement, while undefined and negative values are not: 0, 20 and undefined give
  // 10.
  const measured = values.filter((value) => value !== undefined && value >= 0) as number[];
  if (!measured.length) return null;
  return Math.round(mean(measured));
}

export function aggregateWindow(nights: readonly SleepNight[], count: number): ContextWindowStats {
  const picked = pickNightsWindow(nights, count);
  // The window is cut before the nights with a duration are counted, so `nights` can be lower than
  // `count` although older nights exist.
  return {
    nights: picked.filter(({ durationMinutes }) => durationMinutes).length,
    avgDurationMin: meanOf(picked.map(({ durationMinutes }) => durationMinutes)),
    avgScore: meanOf(picked.map(({ score }) => score)),
    avgLatencyMin: meanOf(picked.map(({ latencyMinutes }) => latencyMinutes)),
  };
}

export function summarizeNight(night: SleepNight): ContextNightSummary {
  const { nightDate, score, durationMinutes, lainMinutes, deepMinutes, remMinutes } = night;
  const { latencyMinutes, primarySource } = night;
  // A check-in is enough to mark the night as estimated, even when a device is its primary source.
  const subjectiveEstimated = primarySource === "user_self_report" || Boolean(night.checkInAt);
  return {
    nightDate,
    score,
    durationMinutes,
    lainMinutes,
    deepMinutes,
    remMinutes,
    latencyMinutes,
    primarySource,
    subjectiveEstimated,
  };
}
