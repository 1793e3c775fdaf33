import { createLog } from "@/core/log";
import {
  isAudioSessionOwnerActive,
  prepareBgmAudioSession,
  resumeBgmAtRelease,
} from "@/features/sound/voice/audioSession";
import { type FormerMix, forgetMix, putMixBack, setMixAside } from "./formerMix";
import { cancelFades } from "./mixFades";
import { getRecipeById, loadLastMixState, saveLastMixState } from "./mixRecipes";
import { pausePlayers, playSlot, releaseSlots, startSlot } from "./mixSlots";
import { hasActiveSoundScene, isMeantToSound, isMixOn, mix, notifyMix, type Slot, slots, wakeSlots } from "./mixState";
import { cancelCountdown, enterPlaying, goOnWithTimer, pauseMix, restartTimer } from "./mixTransport";
import { notePlayed } from "./playedMixes";
import { acquireSleepMediaFocus } from "./sleepMediaFocus";
import { getSoundScene, isNoiseSource } from "./soundScenes";
import { type LastMixState, SLOT_KEYS, type SoundRecipe } from "./types";

const log = createLog("mixEngine");

export function saveCurrentMix(): void {
  const { slotA, slotB, slotC } = mix.slots;
  const keep = ({ sceneId, volume, own, silence }: Slot) => ({ sceneId, volume: own?.volume ?? volume, silence });
  const now: LastMixState = {
    slots: { slotA: keep(slotA), slotB: keep(slotB), slotC: keep(slotC) },
    masterVolume: mix.volume,
    activeRecipeId: mix.activeRecipeId,
  };
  saveLastMixState(now);
  notePlayed(now);
}

/** The phone's sound must be free, and other apps must be quiet. */
const openSession = async (): Promise<boolean> => (await prepareBgmAudioSession()) && (await acquireSleepMediaFocus());

/** Ends a start that failed. The scenes stay for another try. */
function giveUpStart(): false {
  pausePlayers();
  Object.assign(mix, { isStarting: false, isPlaying: false, isWanted: false, pausedReason: null, timerEndsAt: 0 });
  notifyMix();
  return false;
}

/**
 * False when the session is free. While somebody speaks or listens, a start waits as a paused mix does; the night's
 * recording ends in the morning, and nobody wants his sleep sounds then.
 */
function isSessionTaken(): boolean {
  if (isAudioSessionOwnerActive("sleep_monitor")) return !giveUpStart();
  if (!resumeBgmAtRelease()) return false;
  cancelCountdown();
  Object.assign(mix, { isWanted: true, isStarting: false, pausedReason: "session", timerEndsAt: 0 });
  notifyMix();
  return true;
}

function commit(generation: number, label: string, answers: boolean[]): boolean {
  if (generation !== mix.generation) return false;
  mix.isStarting = false;
  const wanted = slots().filter(isMeantToSound);
  const silent = wanted.filter(({ player }) => !player);
  if (silent.length === wanted.length) {
    log.warn("起播后没有任何可听槽位:", label, answers);
    return giveUpStart();
  }
  if (silent.length > 0) log.warn("部分槽位未起播，已出声层继续:", label, answers);
  enterPlaying();
  restartTimer();
  saveCurrentMix();
  notifyMix();
  return true;
}

let former: FormerMix | null = null;

/** What came of a start decides about the mix before it, unless a newer start has taken that over. */
function settleFormer(generation: number, isHeard: boolean): void {
  if (former?.generation !== generation) return;
  const settled = former;
  former = null;
  // A start may also wait for its turn, or was stopped meanwhile.
  const isUnopened = !isHeard && generation === mix.generation && slots().some(({ silence }) => silence === "missing");
  if (isUnopened) putMixBack(settled);
  else forgetMix(settled);
}

/** Replaces the whole mix: `fill` puts the new scenes into the emptied slots. */
async function startMix(label: string, recipeId: string | null, fill: () => void, given?: number): Promise<boolean> {
  mix.generation += 1;
  const { generation } = mix;
  if (mix.isPlaying) former = { ...setMixAside(), generation };
  else if (former) former.generation = generation;
  // "In half an hour" was said of the night, not of the rain: another sound doesn't count anew.
  const chosen = mix.chosenMinutes ?? given ?? 0;
  const minutes = mix.timerEndsAt && given ? Math.min(given, chosen) : chosen;
  const isHeard = await fillAndStart(label, recipeId, fill, minutes);
  settleFormer(generation, isHeard);
  return isHeard;
}

/** Empties the slots, and fills and starts them. */
async function fillAndStart(label: string, recipeId: string | null, fill: () => void, timerMinutes: number) {
  const { generation } = mix;
  cancelCountdown();
  cancelFades();
  releaseSlots();
  wakeSlots();
  Object.assign(mix, {
    activeRecipeId: recipeId,
    isWanted: true,
    isPlaying: false,
    isStarting: true,
    pausedReason: null,
    timerMinutes,
    timerEndsAt: 0,
  });
  fill();
  notifyMix();
  if (isSessionTaken()) return false;
  const isOpen = await openSession();
  if (generation !== mix.generation) return false;
  if (!isOpen) return giveUpStart();
  const answers = await Promise.all(slots().map((slot) => startSlot(slot, generation)));
  return commit(generation, label, answers);
}

