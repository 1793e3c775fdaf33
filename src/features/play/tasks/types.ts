export const HOME_TASK_IDS = [
  "morning_report_checkin",
  "night_school_complete",
  "early_sleep",
  "ring_sync",
  "breathing",
  "dream_record",
  "meditation",
  "sound_listen",
] as const;
/** Paid for what another feature has seen the user do, not for a tap. */
export type HomeTaskId = (typeof HOME_TASK_IDS)[number];

export const isHomeTaskId = (id: string): id is HomeTaskId => (HOME_TASK_IDS as readonly string[]).includes(id);

export type TaskEvidence =
  | { type: "early_sleep" | "ring_sync" | "breathing_478" | "morning_checkin" | "night_school_ceremony" }
  | { type: "meditation"; mode?: "478" | "scan" }
  | { type: "dream_saved"; entryId?: string }
  | { type: "sound_play"; seconds: number };

/** Accepted evidence that is still to be paid. */
export interface TaskProof {
  evidence: TaskEvidence;
  /** When the thing was done. */
  at: number;
  /** The server was asked to pay it on this day, and its answer never came. */
  askedOn?: string;
}

/** One home task on one day. */
export interface TaskEntry {
  /** The user left to do it. */
  inProgress: boolean;
  /** Accepted on the day `provedOn`, up to the daily limit. */
  evidenceCount: number;
  provedOn: string;
  /** Paid on the day `claimedOn`, which is one of China's calendar as the server counts them. */
  claimsCount: number;
  claimedOn: string;
  /** The most seconds of sleep sounds reported today. */
  soundSeconds: number;
  /** Oldest first; those of earlier days wait on. */
  waiting: readonly TaskProof[];
}

export interface WeekChallenge {
  /** The Monday of the challenge's week. */
  weekKey: string;
  earlySleepClaims: number;
  claimed: boolean;
}

export type ChainStepId = "device" | "wind_down" | "sleep_track" | "dream_log";
export interface EvidenceChain {
  steps: Readonly<Record<ChainStepId, boolean>>;
  bonusClaimed: boolean;
}

export interface TaskRuntimeState {
  /** The UTC date: in China the task day turns at eight in the morning. */
  date: string;
  recommendedIds: readonly HomeTaskId[];
  entries: Readonly<Partial<Record<HomeTaskId, TaskEntry>>>;
  /** What each task was last proved by: a night or a dream proves once, on whatever day. */
  provenBy: Readonly<Partial<Record<HomeTaskId, string>>>;
  /** Days of China's calendar in a row with a claim, up to `lastClaimDate`: who claims at eight one day and at nine the next misses none. */
  taskStreakDays: number;
  lastClaimDate: string | null;
  weekChallenge: WeekChallenge;
  evidenceChain: EvidenceChain;
}

export interface TaskUIState {
  status: "done" | "claimable" | "in_progress" | "pending";
  progressText?: string;
  hint?: string;
}

/** The card that a paid task leaves. */
export interface TaskWitness {
  id: string;
  taskId: string;
  taskName: string;
  earned: number;
  bonus: number;
  lines: string[];
  evidenceSummary: string;
  timestamp: string;
}

export interface TaskClaimResult {
  success: boolean;
  /** What was really credited. */
  earned: number;
  bonus: number;
  weekBonus: number;
  /** Why not. */
  message?: string;
  witness?: TaskWitness;
}

export type TaskDestination =
  | { kind: "morning_checkin" | "sleep_monitor" | "device_control" | "dream_recorder" | "sound_player" }
  | { kind: "companion"; intent: { openTool: string } };

export interface WeekChallengeUI {
  title: string;
  progress: number;
  target: number;
  reward: number;
  done: boolean;
}

export interface EvidenceChainUI {
  steps: { id: ChainStepId; label: string; done: boolean }[];
  completed: number;
  total: number;
  claimable: boolean;
  claimed: boolean;
  reward: number;
}

export interface DailyEnergyProgress {
  earned: number;
  cap: number;
  nextRewardEstimate: number;
  affordableProductName?: string;
}

export interface ChainBonusResult {
  success: boolean;
  earned: number;
  witness?: TaskWitness;
  message?: string;
}
