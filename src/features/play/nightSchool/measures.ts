/*
 * Reads measures out of sleep records and drops what counts as not measured, so that lists and
 * means can rest on known values. measuredValue makes that decision for both list functions.
 */
import { mean } from "@/core/mean";
import type { SleepRecord } from "@/features/nights/sleep/types";

export type NightMeasure = "score" | "duration" | "deepRatio" | "latency" | "awakenings";

/** Undefined where nobody measured it: a row of a night holds zeros for what its device doesn't know. */
export function measuredValue(record: SleepRecord, measure: NightMeasure): number | undefined {
  const value = record[measure];
  const known: Partial<Record<NightMeasure, boolean>> = record.metricAvailability ?? {};
  // A score or duration must be above zero, but 0 awakenings stays a real value unless
  // metricAvailability says false.
  const isNone = (measure === "score" || measure === "duration") && !(Number(value) > 0);
  return known[measure] === false || isNone || !Number.isFinite(value) ? undefined : value;
}

export const measuredValues = (records: readonly SleepRecord[], measure: NightMeasure): number[] =>
  records.map((record) => measuredValue(record, measure)).filter((value) => value !== undefined);

export const scoredNights = (records: readonly SleepRecord[]): SleepRecord[] =>
  records.filter((record) => measuredValue(record, "score") !== undefined);

/**
 * An empty list gives undefined, so callers must handle that before calculating.
 */
export const meanOf = (values: readonly number[]): number | undefined => (values.length ? mean(values) : undefined);

/** One decimal at most: 1.4, or 2. */
export const shortNumber = (value: number): string => String(Math.round(value * 10) / 10);
