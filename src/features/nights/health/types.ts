import type { MeasuredVitals } from "@/features/nights/deviceCore/live/receivers";
import type { DeviceRef } from "@/features/nights/devices/types";
import type { EcgHand, EcgStopReport } from "@/platform/healthwearModule.types";

export type MeasureKind =
  "heart_rate" | "spo2" | "hrv" | "temperature" | "blood_pressure" | "stress" | "multi" | "other";

/** One measurement. It never changes. */
export interface MeasureSession extends DeviceRef {
  id: string;
  kind: MeasureKind;
  measuredAt: number;
  vitals: MeasuredVitals;
  /** "measure" for what the user measured, "sync" for what came unasked, "restore" where the cloud doesn't say. */
  source: "measure" | "sync" | "restore";
  updatedAt: number;
}

/** What the band concluded, with what the report says of it. */
export interface EcgAiSummary extends Omit<EcgStopReport, "sampleCount"> {
  /** Too few samples for a conclusion. */
  insufficient?: boolean;
  errorMessage?: string;
}

/** One ECG. Its wave stays on the phone that took it. */
export interface EcgSession extends DeviceRef {
  id: string;
  startedAt: number;
  endedAt: number;
  /** Raw samples that the band took. */
  sampleCount: number;
  handSide: EcgHand;
  status: "pending_wave" | "ready" | "summary_only";
  hasWaveform: boolean;
  ai: EcgAiSummary;
  /** The band's own number of it. */
  deviceCollectSN?: number | string;
  updatedAt: number;
}

/** Where an ECG's wave lies, and what its session says of that. */
export interface WavePlace extends Pick<EcgSession, "status" | "hasWaveform"> {
  waveFileName?: string;
  /** Only where there are no files, or while the phone can't give their key. */
  waveInline?: number[];
}

export type StoredEcg = EcgSession & WavePlace;
