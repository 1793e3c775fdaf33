/*
 * Draws a coloured, rounded layer behind its children and lets its opacity rise and fall without
 * end. One animated value between 0 and 1 drives it: an effect loops that value while the screen
 * is shown and not paused, and the render maps it to the chosen pair of opacities.
 */
import { type ReactNode, useEffect, useState } from "react";
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useScreenShown } from "./screenShown";
import { Colors } from "./theme";

const REACH = 8;
const OPACITIES = { gentle: [0.06, 0.15], medium: [0.1, 0.25], strong: [0.15, 0.4] };

interface Props {
  children?: ReactNode;
  color?: string;
  /** How long the glow rises; it takes a little longer to fall. */
  duration?: number;
  intensity?: keyof typeof OPACITIES;
  paused?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A light that breathes behind its children. */
export function PulseGlow(props: Props) {
  const {
    children,
    color = Colors.brand.primary,
    duration = 4000,
    intensity = "gentle",
    paused = false,
    style,
  } = props;
  // The hook stands before `||` so that it is called on each render, whatever `paused` says.
  const isResting = !useScreenShown() || paused;
  const [pulse] = useState(() => new Animated.Value(0));

  useEffect(() => {
    if (isResting) return;
    const half = (toValue: number, ms: number) =>
      Animated.timing(pulse, { toValue, duration: ms, easing: Easing.inOut(Easing.ease), useNativeDriver: true });
    // By default a breath takes 4000 ms up and 4800 ms down. It ends at 0, where the next one
    // begins, so no reset is needed in between.
    const breath = Animated.loop(Animated.sequence([half(1, duration), half(0, duration * 1.2)]), {
      iterations: -1,
      resetBeforeIteration: false,
    });
    breath.start();
    return () => breath.stop();
  }, [pulse, duration, isResting]);

  // Halfway up, at 0.5, "gentle" gives 0.105. An intensity unknown to the table falls back to
  // "gentle".
  const opacity = pulse.interpolate({ inputRange: [0, 1], outputRange: OPACITIES[intensity] ?? OPACITIES.gentle });
  return (
    <View style={[styles.box, style]}>
      <Animated.View style={[styles.glow, { backgroundColor: color, opacity }]} />
      <View>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { overflow: "visible" },
  glow: {
    position: "absolute",
    top: -REACH,
    right: -REACH,
    bottom: -REACH,
    left: -REACH,
    borderRadius: 9999,
    pointerEvents: "none",
  },
});
