import { useEffect, useEffectEvent } from "react";
import { subscribeBackButton } from "@/platform/backButton";

/** For a screen that is no window of its own: while `isWanted`, the back button is its. */
export function useBackButton(onBack: () => void, isWanted = true): void {
  const press = useEffectEvent(onBack);
  useEffect(() => {
    if (!isWanted) return;
    return subscribeBackButton(() => {
      press();
      return true;
    });
  }, [isWanted]);
}
