/*
 * Holds the clock arithmetic of the practice: where in the 19-second breath a moment falls, how
 * large the lamp is then, and how long the stages around it last. The breath is computed from
 * elapsed time alone, so skipped or repeated frames cause no drift. The closing line and the
 * evidence check share one threshold, so they agree on what was long enough.
 */
import { twoDigits } from "@/core/time";
import type { MeditationMinutes, MeditationPlay } from "./types";

export const INHALE_MS = 4000;
export const HOLD_MS = 7000;
export const EXHALE_MS = 8000;
export const CYCLE_MS = INHALE_MS + HOLD_MS + EXHALE_MS;
export const MIN_EVIDENCE_MS = 90_000;
export const INTRO_MS = 3000;
/** A smart pillow needs longer to settle its air cells. */
export const PILLOW_PREP_MS = 8000;
export const OUTRO_MS = 2800;
export const DURATION_OPTIONS = [3, 5, 8] as const satisfies readonly MeditationMinutes[];

export const SCALE_AT_REST = 0.52;

export type BreathPhase = "inhale" | "hold" | "exhale";

export interface BreathCycleState {
  phase: BreathPhase;
  /** How far the phase has come, 0 to below 1. */
  phaseProgress: number;
  /** The size of the lamp: 0.52 at rest, 1 at full breath. */
  scale: number;
}

const LABELS: Record<BreathPhase, string> = { inhale: "吸", hold: "停", exhale: "呼" };
const CUES: Record<BreathPhase, string> = { inhale: "跟我吸", hold: "停", exhale: "慢慢呼" };

export const describeBreathPhase = (phase: BreathPhase): string => LABELS[phase] ?? LABELS.exhale;
export const breathCue = (phase: BreathPhase): string => CUES[phase] ?? CUES.exhale;

/** A breath's progress, slow at both ends. */
export function ease(progress: number): number {
  const p = Math.min(1, Math.max(0, progress));
  // Two parabolas that meet at 0.5: 0.25 gives 0.125 and 0.75 gives 0.875.
  return p < 0.5 ? 2 * p * p : 1 - (2 - 2 * p) ** 2 / 2;
}

export function breathCycleState(elapsedMs: number): BreathCycleState {
  // The remainder of a negative number is negative in JavaScript. Adding a cycle and taking it
  // again brings -1000 to 18,000, late in the exhale.
  const position = ((elapsedMs % CYCLE_MS) + CYCLE_MS) % CYCLE_MS;
  const swing = (progress: number) => (1 - SCALE_AT_REST) * ease(progress);
  if (position < INHALE_MS) {
    const phaseProgress = position / INHALE_MS;
    return { phase: "inhale", phaseProgress, scale: SCALE_AT_REST + swing(phaseProgress) };
  }
  if (position < INHALE_MS + HOLD_MS) {
    return { phase: "hold", phaseProgress: (position - INHALE_MS) / HOLD_MS, scale: 1 };
  }
  const phaseProgress = (position - INHALE_MS - HOLD_MS) / EXHALE_MS;
  // Runs the inhale's swing down from 1, so the lamp reaches 0.52 just where the next inhale
  // starts.
  return { phase: "exhale", phaseProgress, scale: 1 - swing(phaseProgress) };
}

export const qualifiesForMeditationEvidence = (elapsedMs: number): boolean => elapsedMs >= MIN_EVIDENCE_MS;
export const meditationIntroMs = (hasPillow: boolean): number => (hasPillow ? PILLOW_PREP_MS : INTRO_MS);

export function clampMeditationDuration(minutes: number): MeditationMinutes {
  // Whatever lies between 3 and 8 becomes 5, and so does NaN, which fails both comparisons.
  if (minutes <= 3) return 3;
  return minutes >= 8 ? 8 : 5;
}

export function formatRemainClock(remainingMs: number): string {
  const seconds = Math.max(0, Math.ceil(remainingMs / 1000));
  return `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`;
}

/** What the chat says when a player has closed. */
export function meditationResultCopy(elapsedMs: number, completed: boolean, play: MeditationPlay = "lamp"): string {
  // Comes before the other lines, so a short session gets this one even when it is completed.
  if (!qualifiesForMeditationEvidence(elapsedMs)) return "先到这里。下次待满一分半，我会记一笔。";
  const seconds = Math.round(elapsedMs / 1000);
  if (play === "scan") return completed ? "今晚扫了一遍。光停在胸口。" : `扫了 ${seconds} 秒。先到这里。`;
  if (!completed) return `呼吸了 ${seconds} 秒。先到这里。`;
  return `今晚跟Velmo一起呼吸了 ${Math.max(1, Math.round(seconds / 60))} 分钟。灯灭了。`;
}
