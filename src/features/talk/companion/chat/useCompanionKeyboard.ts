import { useEffect, useEffectEvent, useState } from "react";
import { subscribeKeyboard } from "@/platform/keyboard";

/** The keyboard's height while it is up, and never 0 then. */
export function useCompanionKeyboard(onShow: () => void): number {
  const [height, setHeight] = useState(0);
  const shown = useEffectEvent(onShow);
  useEffect(
    () =>
      subscribeKeyboard((place) => {
        setHeight(place ? Math.max(1, place.height) : 0);
        if (place) shown();
      }),
    [],
  );
  return height;
}
