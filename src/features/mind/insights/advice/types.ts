import type { ReportInsight } from "@/features/mind/ai/reportTypes";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";

export type VerificationMetric =
  | "duration"
  | "latency"
  | "bedtime_regularity"
  | "deep_ratio"
  | "subjective_energy"
  | "breath_events"
  | "data_completeness";

export type AdviceAction =
  | "companion_plan"
  | "meditation"
  | "sound_player"
  | "sleep_monitor"
  | "morning_checkin"
  | "expert_consultation"
  | "report";

/** One piece of advice, worded for this user and this night. */
export interface HomeAdvice {
  id: string;
  evidence: string;
  title: string;
  reason: string;
  action: AdviceAction;
  ctaLabel: string;
  illustrationTheme: string;
  screenCutoffMinutes?: number;
}

export interface AdviceStep {
  id: string;
  when: string;
  title: string;
  detail: string;
  durationMinutes?: number;
}

export interface AdviceVerification {
  metric: VerificationMetric;
  metricLabel: string;
  target: string;
  windowNights: number;
}

/** A published source. */
export interface HomeAdviceEvidence {
  id: string;
  title: string;
  organization: string;
  publication: string;
  year: number;
  evidenceType:
    | "consensus"
    | "clinical_guideline"
    | "systematic_review"
    | "randomized_trial"
    | "peer_reviewed_review"
    | "observational_study";
  strength: "consensus" | "strong" | "supportive" | "limited";
  doi: string;
  url: string;
  population: string;
  takeaway: string;
  limitation: string;
}

export interface BreathingSignal {
  nightDate: NightDate;
  events: number;
  matchingNights: number;
}

/** How much earlier this user could go to bed, from his own nights. */
export interface PersonalizedDose {
  targetDurationMin: number;
  targetDurationLabel: string;
  /** Minutes after midnight; below 0 or from 1440 on when the nights lie on both sides of it. */
  usualBedtimeMinutes: number | null;
  usualWakeMinutes: number | null;
  adjustBedtimeMin: number;
  suggestedBedtimeMinutes: number | null;
  suggestedBedtimeLabel: string;
  pace: "gentle" | "standard";
  verificationTarget: string;
}

/** What an advice is worded from. */
export interface HomeAdviceContext {
  /** The usable nights of the week, oldest first. */
  nights: SleepNight[];
  /** 0 for fewer than three values. */
  averageDuration: number;
  /** How many nights that average is of. */
  durationNights: number;
  /** They were short because the user lay awake, and not for want of time. */
  liesAwake: boolean;
  averageLatency?: number;
  bedtimeVariation?: number;
  breathingSignal?: BreathingSignal;
  stressNights: number;
  reportedCaffeineAfter14: boolean;
  averageNapMinutes?: number;
  dose?: PersonalizedDose | null;
  screenCutoffMinutes?: number;
}

export interface HomeAdviceKnowledgeEntry {
  id: string;
  topic: string;
  /** The higher one wins; no two are alike. */
  priority: number;
  evidenceBasis: string;
  contraindications: string[];
  /** The habit that is changed. */
  lever: string;
  evidenceRefIds: string[];
  steps: AdviceStep[];
  verification: AdviceVerification;
  resolve(context: HomeAdviceContext): Omit<HomeAdvice, "id"> | null;
}

export interface ExperimentDesign {
  singleVariable: string;
  holdConstant: string[];
  metric: VerificationMetric;
  metricLabel: string;
  successCriteria: string;
  nightlyCheckQuestion?: string;
  windowNights: number;
  targetChange: number;
}

export interface AdviceReasoningEnrichment {
  chatStressStreakNights?: number;
  correlationHints?: string[];
  chatStressHints?: string[];
}

export interface DurationAttribution {
  /** Below 0 for a shorter night. */
  totalDeltaMin: number;
  latencyContributionMin: number;
  wakeContributionMin: number;
  earlyWakeContributionMin: number;
  primaryDriver: "latency" | "wake" | "early_wake" | "mixed" | "unknown";
  confidence: "high" | "medium";
  summaryLine: string;
}

