import { useSyncExternalStore } from "react";
import { getSpeechPhase, subscribeSpeechPhase } from "./speechPhases";
import type { SpeechPhase } from "./speechTypes";

/** Whether what has this cache key is being prepared, spoken, paused or nothing of it. */
export function useSpeechPhase(key: string): SpeechPhase {
  return useSyncExternalStore(
    (onChange) => subscribeSpeechPhase(key, onChange),
    () => getSpeechPhase(key),
  );
}
