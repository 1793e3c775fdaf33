import type { AudioPlayer, AudioStatus } from "@/platform/audio.types";
import { startTimer } from "./mixClock";

const OPEN_LIMIT_MS = 20_000;

/** A player promises to play before it has its file: without a network it never does. */
export function opens(player: AudioPlayer, limitMs = OPEN_LIMIT_MS): Promise<boolean> {
  return new Promise((resolve) => {
    const settle = (isOpen: boolean) => {
      stopLimit();
      unsubscribe();
      resolve(isOpen);
    };
    const look = ({ isLoaded, error }: AudioStatus) => {
      if (isLoaded || error) settle(isLoaded);
    };
    const stopLimit = startTimer(limitMs, () => settle(false));
    const unsubscribe = player.subscribe(look);
    look(player.status());
  });
}
