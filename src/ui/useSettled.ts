import { useEffect, useState } from "react";

const SETTLED_MS = 600;

/** Whether what comes unasked, or is pressed to be rid of, has been there long enough for a tap to be meant for it. */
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
