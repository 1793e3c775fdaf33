import { isAppActive } from "@/platform/appState";
import { startTimer } from "./mixClock";
import { cancelFades, cancelSensorFades, fadeOut, timerFade } from "./mixFades";
import { leaveLockScreen, refreshLockScreen, requestLockScreen } from "./mixLockScreen";
import { applyGains, pausePlayers, releaseSlot } from "./mixSlots";
import { mix, notifyMix, slots } from "./mixState";
import { forgetAudibleSeconds, startPlayTracking, stopPlayTracking } from "./playTracking";
import { releaseSleepMediaFocus } from "./sleepMediaFocus";
import type { PausedReason } from "./types";

const FADE_MS = 30_000;
const FADE_STEP_MS = 500;
const MINUTE_MS = 60_000;

let stopCountdown = () => {};

export const cancelCountdown = (): void => stopCountdown();

/** Silences the mix and keeps the players: every pause and stop goes through here. */
export function haltMix(reason: PausedReason): void {
  // What still loads must not begin to sound now.
  mix.generation += 1;
  mix.isStarting = false;
  mix.unopened = [];
  for (const slot of slots()) if (slot.silence === "loading") slot.silence = undefined;
  pausePlayers();
  leaveLockScreen();
  mix.isPlaying = false;
  mix.pausedReason = reason;
  stopPlayTracking();
}

export function enterPlaying(): void {
  mix.isWanted = true;
  mix.isPlaying = true;
  mix.pausedReason = null;
  // Sound may begin in the dark, such as after Velmo's last word: without the lock screen's controls a phone soon ends
  // what plays there.
  if (isAppActive()) refreshLockScreen();
  else requestLockScreen();
  startPlayTracking();
}

export function pauseMix({ reason = "user" }: { reason?: PausedReason } = {}): void {
  if (reason === "user") mix.isWanted = false;
  haltMix(reason);
  releaseSleepMediaFocus();
  forgetAudibleSeconds();
  cancelFades();
  notifyMix();
}

export function stopPlayback(): void {
  mix.generation += 1;
  cancelCountdown();
  mix.timerEndsAt = 0;
  cancelFades();
  stopPlayTracking();
  forgetAudibleSeconds();
  releaseSleepMediaFocus();
  leaveLockScreen();
  for (const slot of slots()) {
    releaseSlot(slot);
    slot.sceneId = null;
  }
  Object.assign(mix, {
    activeRecipeId: null,
    isWanted: false,
    isPlaying: false,
    isStarting: false,
    pausedReason: null,
    timerMinutes: mix.chosenMinutes ?? 0,
  });
  notifyMix();
}

function endByTimer() {
  if (!mix.isPlaying) return stopPlayback();
  cancelSensorFades();
  mix.isFadingOut = true;
  notifyMix();
  timerFade.run(FADE_MS, FADE_STEP_MS, fadeOut, stopPlayback);
}

/** Counts the full minutes from now; the last half minute fades. */
export function scheduleTimer(minutes: number): void {
  cancelCountdown();
  cancelFades();
  applyGains();
  mix.timerMinutes = minutes;
  mix.timerEndsAt = 0;
  if (minutes <= 0) return;
  const length = minutes * MINUTE_MS;
  mix.timerEndsAt = Date.now() + length;
  stopCountdown = startTimer(Math.max(0, length - FADE_MS), endByTimer);
}

/** Counts on to the same moment: whoever was promised silence in half an hour has it, however much Velmo says until then. */
export function goOnWithTimer(endsAt = mix.timerEndsAt): void {
  const { timerMinutes } = mix;
  if (endsAt) scheduleTimer(Math.max(1, endsAt - Date.now()) / MINUTE_MS);
  mix.timerMinutes = timerMinutes;
}

export const restartTimer = (): void => {
  if (mix.timerMinutes > 0) scheduleTimer(mix.timerMinutes);
};

/** 0 plays the whole night. While nothing plays the minutes wait for the next start. */
export function setTimer(minutes: number): void {
  mix.chosenMinutes = Math.max(0, minutes);
  mix.timerMinutes = mix.chosenMinutes;
  if (mix.isPlaying || mix.isStarting) scheduleTimer(mix.timerMinutes);
  else {
    cancelCountdown();
    mix.timerEndsAt = 0;
  }
  notifyMix();
}
