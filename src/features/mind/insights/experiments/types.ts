import type { NightDate } from "@/features/nights/sleep/types";
import type { HomeAdviceDetail, VerificationMetric } from "../advice/types";

export const EXPERIMENT_STATUSES = ["active", "awaiting_data", "completed", "paused_by_plan", "abandoned"] as const;
export type ExperimentStatus = (typeof EXPERIMENT_STATUSES)[number];
export type ExperimentResponse = "done" | "missed" | "not_applicable";

/** A day on which something is tried, and the night that shows what it did. */
export interface ExperimentOpportunity {
  actionDate: string;
  outcomeNightDate: NightDate;
  response?: ExperimentResponse;
  answeredAt?: string;
}

/** One advice, tried for some days and compared with the user's own nights before. */
export interface AdviceExperiment {
  id: string;
  title: string;
  instruction: string;
  source: "report_suggestion" | "home_advice";
  sourceAdviceId?: string;
  lever?: string;
  verificationMetric?: VerificationMetric;
  verificationMetricLabel?: string;
  verificationTarget?: string;
  targetChange?: number;
  baselineText?: string;
  baselineMetricValue?: number;
  baselineMetricUnit?: string;
  baselineMetricSampleSize?: number;
  baselineSourceKey?: string;
  baselineSamples?: { nightDate: NightDate; value: number }[];
  evidenceRefIds?: string[];
  adviceDetailSnapshot?: HomeAdviceDetail;
  targetDays: number;
  startedAt: string;
  timeZone?: string;
  /** Absent in records of early versions. */
  opportunities?: ExperimentOpportunity[];
  completedNights: NightDate[];
  skippedNights: NightDate[];
  status: ExperimentStatus;
  pausedOn?: string;
  baselineAvgScore: number;
  baselineAvgDurationHours: number;
  resultSummary?: string;
  resultSamples?: number;
  resultRevision?: number;
  resultUpdatedAt?: string;
}

/** What the morning check-in asks. */
export interface ExperimentCheckIn {
  experiment: AdviceExperiment;
  opportunity: ExperimentOpportunity;
  question: string;
}
