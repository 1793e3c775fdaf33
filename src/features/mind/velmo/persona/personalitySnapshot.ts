import type { SleepPersona } from "@/features/user/profile/types";
import { buildGreeting } from "./companionLines";
import { MODE_META, phaseToMode } from "./personaModes";
import type { CircadianPhase, CircadianState, CompanionMood, PersonaMode } from "./types";

/** Velmo as the app meets it now, with a forced wake and the newcomer's grace taken into account. */
export interface PersonalitySnapshot {
  phase: CircadianPhase;
  phaseName: string;
  mood: CompanionMood;
  mode: PersonaMode;
  canChat: boolean;
  isForceAwake: boolean;
  forceWakeRemainingMs: number;
  pendingNotesCount: number;
  /** May be empty. */
  greeting: string;
  headerStatus: string;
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
  phaseName: string;
  mood: CompanionMood;
  canChatFromPhase: boolean;
  pendingNotes: readonly string[];
}

function effectiveMode(phaseMode: PersonaMode, { isForceAwake, circadianGraceActive }: Overrides): PersonaMode {
  if (isForceAwake) return "forced_wake";
  return circadianGraceActive && (phaseMode === "grumpy" || phaseMode === "half_asleep") ? "stretching" : phaseMode;
}

function headerFor(mode: PersonaMode, mood: CompanionMood): string {
  const { headerStatus } = MODE_META[mode];
  if (mode === "forced_wake") return headerStatus;
  if (mode === "spotlight" && mood === "energetic") return "🌙 活力 · 精力充沛";
  return mood === "worn_out" ? `${headerStatus.split("·")[0]?.trim()} · 有点疲惫` : headerStatus;
}

export function buildPersonalitySnapshot(input: SnapshotInput): PersonalitySnapshot {
  const { circadianPhase, phaseName, mood, pendingNotes, persona, isForceAwake, forceWakeRemainingMs } = input;
  const phaseMode = phaseToMode(circadianPhase);
  const mode = effectiveMode(phaseMode, input);
  const { canChat, offDutyQuote } = MODE_META[mode];
  return {
    phase: circadianPhase,
    phaseName,
    mood,
    mode,
    canChat: isForceAwake || Boolean(input.circadianGraceActive) || (input.canChatFromPhase && canChat),
    isForceAwake,
    forceWakeRemainingMs,
    pendingNotesCount: pendingNotes.length,
    greeting: buildGreeting(phaseMode, mood, pendingNotes, persona),
    headerStatus: headerFor(mode, mood),
    offDutyQuote,
  };
}

export const snapshotFromCircadian = (state: CircadianState, overrides: Overrides): PersonalitySnapshot =>
  buildPersonalitySnapshot({
    ...overrides,
    circadianPhase: state.phase,
    phaseName: state.phaseName,
    mood: state.mood,
    canChatFromPhase: state.canChat,
    pendingNotes: state.pendingNotes,
  });
