import { useEffect, useEffectEvent, useState } from "react";
import { subscribeKeyboard } from "@/platform/keyboard";

/** What the keyboard covers while it is up, and never 0 then. */
export function useCompanionKeyboard(onShow: () => void): number {
  const [height, setHeight] = useState(0);
  const shown = useEffectEvent(onShow);
  useEffect(
    () =>
      subscribeKeyboard((covered) => {
        setHeight(covered === null ? 0 : Math.max(1, covered));
        if (covered !== null) shown();
      }),
    [],
  );
  return height;
}
