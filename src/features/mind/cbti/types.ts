import type { CbtiDiaryCore, CbtiPeriodStats } from "@/features/user/planMode/diaryRules";
import type { SafetyItem } from "@/features/user/planMode/planEntryRules";
import type { SettlementReason, SettlementSuggestion } from "@/features/user/planMode/planRules";

/** The records of the six-week programme, as the server sends and the phone keeps them. Times HH:MM, dates YYYY-MM-DD. */
export type CbtiStatus = "baseline" | "active" | "paused" | "safety_paused" | "maintenance" | "completed" | "exited";
export type CbtiTrack = "full" | "gentle" | "none";
export type CbtiDeviceKind = "qel_ib" | "qel_iswb" | "qel_ip" | "radar" | "wearable" | "unknown";
export type CbtiDeviceRole = "primary_sleep" | "primary_vitals";

export interface CbtiDeviceRef {
  kind: CbtiDeviceKind;
  id: string;
  adapterId?: string;
  productKey?: string;
  model?: string;
  /** Which of a radar's two sides. */
  radarNumber?: 1 | 2;
  role?: CbtiDeviceRole;
  /** Two sleep in this bed; told only when joining. */
  sharedBed?: boolean;
}

export interface CbtiNightPrefs {
  promptsOff?: boolean;
  soundAllowed?: boolean;
  promptsAutoDisabled?: boolean;
  promptsQualified?: boolean;
}

export interface CbtiPlan {
  planId: string;
  /** Absent counts as 1. */
  cycleId?: number | null;
  version: number;
  startDate: string;
  status: CbtiStatus;
  track?: CbtiTrack | null;
  planDay: number;
  planWeek: number;
  activeSinceDay?: number | null;
  pausedDaysTotal?: number | null;
  /** From 2 on the server judges each night by diary or device; absent counts as 1. */
  factPolicyVersion?: number | null;
  consentVersion: string;
  modeDisabled?: boolean;
  wakeAnchor: string;
  pendingWakeAnchor?: string | null;
  pendingTrack?: CbtiTrack | null;
  baselineBedTime?: string | null;
  baselineTstMin?: number | null;
  prescribedTibMin?: number | null;
  earliestBedTime?: string | null;
  isiBaseline?: number | null;
  essBaseline?: number | null;
  isiFinal?: number | null;
  essFinal?: number | null;
  safetyFlags: SafetyItem[];
  nightPrefs: CbtiNightPrefs;
  devices: CbtiDeviceRef[];
}

/** What the user enters of a night; each may be null. */
export interface CbtiDiaryInput {
  bedTime: string | null;
  wakeTime: string | null;
  preLightsMin: number | null;
  solMin: number | null;
  wasoMin: number | null;
  emaMin: number | null;
  leaveCount: number | null;
  /** 0 to 4. */
  sleepiness: number | null;
  napMin: number | null;
  caffeine: boolean | null;
  alcohol: boolean | null;
  special: string | null;
  inputMode: Partial<Record<"bedTime" | "wakeTime" | "sol" | "waso" | "ema", "device" | "exact" | "bucket">>;
  deviceTier: string | null;
  deviceEstimates: Partial<
    Pick<
      CbtiNightPrefill,
      "bedTime" | "wakeTime" | "solBucket" | "wasoBucket" | "leaveCount" | "coverage" | "lowConfidence"
    >
  > | null;
}

export interface CbtiDiaryEntry extends CbtiDiaryInput {
  nightDate: string;
  deviceMetrics?: CbtiDiaryCore["deviceMetrics"];
  /** ISO time of the save on the phone. */
  clientUpdatedAt: string;
  editCount: number;
  /** The server refused it: the user still sees what he wrote, but it doesn't count. */
  isRefused?: true;
}

/** The server's verdict on one night of the plan. */
export interface CbtiNightFact {
  nightDate: string;
  mode: "diary" | "device";
  /** "included" when the night counts, "waiting" while its data may still come. */
  state: string;
  reason: string | null;
  metrics: { tibMin?: number; tstMin?: number; solMin?: number | null; wasoMin?: number | null } | null;
  source: { kind: CbtiDeviceKind; role: CbtiDeviceRole | null } | null;
}

export interface CbtiSettlement {
  kind: "initial" | "weekly" | "gentle_review";
  planDay: number;
  cycleId?: number;
  reason: SettlementReason | (string & {});
  engineVersion: string;
  stats: CbtiPeriodStats;
  oldTibMin?: number | null;
  newTibMin?: number | null;
  deltaMin?: number | null;
  earliestBedTime?: string | null;
  suggestions: SettlementSuggestion[];
  inputSnapshot?: {
    windowStart: string;
    windowEnd: string;
    source?: string;
    nights: { nightDate: string; exclusion: string | null; mode?: string; source?: CbtiNightFact["source"] }[];
    wakeAnchor?: string;
    nextWakeAnchor?: string;
    calendarSource?: string;
  } | null;
}

