import { useEffect, useEffectEvent, useState } from "react";
import { Animated, Easing, type EasingFunction } from "react-native";
import { useScreenShown } from "@/ui";

/** Swings between 0 and 1 as long as somebody sees it. */
export function useSwing(halfMs: number, ease: EasingFunction = Easing.sin): Animated.Value {
  const [swing] = useState(() => new Animated.Value(0));
  const isShown = useScreenShown();
  useEffect(() => {
    if (!isShown) return;
    const half = (toValue: number) =>
      Animated.timing(swing, { toValue, duration: halfMs, easing: Easing.inOut(ease), useNativeDriver: true });
    const motion = Animated.loop(Animated.sequence([half(1), half(0)]), {
      iterations: -1,
      resetBeforeIteration: false,
    });
    motion.start();
    return () => motion.stop();
  }, [swing, halfMs, ease, isShown]);
  return swing;
}

export interface FlightPace {
  count: number;
  duration: number;
  /** The time between two starts. */
  gap: number;
  easing: EasingFunction;
}

/** Small lights that fly one after the other, each from 0 to 1. Whoever wants another flight gives a new key. */
export function useFlight({ count, duration, gap, easing }: FlightPace, onDone?: () => void): Animated.Value[] {
  const [lights] = useState(() => Array.from({ length: count }, () => new Animated.Value(0)));
  const done = useEffectEvent(() => onDone?.());
  useEffect(() => {
    const fly = (light: Animated.Value) =>
      Animated.timing(light, { toValue: 1, duration, easing, useNativeDriver: true });
    const flight = Animated.stagger(gap, lights.map(fly));
    flight.start(({ finished }) => finished && done());
    return () => flight.stop();
  }, [lights, duration, gap, easing]);
  return lights;
}

/** What a light does on its way. */
export const along = (light: Animated.Value, inputRange: readonly number[], outputRange: readonly number[]) =>
  light.interpolate({ inputRange, outputRange });
