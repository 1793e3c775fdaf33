import type { SafetyNight } from "@/features/nights/sleepSafety/sleepSafety";
import type { AiChatResult } from "./types";

export type RadarPeriod = "day" | "week" | "month";
export type RadarStageKey = "deep" | "light" | "rem" | "wake";

export interface RadarSleepAdviceRequest {
  period: RadarPeriod;
  /** The period's figures in words. */
  summary: string;
  vendorHints?: string[];
  vendorPrograms?: string[];
  /** The nights themselves: the words alone don't say how long they were. */
  nights?: SafetyNight[];
}

export interface RadarSleepAdvice {
  overview: string;
  stageInsights: { key: RadarStageKey; text: string }[];
  conclusion: string;
  recommendations: string[];
  summary: string;
}

export interface RadarSleepAdviceResult extends AiChatResult {
  parsed: RadarSleepAdvice;
}
