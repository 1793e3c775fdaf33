import {
  getPlaybackPausedReason,
  getPlayerState,
  hasActiveSoundScene,
  isMixOn,
  scenesOf,
} from "@/features/sound/sound";

/** What is heard now. */
export interface Playing {
  /** "paused": by the user, who may want it to go on. */
  state: "silent" | "paused" | "on";
  /** The scenes that are heard, or were until the pause. */
  sceneIds: readonly string[];
}

export function whatPlays(): Playing {
  const isPaused = getPlaybackPausedReason() === "user" && hasActiveSoundScene();
  const state = isMixOn() ? "on" : isPaused ? "paused" : "silent";
  return { state, sceneIds: state === "silent" ? [] : scenesOf(getPlayerState()) };
}

/** There is nothing to change while nothing plays, but a sound that was named can begin. */
export const isSilent = (): boolean => whatPlays().state === "silent";
