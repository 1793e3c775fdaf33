import { saveCurrentMix, startAssignedSlots } from "./mixEngine";
import { ceilingLift, rescueFadeIn } from "./mixFades";
import { refreshLockScreen } from "./mixLockScreen";
import { applyGain, applyGains, releaseSlot, startSlot, unit } from "./mixSlots";
import { hasActiveSoundScene, isMeantToSound, isMixOn, mix, notifyMix, type Slot, slots, wakeSlot } from "./mixState";
import { stopPlayback } from "./mixTransport";
import { isNoiseSource } from "./soundScenes";
import type { SoundSlotKey } from "./types";

const MAX_SNORE_BOOST = 0.25;

/** A scene that was just chosen must be heard. */
function liftVolume(slot: Slot, sceneId: string): void {
  const isAlone = !slots().some((other) => other !== slot && isMeantToSound(other) && other.volume > 0.05);
  if (slot.key === "slotB" && isNoiseSource(sceneId) && isAlone && slot.volume < 0.8) slot.volume = 0.85;
  else if (!slot.muted && slot.volume < 0.08) slot.volume = 0.45;
}

/** Where the user sets a layer himself, the night's rescue raises it no further. */
function takeOver(slot: Slot): void {
  if (slot.key === "slotB") rescueFadeIn.cancel();
  wakeSlot(slot);
}

export async function setSlotScene(key: SoundSlotKey, sceneId: string | null): Promise<boolean> {
  const slot = mix.slots[key];
  if (slot.sceneId === sceneId) return true;
  mix.activeRecipeId = null;
  // A paused slot still has the player of its former scene.
  releaseSlot(slot);
  takeOver(slot);
  slot.sceneId = sceneId;
  if (sceneId !== null) liftVolume(slot, sceneId);
  let answer = true;
  if (mix.isPlaying) {
    const start = startSlot(slot, mix.generation);
    notifyMix();
    answer = await start;
    refreshLockScreen();
  } else if (sceneId !== null) answer = await startAssignedSlots();
  saveCurrentMix();
  if (isMixOn() && !hasActiveSoundScene()) stopPlayback();
  else notifyMix();
  return answer;
}

export function setSlotVolume(key: SoundSlotKey, volume: number): void {
  const slot = mix.slots[key];
  takeOver(slot);
  slot.volume = unit(volume);
  mix.activeRecipeId = null;
  applyGain(slot);
  // A finger on a fader sets the volume many times while the sound still loads.
  const isOnItsWay = mix.isStarting || slot.silence;
  if (isMeantToSound(slot) && slot.volume > 0.02 && !slot.player && !isOnItsWay) void startAssignedSlots();
  saveCurrentMix();
  notifyMix();
}

export function setSlotMuted(key: SoundSlotKey, muted: boolean): void {
  const slot = mix.slots[key];
  slot.muted = muted;
  if (slot.own) slot.own.muted = muted;
  slot.isAsleep = false;
  applyGain(slot);
  // A start has passed over this slot if it was muted.
  const isOn = mix.isPlaying || mix.isStarting;
  if (isOn && isMeantToSound(slot) && !slot.player && !slot.silence) {
    void startSlot(slot, mix.generation).then(notifyMix);
  }
  saveCurrentMix();
  notifyMix();
}

export function setVolume(volume: number): void {
  mix.volume = unit(volume);
  applyGains();
  saveCurrentMix();
  notifyMix();
}

export const setMasterVolume = setVolume;

const LIFT_MS = 20_000;
const LIFT_STEP_MS = 500;

/** Keeps the whole mix quiet without touching the user's volume. */
export function setMixCeiling(ceiling: number): void {
  ceilingLift.cancel();
  mix.ceiling = unit(ceiling);
  applyGains();
}

/** Ends the ceiling. What was hardly heard for minutes comes back slowly: a jump would wake who has just grown calm. */
export function liftMixCeiling() {
  const from = mix.ceiling;
  const rise = unit(mix.volume + mix.snoreBoost) - from;
  if (rise <= 0 || !isMixOn()) return setMixCeiling(1);
  const lift = (progress: number) => {
    mix.ceiling = from + rise * progress;
    applyGains();
  };
  ceilingLift.run(LIFT_MS, LIFT_STEP_MS, lift, () => setMixCeiling(1));
}

/** Lifts the whole mix a little while somebody snores. */
export function setSnoreMaskingBoost(boost: number): void {
  const next = Math.min(MAX_SNORE_BOOST, Math.max(0, boost));
  if (next === mix.snoreBoost) return;
  mix.snoreBoost = next;
  applyGains();
  notifyMix();
}

export const getSnoreMaskingBoost = (): number => mix.snoreBoost;
