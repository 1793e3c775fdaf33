import { useSyncExternalStore } from "react";
import { getPlayerState, subscribePlayerState } from "./mixState";
import type { SoundPlayerState } from "./types";

/** The mix as it stands now; whoever shows it redraws when anything in it has changed. */
export const useSoundPlayerState = (): SoundPlayerState =>
  useSyncExternalStore(subscribePlayerState, getPlayerState, getPlayerState);

/** Some plain data of the mix, so that a finger on one fader redraws that fader alone. */
export function useSoundPlayerPart<T extends object>(pick: (state: SoundPlayerState) => T): T {
  const read = () => JSON.stringify(pick(getPlayerState()));
  return JSON.parse(useSyncExternalStore(subscribePlayerState, read, read));
}
