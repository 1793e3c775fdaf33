import { createEmitter } from "@/core/emitter";
import type { AudioPlayer, AudioSource } from "@/platform/audio.types";
import { getSoundScene } from "./soundScenes";
import { type PausedReason, SLOT_KEYS, type SoundPlayerState, type SoundSlotKey, type SoundSlotState } from "./types";

export interface Slot extends SoundSlotState {
  key: SoundSlotKey;
  player: AudioPlayer | null;
  /** What the player was made from, so that it can be made again. */
  playableUri: AudioSource | null;
  /** While the slot's sound is missing: when to try again, by `performance.now`. */
  retryAt: number;
  /** The slot went silent with the sleeper, and stays so until the user wants sound again. */
  isAsleep: boolean;
  /** What the user had set, before the night's rescue turned it down. */
  own?: Pick<SoundSlotState, "volume" | "muted">;
}

const emptySlot = (key: SoundSlotKey, volume: number): Slot => ({
  key,
  sceneId: null,
  volume,
  muted: false,
  player: null,
  playableUri: null,
  retryAt: 0,
  isAsleep: false,
});

/** The one mix of this phone. Every file beside this one works on it and tells `notifyMix` when it is done. */
export const mix = {
  slots: { slotA: emptySlot("slotA", 0.7), slotB: emptySlot("slotB", 0.3), slotC: emptySlot("slotC", 0.1) },
  volume: 0.7,
  /** The loudest that may be heard for a while, whatever the user's volume; never stored. */
  ceiling: 1,
  activeRecipeId: null as string | null,
  /** The user asked for sound and has neither paused nor stopped it since. */
  isWanted: false,
  isPlaying: false,
  isStarting: false,
  pausedReason: null as PausedReason | null,
  /** Each start compares its own number with this one after every wait: a newer start has raised it. */
  generation: 0,
  /** The scenes that were asked for last, where none of them opened and the mix before them plays on. */
  unopened: [] as readonly string[],
  /** The timer of this mix. */
  timerMinutes: 0,
  /** The timer that the user set, for every mix; null while he never did. */
  chosenMinutes: null as number | null,
  timerEndsAt: 0,
  fadeFactor: 1,
  isFadingOut: false,
  snoreBoost: 0,
};

const changed = createEmitter();
let snapshot: SoundPlayerState | undefined;

export const slots = (): Slot[] => SLOT_KEYS.map((key) => mix.slots[key]);
/** Whether the mix sounds, is about to, or waits until somebody has spoken. */
export const isMixOn = (): boolean => mix.isPlaying || mix.isStarting || mix.pausedReason === "session";
export const hasActiveSoundScene = (): boolean => slots().some(({ sceneId }) => sceneId !== null);
export const isMeantToSound = ({ sceneId, muted, isAsleep }: Slot): boolean => sceneId !== null && !muted && !isAsleep;
export const unopenedScenes = (): readonly string[] => mix.unopened;
/** The user asks for sound anew. */
export function wakeSlot(slot: Slot): void {
  Object.assign(slot, slot.own, { isAsleep: false, own: undefined });
  mix.unopened = [];
}
export const wakeSlots = (): void => slots().forEach(wakeSlot);
/** The scene that stands for the mix: one that is heard goes before one that doesn't load. */
export function primaryScene() {
  const filled = slots().filter(({ sceneId }) => getSoundScene(sceneId));
  return getSoundScene((filled.find(({ silence }) => silence !== "missing") ?? filled[0])?.sceneId);
}

function readMix(): SoundPlayerState {
  const slot = ({ sceneId, volume, muted, silence }: Slot): SoundSlotState => ({ sceneId, volume, muted, silence });
  const { slotA, slotB, slotC } = mix.slots;
  return {
    isPlaying: mix.isPlaying,
    isStarting: mix.isStarting,
    currentSceneId: primaryScene()?.id ?? null,
    volume: mix.volume,
    timerMinutes: mix.timerMinutes,
    timerEndsAt: mix.timerEndsAt,
    isFadingOut: mix.isFadingOut,
    activeRecipeId: mix.activeRecipeId,
    slots: { slotA: slot(slotA), slotB: slot(slotB), slotC: slot(slotC) },
  };
}

/** The same object for as long as nothing in it has changed: screens redraw by its identity. */
export function getPlayerState(): SoundPlayerState {
  const now = readMix();
  if (JSON.stringify(now) !== JSON.stringify(snapshot)) snapshot = now;
  return snapshot ?? now;
}

export function notifyMix(): void {
  getPlayerState();
  changed.emit();
}

export const subscribePlayerState = changed.subscribe;
export const getIntentPlaying = (): boolean => mix.isWanted;
export const getPlaybackPausedReason = (): PausedReason | null => mix.pausedReason;