/** The server's answer about the running plan. */
export interface CbtiCurrent {
  plan: CbtiPlan | null;
  flags: { modeKillSwitch: boolean; leaveBedPromptsOff: boolean };
  currentConsentVersion: string;
  consent: { withdrawnAt: string | null; needsReconsent: boolean } | null;
  lastExit: { exitedOn: string } | null;
  lastSettlement: CbtiSettlement | null;
}

export type CbtiNightEventKind = "leave_bed" | "return_bed" | "app_foreground" | "prompt_feedback" | "night_chat";

export interface CbtiNightEvent {
  eventId: string;
  nightDate: string;
  kind: CbtiNightEventKind | (string & {});
  occurredAt: string;
  source: "app" | "button" | "device";
  payload: Record<string, unknown>;
}

interface QueuedWrite {
  planId: string;
  planStartDate: string;
  /** Absent counts as 1. */
  cycleId?: number | null;
  attempts: number;
  /** Milliseconds; 0 is due now. */
  retryAt: number;
  lastError: string | null;
  /** The server refused it; it is sent no more. */
  permanentFailure: boolean;
}
export type CbtiOutboxItem = QueuedWrite &
  (
    | { type: "diary"; nightDate: string; input: CbtiDiaryInput & { clientUpdatedAt: string } }
    | { type: "events"; events: CbtiNightEvent[] }
  );

export interface CbtiUiMarks {
  inviteDismissedOn: string | null;
  seenSettlementDay: number | null;
  questionnairePromptedOn: string | null;
  diaryPromptedOn: string | null;
  introReadOn: string | null;
  worryTime: string | null;
}

export interface CbtiState {
  current: CbtiCurrent | null;
  fetchedAt: number | null;
  confirmedDiary: CbtiDiaryEntry[];
  /** What screens read: the confirmed nights with the edits that still wait to be sent. */
  diary: CbtiDiaryEntry[];
  nightFacts: CbtiNightFact[];
  settlements: CbtiSettlement[];
  outbox: CbtiOutboxItem[];
  lastSettlementCheckOn: string | null;
  /** A plan that must end, which the server doesn't know yet. */
  pendingExit?: { planId: string; reason: string } | null;
  ui: CbtiUiMarks;
}

export type CbtiApiResult<T> = { ok: true; data: T } | { ok: false; error: string; status: number };

export interface CbtiNightStatus {
  nightDate: string;
  inWindow: boolean;
  promptsEnabled: boolean;
  /** The server only watches and sends no prompts. */
  shadow: boolean;
  state: "in_bed" | "out_of_bed" | "unknown";
  userOutByButton: boolean;
  source: { fresh: boolean; tier: string } | null;
  prompt: { eventId: string } | null;
}

/** What a device guesses of the night that the diary asks about. */
export interface CbtiNightPrefill {
  available: boolean;
  tier: string;
  bedTime: string | null;
  wakeTime: string | null;
  solBucket: string | null;
  wasoBucket: string | null;
  leaveCount: number | null;
  coverage: number | null;
  lowConfidence: boolean;
  soundPromptsToReview: { eventId: string; atHm: string }[];
}

export interface CbtiJoinRequest {
  intake: {
    frequency: "lt1" | "1_2" | "gte3";
    duration: string;
    isAdult: boolean;
    safety: Partial<Record<SafetyItem, boolean>>;
  };
  consent: {
    version: string;
    items: { key: string; checkedAt: string }[];
    archiveOptIn: boolean;
    deviceInfo: { os: string; osVersion: string; appVersion: string };
  };
  wakeAnchor: string;
  devices: CbtiDeviceRef[];
}

export type CbtiAction =
  | { action: "pause" | "resume" | "safety_resume" | "request_full" | "relapse_restart" | "restart_baseline" }
  | { action: "switch_gentle" | "exit"; reason: string }
  | { action: "set_wake_anchor"; wakeAnchor: string }
  | { action: "update_night_prefs"; promptsOff?: boolean; soundAllowed?: boolean }
  | { action: "update_devices"; devices: CbtiDeviceRef[] };

/** A worry that was put down for the day. */
export interface CbtiWorry {
  id: string;
  text: string;
  nightDate: string | null;
  createdAt: string;
  reviewedAt: string | null;
}

export interface CbtiOpenIntent {
  kind: "entry" | "join" | "diary" | "questionnaire" | "manage" | "review" | "night_mode";
  /** The night that the diary is to open. */
  nightDate?: string;
  /** Which questionnaires: those at the plan's start or at its end. */
  phase?: "baseline" | "final";
  /** The night screen begins with the breathing. */
  breathing?: boolean;
}
