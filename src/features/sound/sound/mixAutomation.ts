import {
  isAudioSessionOwnerActive,
  prepareBgmAudioSession,
  registerBgmSessionHooks,
} from "@/features/sound/voice/audioSession";
import { subscribeAppState } from "@/platform/appState";
import { whenSeen } from "@/platform/whenSeen";
import { ringDueTimers } from "./mixClock";
import { resumeMix } from "./mixEngine";
import { cancelFades, cancelSensorFades, fadeOut, rescueFadeIn, sensorFadeOut } from "./mixFades";
import { leaveLockScreen, refreshLockScreen, requestLockScreen } from "./mixLockScreen";
import { applyGain, applyGains, catchUpWithPhone, pausePlayers, startSlot, subscribePhoneSteps } from "./mixSlots";
import { hasActiveSoundScene, isMeantToSound, mix, notifyMix, slots } from "./mixState";
import { enterPlaying, haltMix, pauseMix, stopPlayback } from "./mixTransport";
import { releaseSleepMediaFocus } from "./sleepMediaFocus";
import { tellFailedStart } from "./whyNoSound";

const SLEEP_FADE_MS = 300_000;
const RESCUE_FADE_MS = 60_000;
const RESCUE_VOLUME = 0.2;
const RESCUE_SCENE = "noise_brown";

const stepOf = (lengthMs: number, parts: number, longest: number) =>
  Math.min(longest, Math.max(50, Math.floor(lengthMs / parts)));

/** The sleeper has fallen asleep: the sound goes away slowly and can come back. */
export function triggerSensorSleepFadeOut(lengthMs = SLEEP_FADE_MS): void {
  cancelSensorFades();
  if (!mix.isPlaying) {
    mix.pausedReason = "sensor_sleep";
    notifyMix();
    return;
  }
  mix.isFadingOut = true;
  notifyMix();
  sensorFadeOut.run(lengthMs, stepOf(lengthMs, 50, 1000), fadeOut, () => {
    mix.fadeFactor = 1;
    mix.isFadingOut = false;
    haltMix("sensor_sleep");
    notifyMix();
  });
}

/** The sound stays after all, as loud as it was. */
export function endSensorSleepFadeOut(): void {
  if (!sensorFadeOut.isRunning()) return;
  cancelSensorFades();
  mix.fadeFactor = 1;
  applyGains();
  notifyMix();
}

/** The sleeper has woken at night: a deep noise rises from nothing. */
export async function triggerSensorNightRescueFadeIn(
  lengthMs = RESCUE_FADE_MS,
  targetVolume = RESCUE_VOLUME,
): Promise<boolean> {
  cancelSensorFades();
  if (!(await prepareBgmAudioSession())) return false;
  const slot = mix.slots.slotB;
  // The rest of a mix that was silent must not burst out when this layer fades, or when somebody has spoken.
  if (!mix.isPlaying) for (const other of slots()) other.isAsleep = other !== slot;
  slot.own ??= { volume: slot.volume, muted: slot.muted && slot.sceneId !== null };
  Object.assign(slot, { sceneId: slot.sceneId ?? RESCUE_SCENE, muted: false, volume: 0 });
  if (!(await startSlot(slot, mix.generation))) return false;
  enterPlaying();
  const rise = (progress: number) => {
    slot.volume = targetVolume * progress;
    applyGain(slot);
    notifyMix();
  };
  rescueFadeIn.run(lengthMs, stepOf(lengthMs, 40, 500), rise, () => undefined);
  notifyMix();
  return true;
}

/** The bed is empty: silence at once. */
export function triggerBedExitMute(): void {
  cancelSensorFades();
  if (!mix.isPlaying) return;
  haltMix("sensor_sleep");
  notifyMix();
}

export const prepareSleepAudio = async (): Promise<void> => void (await prepareBgmAudioSession());

/** Pauses for what needs the phone's sound, such as speech. A mix that still loads waits like one that plays. */
export function pauseBgmForCoordinator(): boolean {
  leaveLockScreen();
  releaseSleepMediaFocus();
  if (!mix.isPlaying && !mix.isStarting) return false;
  // A mix that is only paused for the night's recording would come back in the morning.
  if (isAudioSessionOwnerActive("sleep_monitor")) {
    pauseMix();
    return false;
  }
  haltMix("session");
  cancelFades();
  notifyMix();
  return true;
}

export function resumeBgmAfterCoordinator(): void {
  ringDueTimers();
  if (mix.pausedReason === "session") void resumeMix().then(tellFailedStart);
}

/** The screens on which it could be stopped are gone. Who sleeps beside a locked phone keeps his sound until he looks. */
export const stopPlaybackWhenSeen = () => whenSeen(stopPlayback);

const isAnyPlayerSounding = () =>
  slots().some((slot) => {
    try {
      return isMeantToSound(slot) && slot.player?.status().playing;
    } catch {
      return false;
    }
  });

function onAppState(isActive: boolean): void {
  // A phone that froze the app at night froze its timers, too.
  if (isActive && mix.isPlaying && mix.timerEndsAt > 0 && Date.now() >= mix.timerEndsAt) stopPlayback();
  if (!hasActiveSoundScene()) return;
  if (!isActive) {
    if (mix.isPlaying) requestLockScreen();
    return;
  }
  // Sound that began in the dark has a mode of its own on some phones, without controls.
  if (mix.isPlaying) void prepareBgmAudioSession().then(refreshLockScreen);
  else refreshLockScreen();
  catchUpWithPhone();
  const isSounding = isAnyPlayerSounding();
  if (mix.isPlaying && !isSounding) void resumeMix();
  else if (!mix.isPlaying && isSounding && mix.isWanted) {
    enterPlaying();
    notifyMix();
  }
}

/** The phone reaches single layers, such as the one on the lock screen: the whole mix goes with it. */
async function goWithPhone(isPlaying: boolean): Promise<void> {
  if (!isPlaying) return pauseMix();
  // Somebody else has the floor, or the night is recorded.
  if (!(await resumeMix()) && !mix.isPlaying && !mix.isStarting) pausePlayers();
}

/** Listens to the phone; called once, when the player is first loaded. */
export function attachSoundPlaybackLifecycle(): () => void {
  const detach = [
    subscribeAppState(onAppState),
    subscribePhoneSteps((isPlaying) => void goWithPhone(isPlaying)),
    registerBgmSessionHooks({ pause: pauseBgmForCoordinator, resume: resumeBgmAfterCoordinator }),
  ];
  return () => {
    for (const end of detach) end();
  };
}

attachSoundPlaybackLifecycle();
