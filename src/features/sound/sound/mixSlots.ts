import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import type { AudioPlayer, AudioSource, AudioStatus } from "@/platform/audio.types";
import { createAudioPlayer } from "@/platform/audioPlayer";
import { ringDueTimers } from "./mixClock";
import { isOnLockScreen, leaveLockScreen, requestLockScreen } from "./mixLockScreen";
import { isMeantToSound, mix, notifyMix, type Slot, slots } from "./mixState";
import { opens } from "./playerOpening";
import { resolveBundledAssetUri, resolveSoundUri } from "./soundCache";
import { getSoundScene } from "./soundScenes";
import type { SoundScene } from "./types";

const log = createLog("mixEngine");
const FORWARD_BUFFER_S = 15;
const TRACK_END_S = 0.2;
const RETRY_MS = 30_000;

export const unit = (value: number): number => Math.min(1, Math.max(0, value));

function calculateSlotGain(slot: Slot): number {
  if (!isMeantToSound(slot)) return 0;
  return unit(slot.volume * Math.min(mix.ceiling, mix.volume + mix.snoreBoost) * mix.fadeFactor);
}

export function applyGain(slot: Slot): void {
  if (slot.player) slot.player.volume = calculateSlotGain(slot);
}

export const applyGains = (): void => slots().forEach(applyGain);

const subscriptions = new WeakMap<AudioPlayer, () => void>();
/** The players that are to play, and whether they have done so yet. */
const orders = new WeakMap<AudioPlayer, "given" | "followed">();

const phoneSteps = createEmitter<[isPlaying: boolean]>();
/** The phone has paused a layer, or started one: pulled headphones, the lock screen and calls do so by themselves. */
export const subscribePhoneSteps = phoneSteps.subscribe;

const isAtEnd = ({ duration, currentTime }: AudioStatus): boolean =>
  duration > 0 && currentTime >= duration - TRACK_END_S;

function order(player: AudioPlayer): void {
  orders.set(player, "given");
  player.play();
}

/** Answers whether somebody else holds the player: it stands still in the middle of its track, and lacks nothing. */
function followPhone(player: AudioPlayer): boolean {
  const status = player.status();
  const given = orders.get(player);
  if (status.playing) {
    orders.set(player, "followed");
    if (!given) phoneSteps.emit(true);
    return false;
  }
  const { isLoaded, isBuffering, error } = status;
  const isHeld = given === "followed" && isLoaded && !isBuffering && !error && !isAtEnd(status);
  if (isHeld) phoneSteps.emit(false);
  return isHeld;
}

/** Takes in what the phone did to the players while nobody looked. */
export function catchUpWithPhone(): void {
  for (const { player } of slots()) {
    try {
      if (player) followPhone(player);
    } catch {
      // The watchdog makes a new player when sound is wanted.
    }
  }
}

export function silence(player: AudioPlayer): void {
  subscriptions.get(player)?.();
  try {
    player.loop = false;
    player.volume = 0;
    player.pause();
  } catch {
    // What can't be quieted is removed all the same.
  }
  try {
    player.remove();
  } catch {
    // A player that is gone already is as silent.
  }
}

export function releaseSlot(slot: Slot): void {
  const { player } = slot;
  if (isOnLockScreen(player)) leaveLockScreen();
  slot.player = null;
  slot.playableUri = null;
  slot.silence = undefined;
  if (player) silence(player);
}

export function releaseSlots(): void {
  leaveLockScreen();
  slots().forEach(releaseSlot);
}

export function pausePlayers(): void {
  for (const { player } of slots()) {
    try {
      if (player) orders.delete(player);
      player?.pause();
    } catch {
      // The watchdog makes a new player when sound is wanted again.
    }
  }
}

export function playSlot(slot: Slot): void {
  try {
    applyGain(slot);
    if (slot.player) order(slot.player);
  } catch {
    // The watchdog makes a new player.
  }
}

function replay(player: AudioPlayer): void {
  player.loop = true;
  orders.set(player, "given");
  const play = () => order(player);
  player
    .seekTo(0)
    .then(() => (mix.isWanted || mix.isPlaying) && play(), play)
    .catch(() => undefined);
}

