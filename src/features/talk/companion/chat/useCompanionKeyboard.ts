import { useEffect, useEffectEvent, useState } from "react";
import { useWindowDimensions } from "react-native";
import { subscribeKeyboard } from "@/platform/keyboard";

/** A small phone under its keyboard has room for the talk, and for little else. */
export const useIsCramped = (keyboardHeight: number): boolean => useWindowDimensions().height - keyboardHeight < 480;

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
