export type MonitorStage = "deep" | "light" | "rem" | "awake";

/** Half a minute of the night. */
export interface SleepMonitorEpoch {
  stage: MonitorStage;
  /** Minutes measured since the session began: time without readings doesn't count. */
  startMinute: number;
  endMinute: number;
  /** When the half minute began, in minutes since the session did. */
  clockMinute: number;
}

/**
 * What a session may be judged by. "night": everything. The others show their time, stages and sounds, but no score and no
 * word on the night: too short, a phone that nobody moved beside, a nap, or too many gaps.
 */
export type SessionKind = "night" | "short" | "unmoved" | "nap" | "gaps";

export interface SleepMonitorSession {
  id: string;
  startTime: string;
  /** Absent while it runs. */
  endTime?: string;
  kind: SessionKind;
  /** The phone hardly moved: its stages, and all that comes of them, say nothing. */
  isStill: boolean;
  durationMinutes: number;
  stages: readonly SleepMonitorEpoch[];
  /** 0 while it runs, and for anything but a night. */
  score: number;
  deepSleepMinutes: number;
  lightSleepMinutes: number;
  remMinutes: number;
  awakeMinutes: number;
  /** Null while nobody has slept. */
  latencyMinutes: number | null;
  awakenings: number;
  /** When the last epoch asleep ended; null when nobody slept. */
  lastAsleepAt: string | null;
  /** How long the session's end was spent awake. */
  awakeAtEndMinutes: number;
  /** The part of its time with readings, 0 to 1. */
  coverageRatio: number;
  /** The phone ended the app under a sleeper, or watched a short piece of his night: how the rest was is not known. */
  isUnfinished: boolean;
  snoreMinutes: number;
  /** The microphone was on: without it silence says nothing. */
  hasListened: boolean;
  /** The user has had his energy for the session. */
  isRewarded: boolean;
}

export interface MonitoringState {
  isMonitoring: boolean;
  startTime: string | null;
  currentStage: MonitorStage | null;
  elapsedMinutes: number;
  /** The microphone really records: what banners go by. */
  isRecording: boolean;
  /** False while a full phone takes nothing of the night: it would be gone with the app. */
  isSaved: boolean;
}

export type RecordingType = "snore" | "talk" | "noise";

/** A sound of the night that was kept. */
export interface SleepRecording {
  id: string;
  /** Empty for one that another phone recorded: only this phone's own can be played. */
  uri: string;
  timestamp: string;
  durationMillis: number;
  type: RecordingType;
  confidence: number;
  sessionId: string;
}
