/*
 * Holds the fixed traits of each persona mode and the table that leads from a circadian phase to
 * its mode. Callers first turn the phase into a mode, may replace that mode, and then look up its
 * traits in MODE_META.
 */
import type { CircadianPhase, PersonaMode } from "./types";

export interface ModeMeta {
  id: PersonaMode;
  /**
   * This is only the mode's own say; the snapshot also asks the phase, and lets a forced wake or
   * grace overrule both.
   */
  canChat: boolean;
  /** Said under the sleeping Velmo; may be empty. */
  offDutyQuote: string;
  petDefaultState: "sleeping" | "awake" | "drowsy";
  petExpression: "sleeping" | "tired" | "awake" | "happy";
}

/**
 * Each id repeats its key, so an entry still tells its mode once it has been taken out of the
 * table. Keep the two equal when adding a mode.
 */
export const MODE_META: Readonly<Record<PersonaMode, Readonly<ModeMeta>>> = {
  forced_wake: {
    id: "forced_wake",
    canChat: true,
    offDutyQuote: "……是你把我摇醒的……快说……",
    petDefaultState: "drowsy",
    petExpression: "tired",
  },
  dreamy: {
    id: "dreamy",
    canChat: true,
    offDutyQuote: "……唔……天亮了……",
    petDefaultState: "sleeping",
    petExpression: "tired",
  },
  grumpy: {
    id: "grumpy",
    canChat: false,
    offDutyQuote: "zzZ……别吵……我晚上还要上班的……",
    petDefaultState: "sleeping",
    petExpression: "sleeping",
  },
  half_asleep: {
    id: "half_asleep",
    canChat: false,
    offDutyQuote: "……就一眼……别吵……",
    petDefaultState: "sleeping",
    petExpression: "sleeping",
  },
  stretching: {
    id: "stretching",
    canChat: true,
    offDutyQuote: "……伸个懒腰……你来了啊。",
    petDefaultState: "awake",
    petExpression: "awake",
  },
  spotlight: {
    id: "spotlight",
    canChat: true,
    offDutyQuote: "",
    petDefaultState: "awake",
    petExpression: "happy",
  },
  night_watch: {
    id: "night_watch",
    canChat: true,
    offDutyQuote: "",
    petDefaultState: "awake",
    petExpression: "awake",
  },
  silent_guard: {
    id: "silent_guard",
    canChat: true,
    offDutyQuote: "",
    petDefaultState: "sleeping",
    petExpression: "tired",
  },
};

/**
 * No phase leads to forced_wake, which comes from a payment and not from the hour.
 */
const PHASE_MODES: Record<CircadianPhase, PersonaMode> = {
  dreaming: "dreamy",
  off_duty: "grumpy",
  light_sleep: "half_asleep",
  rising: "stretching",
  active: "spotlight",
  guarding: "night_watch",
  standing_watch: "silent_guard",
};

/**
 * The table covers the whole type, so the fallback matters just for a value that slips past the
 * type check at run time.
 */
export const phaseToMode = (phase: CircadianPhase): PersonaMode => PHASE_MODES[phase] ?? "spotlight";
