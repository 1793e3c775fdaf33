import { useEffect, useState } from "react";
import { Animated, Dimensions, Easing, type LayoutChangeEvent } from "react-native";
import { subscribeKeyboard } from "@/platform/keyboard";
import { Motion } from "./theme";

export function useKeyboardHeight(isWanted: boolean): number {
  const [height, setHeight] = useState(0);
  useEffect(() => {
    if (!isWanted) return;
    const release = subscribeKeyboard((place) => {
      const covered = place && place.screenY > 0 ? Dimensions.get("screen").height - place.screenY : place?.height;
      setHeight(Math.max(0, covered ?? 0));
    });
    return () => {
      release();
      setHeight(0);
    };
  }, [isWanted]);
  return height;
}

/** A laid-out height in whole points, so that measuring never loops. */
export function useMeasured(initial: number) {
  const [height, setHeight] = useState(initial);
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => setHeight(Math.ceil(nativeEvent.layout.height));
  return [height, onLayout] as const;
}

/** The panel rises by itself over a shade that fades: the system's slide would move the shade along with it. */
export function useRise(visible: boolean, distance: number) {
  const [risen] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const move = Animated.timing(risen, {
      toValue: visible ? 1 : 0,
      duration: Motion.duration.fast,
      easing: visible ? Easing.out(Easing.cubic) : Easing.in(Easing.cubic),
      useNativeDriver: true,
    });
    move.start();
    return () => move.stop();
  }, [risen, visible]);
  return { transform: [{ translateY: risen.interpolate({ inputRange: [0, 1], outputRange: [distance, 0] }) }] };
}
