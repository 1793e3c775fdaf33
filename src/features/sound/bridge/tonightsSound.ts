import { createEmitter } from "@/core/emitter";
import { HOUR_MS } from "@/core/time";
import { getPlaybackPausedReason, getPlayerState, subscribePlayerState } from "@/features/sound/sound";
import { isNightSleepWindow } from "./sleepWindows";

const NIGHT_MS = 12 * HOUR_MS;
/** How long before its time the timer may have ended the sound: a fade ends within its last step. */
const TIMER_SLACK_MS = 2000;

let before = getPlayerState();
let pausedFor = getPlaybackPausedReason();
let lastHeardAt: number | null = null;
let isEndedByUser = false;

const starts = createEmitter();
/** Called when sound begins that no sensor has brought back. */
export const subscribeSoundStarts = starts.subscribe;

let isOwnStart = false;

/** Sound that begins during this is the sensor's doing and not the user's. */
export async function bringBack(start: () => Promise<boolean>): Promise<boolean> {
  isOwnStart = true;
  try {
    return await start();
  } finally {
    isOwnStart = false;
  }
}

/** Sound ends by a finger, or by itself: the timer, a sensor, somebody who has the floor. */
function wasEndedByUser(): boolean {
  const reason = getPlaybackPausedReason();
  const hasRungOut = before.timerEndsAt > 0 && Date.now() >= before.timerEndsAt - TIMER_SLACK_MS;
  return reason === "user" || (reason === null && !hasRungOut);
}

subscribePlayerState(() => {
  const now = getPlayerState();
  if (now.isPlaying !== before.isPlaying) {
    lastHeardAt = Date.now();
    if (!now.isPlaying) isEndedByUser = !now.isStarting && wasEndedByUser();
    else if (!isOwnStart && pausedFor !== "session") {
      isEndedByUser = false;
      starts.emit();
    }
  }
  before = now;
  pausedFor = getPlaybackPausedReason();
});

/** Whether this night has had sound, up to now. */
export function hadSoundTonight(now = Date.now()): boolean {
  if (before.isPlaying) return true;
  return lastHeardAt !== null && now - lastHeardAt < NIGHT_MS && isNightSleepWindow(lastHeardAt);
}

/** A sound that the user has turned off stays off until he wants one again. */
export const mayBringSoundBack = (): boolean => hadSoundTonight() && !isEndedByUser;
