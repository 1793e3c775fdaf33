/*
 * Defines the vocabulary of the trend diagnosis and the shapes built from it. A diagnosis bundles
 * a card with three lists of options, whose right answers agree with the user's own card in the
 * full branch and with the sample card otherwise. The pattern, dimension and lever names also
 * serve as keys of the label tables.
 */
import type { WeeklyNarrative } from "@/features/mind/insights/weeklyNarrative";
import type { SleepRecord } from "@/features/nights/sleep/types";

export type TrendPattern =
  "insufficient_data" | "steady" | "weekend_effect" | "rollercoaster" | "slipping" | "sprint_crash" | "early_night";

export type TrendDimension = "score" | "duration" | "deep_ratio" | "latency" | "awakenings" | "bedtime_regularity";

export type TrendLever =
  | "fixed_bedtime"
  | "breath_before_sleep"
  | "no_phone_in_bed"
  | "sound_masking"
  | "wake_protocol"
  | "morning_light_anchor"
  | "keep_monitoring";

export type TrendMetric = "score" | "latency" | "awakenings" | "deep_ratio";
/**
 * Chosen by the number of scored nights: "full" from five, "preview" for three or four, "seed"
 * below that.
 */
export type TrendBranch = "full" | "preview" | "seed";

export interface TrendNight {
  date: string;
  score: SleepRecord["score"];
  why: string;
}

/** What a week of nights looks like, what drags it, and the one habit to change. */
export interface TrendDiagnosisCard {
  /**
   * Identifies the card in the confirmed list, and by its prefix marks a practice card.
   */
  id: string;
  /**
   * Compared as text to find the latest card, so it needs the form 2026-06-10, with leading zeros.
   */
  nightDate: string;
  season: number;
  episodeIndex: number;
  branch: TrendBranch;
  pattern: TrendPattern;
  patternLabel: string;
  shapeOneLiner: string;
  bottleneckDimension: TrendDimension;
  bottleneckLabel: string;
  bottleneckEvidence: string;
  bestNight?: TrendNight;
  worstNight?: TrendNight;
  lever: TrendLever;
  leverLabel: string;
  leverRationale: string;
  verificationMetric: TrendMetric;
  verificationTarget: string;
  verificationWindowNights: number;
  priorEpisodeCallbacks: readonly string[];
  /**
   * True on the user's own card while nights are too few; confirming clears it.
   */
  pendingActivation: boolean;
  userConfirmedAt?: string;
}

export interface PatternOption {
  id: TrendPattern;
  label: string;
  correct: boolean;
}

export interface BottleneckOption {
  dimension: TrendDimension;
  label: string;
  valueText: string;
  correct: boolean;
}

export interface LeverOption {
  lever: TrendLever;
  label: string;
  description: string;
  recommended: boolean;
}

export interface TrendDiagnosis {
  branch: TrendBranch;
  card: TrendDiagnosisCard;
  /** A card to practise on while the user's own nights are too few. */
  sampleCard?: TrendDiagnosisCard;
  narrative: WeeklyNarrative | null;
  patternOptions: readonly PatternOption[];
  bottleneckOptions: readonly BottleneckOption[];
  leverOptions: readonly LeverOption[];
  /**
   * Left out in the full branch. A preview gives the nights still missing, a seed the whole
   * requirement.
   */
  activationNightsNeeded?: number;
}
