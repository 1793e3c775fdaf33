/*
 * Combines the phase of the day with two exceptions, a paid wake and the newcomer's grace, into
 * one plain object for the app. The phase gives a mode, effectiveMode may replace it, and the
 * traits of the resulting mode are read from MODE_META. Nothing is stored or read from a clock
 * here, so callers must build a new snapshot when their inputs change.
 */
import type { SleepPersona } from "@/features/user/profile/types";
import { buildGreeting } from "./companionLines";
import { MODE_META, phaseToMode } from "./personaModes";
import type { CircadianPhase, CircadianState, CompanionMood, PersonaMode } from "./types";

/** Velmo as the app meets it now, with a forced wake and the newcomer's grace taken into account. */
export interface PersonalitySnapshot {
  /**
   * Stays the real phase even when the mode has been replaced.
   */
  phase: CircadianPhase;
  mode: PersonaMode;
  canChat: boolean;
  forceWakeRemainingMs: number;
  /** May be empty. */
  greeting: string;
  /** May be empty. */
  offDutyQuote: string;
}

interface Overrides {
  isForceAwake: boolean;
  forceWakeRemainingMs: number;
  persona?: SleepPersona | null;
  circadianGraceActive?: boolean;
}

interface SnapshotInput extends Overrides {
  circadianPhase: CircadianPhase;
  mood: CompanionMood;
  canChatFromPhase: boolean;
  pendingNotes: readonly string[];
}

function effectiveMode(phaseMode: PersonaMode, { isForceAwake, circadianGraceActive }: Overrides): PersonaMode {
  // Asked first, so that a paid wake shows as such during grace too.
  if (isForceAwake) return "forced_wake";
  // Grace softens only the two modes that refuse to chat; dreamy or night_watch pass through
  // unchanged.
  return circadianGraceActive && (phaseMode === "grumpy" || phaseMode === "half_asleep") ? "stretching" : phaseMode;
}

export function buildPersonalitySnapshot(input: SnapshotInput): PersonalitySnapshot {
  const { circadianPhase, mood, pendingNotes, persona, isForceAwake, forceWakeRemainingMs } = input;
  const phaseMode = phaseToMode(circadianPhase);
  const mode = effectiveMode(phaseMode, input);
  const { canChat, offDutyQuote } = MODE_META[mode];
  // A forced wake or grace opens the chat by itself. Otherwise phase and mode must both agree:
  // off_duty without either exception gives false.
  return {
    phase: circadianPhase,
    mode,
    canChat: isForceAwake || Boolean(input.circadianGraceActive) || (input.canChatFromPhase && canChat),
    forceWakeRemainingMs,
    greeting: buildGreeting(phaseMode, mood, pendingNotes, persona),
    offDutyQuote,
  };
}

/**
 * The overrides are spread first, so that phase, mood, chat and notes are always those of the
 * circadian state.
 */
export const snapshotFromCircadian = (state: CircadianState, overrides: Overrides): PersonalitySnapshot =>
  buildPersonalitySnapshot({
    ...overrides,
    circadianPhase: state.phase,
    mood: state.mood,
    canChatFromPhase: state.canChat,
    pendingNotes: state.pendingNotes,
  });
