/** YYYY-MM-DD, the date of the morning on which the night ends. */
export type NightDate = string;

export interface SleepStageEntry {
  /** Seconds or milliseconds since the epoch, as the device gives it. */
  timestamp: number;
  /** The device's own stage code; 0 is an awakening. */
  status: number;
  [field: string]: unknown;
}

export type ObservationSourceKind =
  | "device_sleep"
  | "device_vitals"
  | "device_radar_realtime"
  | "device_radar_report"
  | "device_pillow_ble"
  | "phone_motion"
  | "phone_audio"
  | "user_self_report";

export type ObservationType =
  "sleep_summary" | "radar_report" | "snore" | "breath_event" | "bed_presence" | "vital" | "vital_timing_series";

export interface ObservationSource {
  kind: ObservationSourceKind;
  adapterId?: string;
  deviceId?: string;
}

/** One raw reading from one source. What `payload` holds depends on the type. */
export interface SleepObservation {
  id: string;
  ingestedAt: string;
  source: ObservationSource;
  observedAt: string;
  type: ObservationType;
  sessionId?: string;
  payload: Record<string, unknown>;
  nightDate: NightDate;
}

export type StageMetric = "deepMinutes" | "lightMinutes" | "remMinutes" | "awakeMinutes";

/** Where one field of a night came from. */
export interface FieldRef {
  adapterId?: string;
  deviceId?: string;
  role?: "primary_sleep" | "secondary" | "primary_presence" | "phone_motion" | "phone_audio";
  observationId?: string;
  algorithmVersion?: string;
  recordedMetrics?: StageMetric[];
  mainSleep?: boolean;
  sessionClosed?: boolean;
  observationWindow?: { startTimeMs: number; endTimeMs: number; coverage: number };
}

export interface NightFieldSources {
  sleepStages?: FieldRef;
  snore?: { source: "pillow_ble" | "phone_audio" };
  bedPresence?: FieldRef;
  breathRisk?: FieldRef[];
  vitals?: FieldRef;
  breathRate?: FieldRef;
}

export type BedtimeBucket = "before_23" | "23_01" | "after_01";
export type NightConfidence = "high" | "medium" | "low";

/** The night's sound use, as the sound attribution records it. */
export type NightSoundSummary = Record<string, unknown>;

/** Marks what `toldNight` has made: neither kind of night can stand where the other is wanted. */
declare const told: unique symbol;

/**
 * One night as it was measured, for who files, merges and uploads; there is at most one for each night date. All others
 * read a `SleepNight`. A new figure begins here: the compiler then names the lists that must know it.
 */
export interface StoredNight {
  readonly [told]?: never;
  id: string;
  nightDate: NightDate;
  timezone: string;
  /** 0 to 100; 0 means none. */
  score: number;
  durationMinutes: number;
  deepMinutes: number;
  lightMinutes: number;
  remMinutes: number;
  awakeMinutes: number;
  sleepStartTimeMs?: number;
  sleepEndTimeMs?: number;
  sleepStages?: SleepStageEntry[];
  latencyMinutes?: number;
  awakenings?: number;
  avgHeartRate?: number;
  avgBreathRate?: number;
  snoreMinutes?: number;
  snoreEvents?: number;
  pillowStopEvents?: number;
  pillowMoveEvents?: number;
  suspectedBreathEvents?: number;
  primarySource: ObservationSourceKind;
  confidence: NightConfidence;
  fieldSources: NightFieldSources;
  /** "adapterId:deviceId" of every device that took part. */
  contributingDevices: string[];
  userNote?: string;
  attributionTags?: string[];
  /** 1 to 4 */
  subjectiveMood?: number;
  bedtimeBucket?: BedtimeBucket;
  morningTags?: string[];
  napMinutes?: number;
  caffeineAfter14?: boolean;
  checkInAt?: string;
  soundSummary?: NightSoundSummary;
  synthesizedAt: string;
  /** Raised by every write. */
  version: number;
}

/** What becomes of a night: it always says of which one. */
export type NightUpdate = Partial<StoredNight> & Pick<StoredNight, "nightDate">;

export type NightField = Exclude<keyof StoredNight, symbol>;

/** What a stored night gives as 0 when nobody knows it. */
type Figure = "score" | "durationMinutes" | StageMetric;

/** A night as it may be told: a figure that its source can't know isn't there. */
export interface SleepNight extends Omit<StoredNight, Figure | typeof told>, Partial<Pick<StoredNight, Figure>> {
  readonly [told]: true;
  /** How long a phone lay there that hardly moved. Nobody knows how much of it was sleep: such a night has no length. */
  lainMinutes?: number;
}

export interface SleepHistoryClearBoundary {
  at: number;
  throughNight: NightDate;
}

/** The older row of a night that reports, home, tasks and prompts read; always derived from a `SleepNight`. */
export interface SleepRecord {
  /** MM-DD */
  date: string;
  nightDate: NightDate;
  comparisonSource: string | null;
  metricAvailability: { duration: boolean; score: boolean; deepRatio: boolean };
  /** 0 where `metricAvailability` says that nothing of it is known, as for the shares. */
  score: number;
  /** Hours. */
  duration: number;
  deepRatio: number;
  remRatio: number;
  heartRate?: number;
  latency?: number;
  awakenings?: number;
  /** In place of a length, as in the night. */
  lainMinutes?: number;
  /** It was short because somebody lay awake, and not for want of time. */
  layAwake?: boolean;
  /** Suspicious breathing events, where something has heard any. */
  breathEvents?: number;
  note?: string;
}
