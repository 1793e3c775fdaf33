/*
 * Reads the state anew on each trigger and hands it to the caller, reporting a changed phase
 * first.
 */
import { useEffect, useEffectEvent, useRef } from "react";
import { subscribeMinutes } from "@/core/minutes";
import { type CircadianState, getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { getPendingNotes } from "@/features/talk/chat/text/companionContent";
import { subscribeAppState } from "@/platform/appState";

/** Keeps Velmo's hour current: at once, every minute, and whenever the app comes back to the front. */
export function useCircadianTicker(
  onState: (state: CircadianState) => void,
  onPhaseChange?: (previous: CircadianState["phase"], next: CircadianState) => void,
): void {
  // Undefined until the first refresh, so mounting never counts as a phase change.
  const last = useRef<CircadianState["phase"]>(undefined);
  const refresh = useEffectEvent(() => {
    const state = getCircadianState(getPendingNotes());
    const previous = last.current;
    // Stored before the callbacks run, so a refresh set off from within them wouldn't report the
    // same change twice.
    last.current = state.phase;
    if (previous && previous !== state.phase) onPhaseChange?.(previous, state);
    onState(state);
  });
  useEffect(() => {
    refresh();
    const leave = [
      subscribeMinutes(() => refresh()),
      subscribeAppState((isActive) => {
        // Going to the background is ignored; only the return refreshes.
        if (isActive) refresh();
      }),
    ];
    return () => {
      for (const end of leave) end();
    };
  }, []);
}