export interface RegularityAttribution {
  weekdayAvgMin: number | null;
  weekendAvgMin: number | null;
  weekdayNights: number;
  weekendNights: number;
  pattern: "weekday_short_weekend_catchup" | "weekend_short" | "irregular" | "stable" | "insufficient_data";
  summaryLine: string;
}

export interface ContextSignals {
  stressStreakNights: number;
  averageNapMinutes: number | null;
  reportedCaffeineAfter14: boolean;
  lateScreenLikely: boolean;
  subjectiveEstimated: boolean;
  deviceObjective: boolean;
  correlationHints: string[];
  chatStressHints: string[];
}

/** What the advice leaves aside this time. */
export interface AdviceExclusion {
  id: string;
  text: string;
  priority: number;
}

/** How last night differs from the user's own. */
export interface AdviceReasoningPack {
  nightDate: NightDate;
  focusKey: ReportInsight["focusKey"];
  duration: DurationAttribution | null;
  regularity: RegularityAttribution;
  context: ContextSignals;
  exclusions: AdviceExclusion[];
  factsBlock: string;
  generatedAt: string;
}

export interface AdviceLeverScore {
  adviceId: string;
  lever: string;
  score: number;
  because: string;
  scoreBreakdown: { rule: string; delta: number }[];
}

export interface AdviceLeverSelection {
  primary: AdviceLeverScore;
  alternates: AdviceLeverScore[];
  selectionMode: "rule" | "ai_tiebreak";
}

export interface AdviceDataAnchor {
  id: string;
  label: string;
  value: string;
  sourceLabel: string;
  quality: "objective" | "subjective" | "calculated" | "insufficient";
  comparison?: string;
}

/** Something that the user does, and how the nights with it differ. */
export interface CorrelationInsight {
  id: string;
  headline: string;
  detail: string;
  confidence: string;
}

export interface AdviceReasoningDetail {
  because: string;
  exclusions: string[];
  alternates: { adviceId: string; because: string }[];
}

export interface AdviceHistoryWindow {
  days: 7 | 14 | 30;
  validNights: number;
  objectiveNights: number;
  averageDurationMinutes: number | null;
  averageScore: number | null;
  averageLatencyMinutes: number | null;
}

/** The report's insight as far as an advice shows it. */
export interface AdviceInsightContext {
  deltaTitle: string;
  deltaSub: string;
  focusLabel: string;
  focusInsight: string;
  focusKey: ReportInsight["focusKey"];
  populationYouLabel: string;
  populationNormLabel: string;
  populationNormRange: string;
  populationCaption: string;
  populationFillPct: number;
  vitalsGlance?: string;
}

export interface HomeAdviceDetailInput {
  advice: HomeAdvice;
  lastNight: SleepNight | null;
  nights: readonly SleepNight[];
  insight: ReportInsight | null;
  personalPattern?: CorrelationInsight | null;
  reasoningDetail?: AdviceReasoningDetail | null;
  dose?: PersonalizedDose | null;
  experimentDesign?: ExperimentDesign | null;
  reasoningMode?: string;
  now?: Date;
}

/** The whole record behind an advice. Experiments keep a copy, so its form outlives the app's version. */
export interface HomeAdviceDetail {
  adviceId: string;
  title: string;
  reason: string;
  action: AdviceAction;
  illustrationTheme: string;
  ctaLabel: string;
  lever: string;
  confidence: "high" | "medium" | "low" | "insufficient";
  confidenceLabel: string;
  dataAnchors: AdviceDataAnchor[];
  windows: AdviceHistoryWindow[];
  steps: AdviceStep[];
  verification: AdviceVerification & { baselineText: string };
  evidence: HomeAdviceEvidence[];
  limitations: string[];
  personalPattern?: CorrelationInsight;
  insightContext?: AdviceInsightContext;
  reasoning?: AdviceReasoningDetail;
  dose?: PersonalizedDose;
  experimentDesign?: ExperimentDesign;
  reasoningMode: string;
  observedNightDate?: NightDate;
  protocolVersion: 2;
  screenCutoffMinutes?: number;
  generatedAt: string;
}
