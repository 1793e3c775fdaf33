import { taskDay } from "@/core/days";
import { startTicker } from "./mixClock";
import { hasLockScreen, requestLockScreen } from "./mixLockScreen";
import { restartSilentSlot } from "./mixSlots";
import { mix, primaryScene, slots } from "./mixState";
import { reportSoundPlay } from "./playClock";

const TICK_MS = 1000;
const REPORT_EVERY_S = 15;
const WATCH_FROM = 4;
const LOCK_SCREEN_FROM = 8;

let stopTicking: (() => void) | undefined;
let day = "";
let daySeconds = 0;
/** Seconds of undisturbed sound since the last pause or stop. */
let audibleSeconds = 0;

function rollDay(): void {
  const today = taskDay();
  if (today === day) return;
  day = today;
  daySeconds = 0;
}

function report(): void {
  reportSoundPlay({
    recipeId: mix.activeRecipeId,
    primarySound: primaryScene()?.id,
    hasNoiseLayer: mix.slots.slotB.sceneId !== null,
    durationSeconds: daySeconds,
  });
}

function tick(): void {
  if (!mix.isPlaying) return;
  rollDay();
  daySeconds += 1;
  if (daySeconds % REPORT_EVERY_S === 0) report();
  if (!mix.isWanted || mix.isFadingOut) return;
  audibleSeconds += 1;
  if (audibleSeconds >= WATCH_FROM) slots().forEach(restartSilentSlot);
  if (audibleSeconds >= LOCK_SCREEN_FROM && !hasLockScreen()) requestLockScreen();
}

export function startPlayTracking(): void {
  rollDay();
  stopTicking ??= startTicker(TICK_MS, tick);
}

/** Ends the count and reports it, with the mix as it still stands. */
export function stopPlayTracking(): void {
  stopTicking?.();
  stopTicking = undefined;
  report();
}

export function forgetAudibleSeconds(): void {
  audibleSeconds = 0;
}

export function getTodaySoundPlaySeconds(): number {
  rollDay();
  return daySeconds;
}
