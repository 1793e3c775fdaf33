/*
 * Decides how the floating pet answers what is done to it. resolveTapBehavior judges a tap by
 * mode, forced wake and count, and getPetReaction turns a named event into what to say, show and
 * open. Neither acts by itself: they return plain descriptions that the caller carries out. Spoken
 * lines come from companionLines and follow the persona where it is passed on.
 */
import type { SleepPersona } from "@/features/user/profile/types";
import {
  getPeekCaughtLine,
  mirrorForcedWakeLine,
  mirrorGrumpyRefuseChat,
  mirrorGrumpyTap,
  mirrorShakeWakeLine,
} from "./companionLines";
import { FORCED_WAKE_COST, getForcedWakeDurationMinutes } from "./forcedWake";
import type { PersonaMode } from "./types";

export type PetReactionEvent =
  | "tap_sleeping"
  | "tap_escalate"
  | "tap_drowsy"
  | "tap_awake_phase"
  | "peek_caught"
  | "refuse_chat"
  | "refuse_voice"
  | "forced_wake_ok"
  | "shake_wake_ok"
  | "forced_wake_fail"
  | "drag_release";

/**
 * Fields left out mean that nothing of the kind happens, so an empty object is a valid reaction.
 */
export interface PetReaction {
  /** Said in the pet's bubble. */
  bubble?: string;
  toast?: string;
  bounce?: boolean;
  /** The tap must not open the companion. */
  blockCompanion?: boolean;
  openCompanion?: boolean;
}

/**
 * The cost can be passed in for the two messages that name it; without it they show
 * FORCED_WAKE_COST.
 */
export function getPetReaction(
  event: PetReactionEvent,
  persona: SleepPersona | null | undefined,
  { energyCost = FORCED_WAKE_COST }: { energyCost?: number } = {},
): PetReaction {
  switch (event) {
    case "tap_sleeping":
      return { bubble: mirrorGrumpyTap(persona), bounce: true, blockCompanion: true };
    case "tap_escalate":
      // The second argument of mirrorGrumpyTap marks the repeated tap, and the toast adds how
      // Velmo can be woken.
      return {
        bubble: mirrorGrumpyTap(persona, true),
        toast: "Velmo在休假…摇一摇手机或留言把她叫醒",
        bounce: true,
        blockCompanion: true,
      };
    case "tap_drowsy":
      return { bubble: mirrorForcedWakeLine(persona) };
    case "tap_awake_phase":
      return { openCompanion: true };
    case "peek_caught":
      return { bubble: getPeekCaughtLine(), bounce: true };
    case "refuse_chat":
      return { toast: mirrorGrumpyRefuseChat(persona), blockCompanion: true };
    // Same words as for a refused chat, but without blocking the companion.
    case "refuse_voice":
      return { toast: mirrorGrumpyRefuseChat(persona) };
    // The braces keep the constant inside this case.
    case "forced_wake_ok": {
      const toast = `Velmo被摇醒了（-${energyCost}⚡），${getForcedWakeDurationMinutes()} 分钟后会再睡`;
      return { bubble: mirrorForcedWakeLine(persona), toast };
    }
    case "shake_wake_ok":
      return { bubble: mirrorShakeWakeLine(persona), bounce: true };
    case "forced_wake_fail":
      return { toast: `能量不足，摇醒需要 ${energyCost} 点` };
    case "drag_release":
      return { bubble: "……别拖我……" };
    // Each event of the type has its case above; this answers an unknown one at run time with no
    // reaction.
    default:
      return {};
  }
}

/** What a tap on the resting pet does; `tapCount` counts the taps in a row. */
export function resolveTapBehavior(
  mode: PersonaMode,
  isForceAwake: boolean,
  tapCount: number,
): "drowsy_bubble" | "escalate" | "block" | "open" {
  // Must come before the check of the mode, because the mode handed in may still be grumpy while a
  // forced wake runs.
  if (isForceAwake) return "drowsy_bubble";
  if (mode !== "grumpy" && mode !== "half_asleep") return "open";
  // The first tap in a row gives "block", the second and later ones "escalate".
  return tapCount >= 2 ? "escalate" : "block";
}

/**
 * Half_asleep may peek although it refuses to chat; grumpy, forced_wake, night_watch and
 * silent_guard do not peek.
 */
const PEEKING_MODES: readonly PersonaMode[] = ["dreamy", "half_asleep", "stretching", "spotlight"];
export const shouldAllowPeek = (mode: PersonaMode): boolean => PEEKING_MODES.includes(mode);
