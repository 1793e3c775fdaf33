import type { UserFact } from "@/features/mind/memory/facts/types";
import type { NightDate, ObservationSourceKind, SleepNight } from "@/features/nights/sleep/types";
import type { SleepPersona, UserProfile } from "@/features/user/profile/types";

/** Who asks for the picture of the user; it decides how much of it there is. */
export type UserContextScene =
  | "companion_chat"
  | "home_daily"
  | "report_insight"
  | "advice_reasoning"
  | "notification"
  | "agent_tools"
  | "user_profile_ui";

export interface UserContextInput {
  profile: UserProfile;
  sleepPersona: SleepPersona | null;
  lastNight: SleepNight | null;
  recentNights: readonly SleepNight[];
}

export interface CorrelationDetail {
  headline: string;
  confidence: string;
}

/** Everything that a snapshot is made from. */
export interface CollectedContextRaw {
  input: UserContextInput;
  /** Only those that the user lets the AI use. */
  facts: readonly UserFact[];
  correlationDetails: readonly CorrelationDetail[];
  chatStressHints: readonly string[];
  chatStressStreakNights: number;
  activeExperimentTitle: string | null;
}

export interface ContextNightSummary {
  nightDate: NightDate;
  score?: number;
  durationMinutes?: number;
  lainMinutes?: number;
  deepMinutes?: number;
  remMinutes?: number;
  latencyMinutes?: number;
  primarySource: ObservationSourceKind;
  /** At least a part of the night is the user's own estimate. */
  subjectiveEstimated: boolean;
}

/** Means over the last nights that have a duration; null where there was nothing to count. */
export interface ContextWindowStats {
  nights: number;
  avgDurationMin: number | null;
  avgScore: number | null;
  avgLatencyMin: number | null;
}

export interface ContextBehaviors {
  /** `latestLevel`: 0 for a good morning up to 3 for a bad one. */
  stress: { streakNights: number; latestLevel?: number; hints: string[] };
  nap: { avgMinutes7d: number | null; yesterdayMinutes: number | null };
  caffeine: { reportedAfter14Recently: boolean };
  attributions: string[];
  correlations: CorrelationDetail[];
}

export interface ContextPreference {
  factId: string;
  displayText: string;
  salience: number;
  sourceLabel: string;
}

export interface ContextAssertion {
  id: string;
  text: string;
  confidence: "high" | "medium" | "low";
}

/** The one picture of the user that the AI's scenes and the profile page share. */
export interface UserContextSnapshot {
  meta: { version: 2; scene: UserContextScene; generatedAt: string; fingerprint: string };
  identity: { nickname: string; ageRange?: string; mainConcern?: string; personaCompleted: boolean };
  sleep: {
    lastNight: ContextNightSummary | null;
    windows: { d7: ContextWindowStats; d14: ContextWindowStats; d30: ContextWindowStats };
    constraints: string[];
  };
  behaviors: ContextBehaviors;
  preferences: ContextPreference[];
  activeCommitments: { kind: "sleep_experiment"; label: string }[];
  gates: { insufficientData: boolean; subjectiveLastNight: boolean };
  assertions: ContextAssertion[];
  /** The whole picture in Chinese lines, ready for a prompt. */
  factsBlock: string;
}
