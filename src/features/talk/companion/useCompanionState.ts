import { useEffect, useState, useSyncExternalStore } from "react";
import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { getForceWakeRemainingMs, isForceAwake, subscribeForceWake } from "@/features/mind/velmo/persona/forcedWake";
import {
  ensureCircadianGraceLoaded,
  isCircadianGraceActive,
  subscribeCircadianGrace,
} from "@/features/mind/velmo/persona/grace";
import { snapshotFromCircadian } from "@/features/mind/velmo/persona/personalitySnapshot";
import { subscribeDanger } from "@/features/talk/chat/routing/alarmCard";
import { wasAlarmedLately } from "@/features/talk/chat/routing/howThingsStand";
import { getPendingNotes } from "@/features/talk/chat/text/companionContent";
import type { SleepPersona } from "@/features/user/profile/types";
import { getPhaseChangeToast } from "./circadian/phaseHelp";
import { useCircadianTicker } from "./circadian/useCircadianTicker";

/** New users find Velmo awake at any hour, for a few days. */
function useCircadianGrace(): boolean {
  const [isActive, setActive] = useState(() => isCircadianGraceActive());
  useEffect(() => {
    const refresh = () => setActive(isCircadianGraceActive());
    void ensureCircadianGraceLoaded().then(refresh);
    return subscribeCircadianGrace(refresh);
  }, []);
  return isActive;
}

/** Velmo's hour, and what it makes of Velmo. */
export function useCompanionState(
  persona: SleepPersona | null,
  isVisible: boolean,
  isReady: boolean,
  onShowToast: (text: string) => void,
) {
  const [circadianState, setCircadianState] = useState(() => getCircadianState(getPendingNotes()));
  const [isRising, setRising] = useState(circadianState.phase === "rising");
  /** Nobody in danger is left alone, or talked to half asleep. */
  const isNeeded = useSyncExternalStore(subscribeDanger, wasAlarmedLately, wasAlarmedLately);
  // Nor does it get up before his eyes.
  if (isNeeded && isRising) setRising(false);
  const circadianGraceActive = useCircadianGrace() || isNeeded;
  const isAwakeByForce = useSyncExternalStore(subscribeForceWake, isForceAwake, isForceAwake) && !isNeeded;
  useCircadianTicker(setCircadianState, (previous, next) => {
    const rises = next.phase === "rising";
    // Who is kept up neither falls asleep nor wakes, least of all in the middle of a talk.
    if ((isAwakeByForce || circadianGraceActive) && (rises || !next.canChat)) return;
    const toast = getPhaseChangeToast(previous, next.phase);
    if (isVisible && toast && !isNeeded) onShowToast(toast);
    if (rises) setRising(true);
  });
  // The notes left for Velmo are read from the phone together with the conversation.
  useEffect(() => {
    if (isReady) setCircadianState(getCircadianState(getPendingNotes()));
  }, [isReady]);
  const forceWakeRemainingMs = getForceWakeRemainingMs();
  const snapshot = snapshotFromCircadian(circadianState, {
    isForceAwake: isAwakeByForce,
    forceWakeRemainingMs,
    persona,
    circadianGraceActive,
  });
  const isDrowsy = isAwakeByForce && !circadianState.canChat;
  return {
    circadianState,
    snapshot,
    isRising,
    setRising,
    isAwakeByForce,
    drowsyMs: isDrowsy ? forceWakeRemainingMs : null,
  };
}