/**
 * A recipe, or the id of a built-in one. A timer given here is for this start alone, and the user's own goes before it; while
 * one runs down, the shorter of both counts.
 */
export async function playRecipe(wanted: SoundRecipe | string, timerMinutes?: number): Promise<boolean> {
  const recipe = typeof wanted === "string" ? getRecipeById(wanted) : wanted;
  if (!recipe) return false;
  const fill = () => {
    if (typeof recipe.masterVolume === "number") mix.volume = recipe.masterVolume;
    for (const key of SLOT_KEYS) {
      const { sceneId = null, volume, muted = false } = recipe.slots[key];
      Object.assign(mix.slots[key], { sceneId, volume, muted });
    }
  };
  return startMix(recipe.id, recipe.id, fill, timerMinutes);
}

/** Plays a mix again that was heard before, as loud as the sound is now. */
export async function playAgain({ slots: layers, activeRecipeId = null }: LastMixState, timerMinutes?: number) {
  const fill = () => {
    for (const key of SLOT_KEYS) {
      const { sceneId = null, volume = 0 } = layers[key] ?? {};
      Object.assign(mix.slots[key], { sceneId, volume, muted: false });
    }
  };
  return startMix("played before", activeRecipeId, fill, timerMinutes);
}

/** Plays one scene alone: a noise in slot B, any other in slot A. Chat cards also hand in the ids of recipes. */
export async function playScene(id: string, timerMinutes?: number): Promise<boolean> {
  if (getRecipeById(id)) return playRecipe(id, timerMinutes);
  if (!getSoundScene(id)) return false;
  const isNoise = isNoiseSource(id);
  const fill = () => {
    for (const slot of slots()) slot.sceneId = null;
    const slot = isNoise ? mix.slots.slotB : mix.slots.slotA;
    Object.assign(slot, { sceneId: id, volume: isNoise ? 1 : 0.85, muted: false });
  };
  return startMix(id, null, fill, timerMinutes);
}

async function soundAssigned(slot: Slot, generation: number): Promise<boolean> {
  if (!isMeantToSound(slot)) return false;
  if (slot.player) {
    playSlot(slot);
    return true;
  }
  return (await startSlot(slot, generation)) && slot.player !== null;
}

/** Gives every slot that has a scene its sound, and leaves those alone that sound already. */
export async function startAssignedSlots(): Promise<boolean> {
  const wasPlaying = mix.isPlaying;
  if (!wasPlaying && mix.pausedReason !== "session") wakeSlots();
  if (!hasActiveSoundScene() || (!wasPlaying && isSessionTaken())) return false;
  if (!wasPlaying) {
    mix.generation += 1;
    Object.assign(mix, { isStarting: true, pausedReason: null });
    cancelFades();
    notifyMix();
  }
  const { generation } = mix;
  const isCurrent = () => generation === mix.generation;
  const fail = () => {
    if (isCurrent()) mix.isStarting = false;
    notifyMix();
    return false;
  };
  if (!(await openSession()) || !isCurrent()) return fail();
  let sounding = 0;
  for (const slot of slots()) {
    if (await soundAssigned(slot, generation)) sounding += 1;
    if (!isCurrent()) return fail();
  }
  if (sounding === 0) return fail();
  mix.isStarting = false;
  enterPlaying();
  restartTimer();
  saveCurrentMix();
  notifyMix();
  return true;
}

/** Answers whether sound plays, once it does; one that has to wait for the session answers false. */
export async function resumeMix(): Promise<boolean> {
  const isInterrupted = mix.pausedReason === "session" && mix.timerEndsAt > 0;
  if (!mix.isPlaying && mix.pausedReason !== "session") wakeSlots();
  if (!hasActiveSoundScene() || (!mix.isPlaying && isSessionTaken())) return false;
  if (slots().some((slot) => isMeantToSound(slot) && !slot.player)) return startAssignedSlots();
  // A bed that was left in the middle of a fade left the mix half faded.
  if (!mix.isPlaying) cancelFades();
  slots().forEach(playSlot);
  void acquireSleepMediaFocus();
  enterPlaying();
  if (isInterrupted) goOnWithTimer();
  else restartTimer();
  notifyMix();
  return true;
}

/** Answers whether sound plays now; a resume that has to load or wait first answers false. */
export function togglePlayback(): boolean {
  if (!hasActiveSoundScene()) return false;
  if (isMixOn()) pauseMix();
  else void resumeMix();
  return mix.isPlaying;
}

/** Brings back the scenes of the last mix without playing them. A mix that sounds, or could go on, stays. */
export async function restoreLastMixState(): Promise<boolean> {
  const last = await loadLastMixState();
  if (!last) return false;
  if (isMixOn() || slots().some(({ player }) => player)) return true;
  mix.volume = last.masterVolume ?? 0.7;
  mix.activeRecipeId = last.activeRecipeId ?? null;
  for (const key of SLOT_KEYS) {
    const stored = last.slots[key];
    if (stored) Object.assign(mix.slots[key], { sceneId: stored.sceneId ?? null, volume: stored.volume });
  }
  notifyMix();
  return true;
}
