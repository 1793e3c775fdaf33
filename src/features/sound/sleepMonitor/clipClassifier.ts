import type { MonitorStage, RecordingType } from "./types";

export type ClipKind = "silent" | "snore" | "breath_event" | "talk" | "noise";

export interface ClipContext {
  durationMs: number;
  stage: MonitorStage | null;
  motionAvg: number | null;
  hadRecentSnore: boolean;
  /** The sound swells and falls several times, as breath does; a door or a passing car doesn't. */
  isRhythmic: boolean;
}

export interface SleepClipClassification {
  kind: ClipKind;
  confidence: number;
  /** The minutes of a snore; only that has them. */
  snoreMinutes?: number;
}

/** What a night's clips come to. */
export interface ClipStats {
  snoreMinutes: number;
  snoreEvents: number;
  breathEvents: { observedAt: string; clipId: string; confidence: number }[];
}

const SHORTEST_MS = 800;
const SHORTEST_SNORE_MS = 2000;
const SHORTEST_TALK_MS = 1500;
const UNKNOWN_MOTION = 0.1;

export const NO_CLIPS: ClipStats = { snoreMinutes: 0, snoreEvents: 0, breathEvents: [] };

const hundredths = (value: number) => Math.round(value * 100) / 100;

/** What a loud clip most likely is, by the sleeper's state when it ended. */
export function classifySleepClip(clip: ClipContext): SleepClipClassification {
  const { durationMs: d, stage, hadRecentSnore, isRhythmic } = clip;
  const motion = clip.motionAvg ?? UNKNOWN_MOTION;
  const canBeSnore = d >= SHORTEST_SNORE_MS && isRhythmic;
  const snore = (confidence: number) => ({ kind: "snore" as const, confidence, snoreMinutes: hundredths(d / 60_000) });

  if (d < SHORTEST_MS) return { kind: "silent", confidence: 0 };
  if ((stage === "deep" || stage === "light") && canBeSnore) return snore(Math.min(0.92, 0.55 + d / 20_000));
  if (hadRecentSnore && stage === "awake" && motion < 0.22 && d >= 1200 && d <= 8000) {
    return { kind: "breath_event", confidence: 0.45 + Math.min(0.3, d / 20_000) };
  }
  const goesOnSnoring = hadRecentSnore && canBeSnore;
  if (stage === "rem" && d >= SHORTEST_TALK_MS && motion > 0.08 && !goesOnSnoring) {
    return { kind: "talk", confidence: 0.5 + Math.min(0.35, d / 15_000) };
  }
  if (stage === "awake" || motion > 0.35) return { kind: "noise", confidence: 0.4 };
  if (canBeSnore) return snore(0.5);
  return d >= SHORTEST_SNORE_MS ? { kind: "noise", confidence: 0.4 } : { kind: "silent", confidence: 0 };
}

export const recordingTypeOf = (kind: ClipKind): RecordingType =>
  kind === "snore" || kind === "talk" ? kind : "noise";