/** A loop that ended all the same begins again, while sound is wanted. */
function keepLooping(player: AudioPlayer): void {
  const onStatus = ({ isLoaded, didJustFinish }: AudioStatus) => {
    if (!isLoaded || mix.isFadingOut) return;
    if (!player.loop) player.loop = true;
    if (didJustFinish && (mix.isWanted || mix.isPlaying || mix.isStarting)) replay(player);
  };
  const unsubscribe = player.subscribe((status) => {
    onStatus(status);
    // What the player told may be old by now: only the player itself knows how it does.
    if (status.playing !== (orders.get(player) === "followed")) followPhone(player);
    ringDueTimers();
  });
  subscriptions.set(player, unsubscribe);
}

function openLoop(source: AudioSource, volume: number, isRebuilt: boolean): AudioPlayer {
  const downloadFirst = typeof source !== "string" || /^https?:/i.test(source);
  const buffers = isRebuilt ? {} : { downloadFirst, forwardBuffer: FORWARD_BUFFER_S };
  const player = createAudioPlayer(source, { keepsSession: true, ...buffers });
  try {
    keepLooping(player);
    player.loop = true;
    player.volume = volume;
    order(player);
    return player;
  } catch (failure) {
    silence(player);
    throw failure;
  }
}

async function resolveSource({ id, name, uri }: SoundScene, slot: Slot): Promise<AudioSource> {
  try {
    return await (typeof uri === "string" ? resolveSoundUri(id, uri) : resolveBundledAssetUri(uri));
  } catch (failure) {
    log.warn("解析音源失败，回退原始地址:", slot.key, name, failure);
    return uri;
  }
}

/** Makes the slot sound its scene. False when it cannot, or when something newer came meanwhile. */
export async function startSlot(slot: Slot, generation: number): Promise<boolean> {
  const { sceneId } = slot;
  releaseSlot(slot);
  if (sceneId === null) return true;
  const scene = getSoundScene(sceneId);
  if (!scene) return false;
  slot.silence = "loading";
  const source = await resolveSource(scene, slot);
  if (generation !== mix.generation || slot.sceneId !== sceneId) return false;
  // Two starts of one slot may have waited side by side.
  releaseSlot(slot);
  Object.assign(slot, { playableUri: source, silence: "loading", retryAt: 0 });
  try {
    const player = openLoop(source, calculateSlotGain(slot), false);
    slot.player = player;
    const isOpen = await opens(player);
    if (slot.player !== player) return false;
    if (isOpen) {
      slot.silence = undefined;
      return generation === mix.generation;
    }
    slot.player = null;
    silence(player);
    throw new Error("the sound did not open");
  } catch (failure) {
    log.warn("启动槽位失败:", slot.key, scene.name, failure);
    slot.silence = "missing";
    return false;
  }
}

function rebuild(slot: Slot) {
  const { player, playableUri: source, sceneId } = slot;
  if (source === null || sceneId === null || !mix.isWanted || performance.now() < slot.retryAt) return;
  slot.retryAt = performance.now() + RETRY_MS;
  const wasOnLockScreen = isOnLockScreen(player);
  try {
    if (wasOnLockScreen) leaveLockScreen();
    slot.player = null;
    if (player) silence(player);
    slot.player = openLoop(source, calculateSlotGain(slot), true);
    if (wasOnLockScreen) requestLockScreen();
  } catch (failure) {
    log.warn("复活槽位失败:", slot.key, failure);
  }
}

/** Brings back a layer that fell silent by itself. */
export function restartSilentSlot(slot: Slot) {
  const { player } = slot;
  if (!mix.isPlaying || !isMeantToSound(slot)) return;
  if (!player) return rebuild(slot);
  try {
    const status = player.status();
    if (status.isLoaded && slot.silence) {
      slot.silence = undefined;
      notifyMix();
    }
    if (status.error) return rebuild(slot);
    if (status.playing || followPhone(player)) return;
    if (isAtEnd(status)) replay(player);
    else order(player);
  } catch {
    rebuild(slot);
  }
}
