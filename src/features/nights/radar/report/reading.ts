/*
 * Holds the place where a reader that puts a radar period's figures into words plugs in, so those
 * who ask for a reading need not know who writes it.
 */
import type { SafetyNight } from "@/features/nights/sleepSafety/sleepSafety";
import type { SleepStageKey } from "@/features/nights/sleepWording/format";
import type { RadarReportPeriod } from "./reportTrends";

export interface RadarReading {
  overview: string;
  stageInsights: { key: SleepStageKey; text: string }[];
  conclusion: string;
  recommendations: string[];
  summary: string;
}

export interface RadarReadingRequest {
  period: RadarReportPeriod;
  summary: string;
  vendorHints?: string[];
  vendorPrograms?: string[];
  /** The nights that the words are checked against. */
  nights: SafetyNight[];
}

type Reader = (request: RadarReadingRequest) => Promise<RadarReading>;
/**
 * One at a time: a later registration replaces the earlier.
 */
let reader: Reader | undefined;

/** Whoever can put figures into words joins here. */
export function registerRadarReader(read: Reader): void {
  reader = read;
}
/**
 * Null as long as nobody has registered; a reader that fails makes this fail too.
 */
export const readRadarNights = async (request: RadarReadingRequest): Promise<RadarReading | null> =>
  (await reader?.(request)) ?? null;
