import { useEffect, useEffectEvent, useState } from "react";
import { Animated } from "react-native";
import { useScreenShown } from "@/ui";

/** A value that goes through `build` again and again, while it is wanted and somebody sees it. Else it rests at its start. */
export function useLoop(
  isWanted: boolean,
  start: number,
  build: (value: Animated.Value) => Animated.CompositeAnimation,
): Animated.Value {
  const [value] = useState(() => new Animated.Value(start));
  const isRunning = useScreenShown() && isWanted;
  const begin = useEffectEvent(() => Animated.loop(build(value)));
  useEffect(() => {
    if (!isRunning) return;
    const loop = begin();
    loop.start();
    return () => {
      loop.stop();
      value.setValue(start);
    };
  }, [isRunning, value, start]);
  return value;
}
