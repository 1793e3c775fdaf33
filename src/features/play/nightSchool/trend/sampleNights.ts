/*
 * Supplies a fixed week of invented nights, built by a positional helper into sleep records marked
 * as samples.
 */
import type { SleepRecord } from "@/features/nights/sleep/types";

/**
 * Everything after the date is a plain number, so swapped arguments would still compile. Duration
 * is in hours, latency in minutes, and both ratios are fractions of 1.
 */
const night = (
  date: string,
  score: number,
  duration: number,
  deepRatio: number,
  remRatio: number,
  heartRate: number,
  latency: number,
  awakenings: number,
): SleepRecord => ({
  date,
  nightDate: `2026-${date}`,
  comparisonSource: "sample",
  metricAvailability: { duration: true, score: true, deepRatio: true },
  score,
  duration,
  deepRatio,
  remRatio,
  heartRate,
  latency,
  awakenings,
});

/** Nights to practise on while the user's own are too few. */
export const SAMPLE_EP6_RECORDS: readonly SleepRecord[] = [
  night("06-18", 80, 7.4, 0.25, 0.22, 58, 28, 0),
  night("06-19", 74, 7, 0.22, 0.2, 59, 38, 1),
  night("06-20", 72, 6.9, 0.21, 0.19, 60, 41, 1),
  night("06-21", 76, 7.1, 0.23, 0.21, 58, 36, 1),
  night("06-22", 73, 7, 0.22, 0.2, 61, 39, 2),
  night("06-23", 60, 5.1, 0.16, 0.17, 63, 50, 2),
  night("06-24", 57, 4.9, 0.15, 0.16, 64, 52, 3),
];
