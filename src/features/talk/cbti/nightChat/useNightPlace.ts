import { useLayoutEffect, useRef, useState, useSyncExternalStore } from "react";
import { MINUTE_MS } from "@/core/time";
import { getCbtiPlanScopeKey } from "@/features/mind/cbti/store/planStore";
import { getPlanMode } from "@/features/mind/cbti/usePlanMode";
import { isPastBedTime, isPlanModeOn } from "@/features/user/planMode/planPolicy";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { useLive } from "@/ui/useLive";

/** After so long an absence the night's conversation begins anew. */
const ABSENCE_MS = 30 * MINUTE_MS;

/** The plan whose nights are to be slept. */
function runningPlan(): string | null {
  const mode = getPlanMode();
  const hasNights = isPlanModeOn(mode) && (mode.status === "baseline" || mode.status === "active");
  return hasNights ? getCbtiPlanScopeKey() : null;
}
const isNight = (): boolean => isPastBedTime(getPlanMode());

interface Stay {
  /** The number of the user's visit, 0 until the tab is first seen: nothing is begun behind the user's back. */
  visit: number;
  /** The user asked for something in the ordinary conversation, or is in the middle of it. */
  isAside: boolean;
  /** The conversation in which danger was told; it stays as long as the user does. */
  crisis: string | null;
}

/** Whether the companion's tab shows the night's conversation instead of its other faces, and which one. */
export function useNightPlace(isTabSeen: boolean) {
  const plan = useLive(runningPlan);
  const isNow = useLive(isNight);
  const isActive = useSyncExternalStore(subscribeAppState, isAppActive, isAppActive);
  const [stay, setStay] = useState<Stay>({ visit: 0, isAside: false, crisis: null });
  const leftAt = useRef(Number.NEGATIVE_INFINITY);
  const isSeen = isTabSeen && isActive;

  useLayoutEffect(() => {
    if (!isTabSeen) setStay((last) => ({ ...last, isAside: false, crisis: null }));
  }, [isTabSeen]);
  useLayoutEffect(() => {
    if (!isSeen) return;
    const isNewVisit = Date.now() - leftAt.current >= ABSENCE_MS;
    if (isNewVisit) setStay(({ visit, crisis }) => ({ visit: visit + 1, isAside: false, crisis }));
    return () => {
      leftAt.current = Date.now();
    };
  }, [isSeen]);

  // His bed time comes while he talks with Velmo: he may finish.
  const [was, setWas] = useState({ plan, isNow });
  if (was.plan !== plan || was.isNow !== isNow) {
    setWas({ plan, isNow });
    if (isSeen && plan && was.plan === plan && isNow) setStay({ ...stay, isAside: true });
  }

  const tonight = plan && isNow && stay.visit > 0 && !stay.isAside ? `${stay.visit}:${plan}` : null;
  return {
    conversation: stay.crisis ?? tonight,
    holdForCrisis: () => setStay((last) => ({ ...last, crisis: tonight })),
    stepAside: () => setStay((last) => ({ ...last, isAside: true, crisis: null })),
  };
}
