/** The seven parts of Velmo's own day. */
export type CircadianPhase =
  "dreaming" | "off_duty" | "light_sleep" | "rising" | "active" | "guarding" | "standing_watch";

export type CompanionMood = "energetic" | "normal" | "tired" | "worn_out";

/** How Velmo behaves: one way for each phase, and one for being woken out of hours. */
export type PersonaMode =
  "forced_wake" | "dreamy" | "grumpy" | "half_asleep" | "stretching" | "spotlight" | "night_watch" | "silent_guard";

/** What the hour and the user's recent nights make of Velmo. */
export interface CircadianState {
  phase: CircadianPhase;
  phaseName: string;
  energy: number;
  mood: CompanionMood;
  iconEmoji: string;
  /** #RRGGBB */
  primaryColor: string;
  /** rgba(), laid over the screen. */
  overlayColor: string;
  /** May be empty. */
  greeting: string;
  /** Whether the phase itself lets Velmo chat. */
  canChat: boolean;
  /** The texts of the notes that the user left during the day. */
  pendingNotes: string[];
  consecutiveEarlyNights: number;
  consecutiveLateNights: number;
}
