import { useEffect, useLayoutEffect, useState } from "react";
import { coverPressedPlace } from "@/platform/pressedPlace";

/** Nobody sees something new and means to press it sooner. */
const UNSEEN_MS = 400;
/** For what came without being pressed for, or is pressed to be rid of. */
const SETTLED_MS = 600;

let uncover = () => {};
let graveWindows = 0;

/**
 * What was pressed is gone, or something else stands there: the second of two quick taps would press that. Nothing else is
 * held back, neither another place nor a button that stays.
 */
export function ignoreSecondTap(): void {
  uncover();
  if (graveWindows > 0) return;
  const uncoverThis = coverPressedPlace();
  const end = setTimeout(uncoverThis, UNSEEN_MS);
  uncover = () => {
    clearTimeout(end);
    uncoverThis();
  };
}

/** Until what it answers is called, each tap counts. */
export function heedEachTap(): () => void {
  uncover();
  graveWindows += 1;
  return () => {
    graveWindows -= 1;
  };
}

/** For content that gives way to other content in the same place; `shown` names it. */
export function useReplacing(shown: unknown): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is what changes
  useLayoutEffect(ignoreSecondTap, [shown]);
}

/** Whether it has been there long enough for a tap to be meant for it. */
export function useSettled(isShown = true): boolean {
  const [isSettled, setSettled] = useState(false);
  useEffect(() => {
    if (!isShown) return;
    const settling = setTimeout(setSettled, SETTLED_MS, true);
    return () => {
      clearTimeout(settling);
      setSettled(false);
    };
  }, [isShown]);
  return isSettled;
}
