import { useEffect, useState } from "react";
import { Animated, Easing, type LayoutChangeEvent } from "react-native";
import { doScrollersAvoidKeyboard, subscribeKeyboard } from "@/platform/keyboard";
import { useScreenShown } from "./screenShown";
import { Motion } from "./theme";

export function useKeyboardHeight(isWanted: boolean): number {
  const [height, setHeight] = useState(0);
  useEffect(() => {
    if (!isWanted) return;
    const release = subscribeKeyboard((covered) => setHeight(covered ?? 0));
    return () => {
      release();
      setHeight(0);
    };
  }, [isWanted]);
  return height;
}

/** What a page leaves free at its lower end while somebody types, where its scroll view doesn't see to it. */
export const useKeyboardRoom = (): number => useKeyboardHeight(useScreenShown() && !doScrollersAvoidKeyboard);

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
