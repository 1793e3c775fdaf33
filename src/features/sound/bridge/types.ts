export type { SensorEpoch } from "@/features/nights/sleep/ingest/sensorEpoch";

/** The last known state of the sensor that steers the sound. */
export interface PillowStatus {
  connected: boolean;
  sn?: string;
  productKey?: string;
  deviceName?: string;
  inBed: boolean;
  moving: boolean;
  snoreActive: boolean;
  heartRate?: number;
  breathRate?: number;
  snoreDb?: number;
  snoreCount?: number;
  /** In epoch milliseconds. */
  lastSeenAt: number;
}

export interface SensorBridgeSettings {
  autoFadeOutOnSleep: boolean;
  rescueFadeInOnAwake: boolean;
  autoPlayOnBedPresence: boolean;
  adaptiveSnoreMasking: boolean;
}

export type SensorBridgeState = "idle" | "inducing" | "sleeping" | "rescuing";
export type SensorBridgeEvent = "bed_exit" | "sleep_onset" | "night_awakening" | "reslept" | "snore_masking";

export interface SensorBridgeSnapshot {
  state: SensorBridgeState;
  settings: SensorBridgeSettings;
  recentEpochCount: number;
  lastEvent: SensorBridgeEvent | null;
  lastEventAt: number | null;
  pillowStatus: PillowStatus | null;
}

/** What was played in one night. A type, so that the stored night can carry it. */
export type NightSoundSummary = {
  usedSound: boolean;
  recipeId?: string;
  primarySound: string;
  hasNoiseLayer: boolean;
  playDurationMinutes: number;
  onsetTriggeredFadeOut: boolean;
  nightRescueTriggered: boolean;
  recordedAt: string;
};

export interface SoundAttributionAnalysis {
  hasEnoughData: boolean;
  soundNightCount: number;
  noSoundNightCount: number;
  /** The mean over the nights that one source has measured; 0 without any. */
  avgLatencyWithSound: number;
  prescription?: { title: string; avgLatencyMinutes: number; recommendedRecipeId: string };
  reportQuote: string | null;
}
