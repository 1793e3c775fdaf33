/*
 * Draws a glowing dot from two radial gradients, a wide halo and a small core, and makes it beat
 * by animating the opacity of the view around them. While isAlive is true, an effect loops through
 * PULSE; when it turns false or the component unmounts, the cleanup stops the loop and restores
 * the resting opacity. The drawing itself stays the same, so the beat needs no re-render.
 */
import { useEffect, useState } from "react";
import { Animated, Easing, type EasingFunction, StyleSheet } from "react-native";
import Svg, { Circle, Defs, RadialGradient, Stop } from "react-native-svg";

/**
 * Exported because the scan player takes half of it off to centre the light on a point.
 */
export const FIREFLY_SIZE = 72;
const OPACITY_AT_REST = 0.45;

const out = Easing.out(Easing.quad);
const inOut = Easing.inOut(Easing.quad);
/**
 * A bright beat, a slightly weaker one, then a slow return. One round lasts 220 + 360 + 180 + 820
 * + 820 = 2400 ms and has to end at OPACITY_AT_REST, where the next one starts.
 */
const PULSE: readonly [toValue: number, duration: number, easing: EasingFunction][] = [
  [1, 220, out],
  [0.28, 360, inOut],
  [0.92, 180, out],
  [0.2, 820, inOut],
  [OPACITY_AT_REST, 820, inOut],
];

/** A small light that beats like a slow heart while it is alive. */
export function Firefly({ isAlive }: { isAlive: boolean }) {
  const [opacity] = useState(() => new Animated.Value(OPACITY_AT_REST));
  useEffect(() => {
    if (!isAlive) return;
    const steps = PULSE.map(([toValue, duration, easing]) =>
      Animated.timing(opacity, { toValue, duration, easing, useNativeDriver: true }),
    );
    // Runs without end. Each round goes on from the opacity the last one reached, instead of being
    // reset first.
    const beat = Animated.loop(Animated.sequence(steps), { iterations: -1, resetBeforeIteration: false });
    beat.start();
    return () => {
      beat.stop();
      opacity.setValue(OPACITY_AT_REST);
    };
  }, [opacity, isAlive]);

  // The view box is centred on zero, so the circles need no cx or cy. Its 56 units cover 72
  // points, which makes the halo's radius of 22 about 28 points and leaves a clear margin around
  // it.
  return (
    <Animated.View style={[styles.light, { opacity }]}>
      <Svg width={FIREFLY_SIZE} height={FIREFLY_SIZE} viewBox="-28 -28 56 56">
        <Defs>
          <RadialGradient id="halo" gradientUnits="userSpaceOnUse" cx={0} cy={0} r={22}>
            <Stop offset={0} stopColor="#F6F9FF" stopOpacity={0.95} />
            <Stop offset={0.16} stopColor="#C4D4FF" stopOpacity={0.62} />
            <Stop offset={0.4} stopColor="#8AA2F5" stopOpacity={0.26} />
            <Stop offset={0.7} stopColor="#6F86E6" stopOpacity={0.07} />
            <Stop offset={1} stopColor="#6F86E6" stopOpacity={0} />
          </RadialGradient>
          <RadialGradient id="core" gradientUnits="userSpaceOnUse" cx={0} cy={0} r={4}>
            <Stop offset={0} stopColor="#FFFFFF" stopOpacity={1} />
            <Stop offset={0.5} stopColor="#DCE7FF" stopOpacity={0.85} />
            <Stop offset={1} stopColor="#DCE7FF" stopOpacity={0} />
          </RadialGradient>
        </Defs>
        <Circle r={22} fill="url(#halo)" />
        <Circle r={4} fill="url(#core)" />
      </Svg>
    </Animated.View>
  );
}

const styles = StyleSheet.create({ light: { width: FIREFLY_SIZE, height: FIREFLY_SIZE } });
