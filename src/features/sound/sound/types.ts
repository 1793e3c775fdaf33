import type { BundledSound } from "@/platform/audio.types";

export type SoundCategoryId = "rain" | "water" | "nature" | "fire" | "night" | "noise";

export interface SoundSceneCategory {
  id: SoundCategoryId;
  label: string;
}

export interface SoundScene {
  id: string;
  name: string;
  iconKey: string;
  description: string;
  color: string;
  /** An address of the sound library, or one of the app's own files. */
  uri: string | BundledSound;
  /** One pass of the file, in seconds. */
  duration: number;
  category: SoundCategoryId;
}

export const SLOT_KEYS = ["slotA", "slotB", "slotC"] as const;
export type SoundSlotKey = (typeof SLOT_KEYS)[number];

interface RecipeSlot {
  sceneId?: string | null;
  volume: number;
  muted?: boolean;
}

export interface SoundRecipe {
  id: string;
  name: string;
  description: string;
  tags: string[];
  masterVolume?: number;
  slots: Record<SoundSlotKey, RecipeSlot>;
}

export interface LastMixState {
  slots: Partial<Record<SoundSlotKey, Pick<SoundSlotState, "sceneId" | "volume" | "silence">>>;
  masterVolume?: number;
  activeRecipeId?: string | null;
}

export interface SoundSlotState {
  sceneId: string | null;
  volume: number;
  muted: boolean;
  /** Why its scene isn't heard: it still loads, or could not be loaded and is tried again now and then. */
  silence?: "loading" | "missing";
}

export interface SoundPlayerState {
  isPlaying: boolean;
  isStarting: boolean;
  currentSceneId: string | null;
  volume: number;
  timerMinutes: number;
  /** In epoch milliseconds; 0 while no countdown is planned. */
  timerEndsAt: number;
  isFadingOut: boolean;
  activeRecipeId: string | null;
  slots: Record<SoundSlotKey, SoundSlotState>;
}

export type PausedReason = "user" | "session" | "sensor_sleep";
