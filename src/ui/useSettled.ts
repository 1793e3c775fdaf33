import { useEffect, useState } from "react";
import type { ViewStyle } from "react-native";
import { UNSEEN_MS } from "@/platform/alertPace";
import { useScreenShown } from "./screenShown";

const SETTLED_MS = 600;
const HELD: ViewStyle = { pointerEvents: "none" };

/** Whether what comes unasked, or is pressed to be rid of, has been there long enough for a tap to be meant for it. */
export function useSettled(isShown = true, afterMs = SETTLED_MS): boolean {
  const [isSettled, setSettled] = useState(false);
  useEffect(() => {
    if (!isShown) return;
    const settling = setTimeout(setSettled, afterMs, true);
    return () => {
      clearTimeout(settling);
      setSettled(false);
    };
  }, [isShown, afterMs]);
  return isSettled;
}

/**
 * For a text field. It takes the focus from whatever touch reaches it, also from the second half of the double tap that
 * brought it here: until somebody can have seen it, none does.
 */
export const useHeldTouches = (): ViewStyle | undefined => (useSettled(useScreenShown(), UNSEEN_MS) ? undefined : HELD);
