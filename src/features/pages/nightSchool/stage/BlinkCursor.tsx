/*
 * Draws a thin bar that fades to 0.15 and back to full while it is active; one blink takes two
 * fades of 420 ms, so 840 ms.
 */
import { Animated, Easing, StyleSheet } from "react-native";
import { Colors } from "@/ui";
import { useLoop } from "./useLoop";

const BLINK_MS = 420;

/** Where the writing is, at the end of a text. */
export function BlinkCursor({ active }: { active: boolean }) {
  // Called even when inactive, because hooks must run in the same order on each render.
  const opacity = useLoop(active, 1, (value) => {
    const to = (toValue: number) =>
      Animated.timing(value, {
        toValue,
        duration: BLINK_MS,
        easing: Easing.inOut(Easing.ease),
        useNativeDriver: true,
      });
    return Animated.sequence([to(0.15), to(1)]);
  });
  return active ? <Animated.View style={[styles.bar, { opacity }]} /> : null;
}

const styles = StyleSheet.create({
  bar: { width: 2, height: 15, marginLeft: 2, borderRadius: 1, backgroundColor: Colors.brand.primaryLight },
});
