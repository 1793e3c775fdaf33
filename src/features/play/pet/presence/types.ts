import type { PetMood, PetState } from "@/features/mind/velmo/persona/expressions";
import type { ForceWakeResult } from "@/features/mind/velmo/persona/forcedWake";
import type { PeekCorner } from "@/features/mind/velmo/persona/petConfig";
import type { SleepPersona } from "@/features/user/profile/types";

export type PetEdge = PeekCorner | "none";
export type PeekSource = "scheduled" | "unlock";

export interface PetView {
  state: PetState;
  mood: PetMood;
  /** Where Velmo was last dropped. */
  edge: PetEdge;
  peekCorner: PeekCorner | null;
  /** From 0 to 1: how high at a side she peeks in. */
  peekChance: number;
  peekSource: PeekSource | "none";
  /** What the bubble says; it stays set after the bubble has gone. */
  bubbleText: string;
  bubbleVisible: boolean;
  isBlinking: boolean;
  isDrowsy: boolean;
}

/** What she knows of the user and his screen. */
export interface PetUser {
  /** Last night's; 0 when unknown. */
  lastSleepScore: number;
  peekNickname?: string | undefined;
  sleepPersona: SleepPersona | null;
  /** The user sees her and has no finger on her: what she does now is not lost on him. */
  isFree: boolean;
}

export interface TapResult {
  blockCompanion: boolean;
  openCompanion: boolean;
  toast?: string;
}

export interface ShakeWakeResult extends ForceWakeResult {
  bubble?: string;
}

export interface PetOperations {
  triggerPeek(source?: PeekSource): Promise<void>;
  triggerTap(): TapResult;
  /** May be called with every move of the finger. */
  triggerDragStart(): void;
  triggerDragEnd(edge: PetEdge): void;
  dismissBubble(): void;
  endPeekEarly(): void;
  offerInviteLine(text: string): void;
  triggerForcedWake(): Promise<ForceWakeResult>;
  triggerShakeWake(): Promise<ShakeWakeResult>;
}

export type PetPresence = PetView & PetOperations;
