/*
 * Draws a dot that breathes and two rings that spread from it and fade. Three animated values are
 * kept for the life of the component, an effect loops them while the point isn't resting, and the
 * styles are derived from them, so movement needs no new render.
 */
import { useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { Colors, useScreenShown } from "@/ui";

/**
 * The box's side as a multiple of `size`. At size 10 it is 26 wide, and a ring at its widest, 2.4
 * times, takes 24 and still fits.
 */
const ROOM = 2.6;
const RING_MS = 2000;
const BREATH_MS = 1400;
const RING_WIDTH = 1.5;

/**
 * The native driver moves opacity and transforms but not layout, so a size has to change through
 * `scale`.
 */
const run = (value: Animated.Value, toValue: number, duration: number) =>
  Animated.timing(value, { toValue, duration, useNativeDriver: true });
/** Each round begins where the ring is invisible. */
const pulse = (ring: Animated.Value, wait: number) =>
  Animated.loop(Animated.sequence([Animated.delay(wait), run(ring, 1, RING_MS), run(ring, 0, 0)]));

/**
 * Opacity is 0 at both ends, which hides the jump back from 1 to 0. At size 10 a ring grows from 5
 * to 24 and is brightest, at 0.5, when the value is 0.12.
 */
function ringStyle(ring: Animated.Value) {
  return {
    opacity: ring.interpolate({ inputRange: [0, 0.12, 0.7, 1], outputRange: [0, 0.5, 0.2, 0] }),
    transform: [{ scale: ring.interpolate({ inputRange: [0, 1], outputRange: [0.5, 2.4] }) }],
  };
}

interface Props {
  color?: string;
  size?: number;
  /** For a link that isn't live: nothing moves. */
  paused?: boolean;
}

/** The point that tells of a device's link; always beside a word that says the same. */
export function ConnectionStatusIndicator({ color = Colors.semantic.success, size = 10, paused = false }: Props) {
  const isResting = !useScreenShown() || paused;
  const [values] = useState(() => ({
    ringA: new Animated.Value(0),
    ringB: new Animated.Value(0),
    dot: new Animated.Value(1),
  }));

  useEffect(() => {
    // If nothing has moved yet, both rings stand at 0 and are invisible: only the dot shows.
    if (isResting) return;
    const { ringA, ringB, dot } = values;
    const breath = Animated.loop(Animated.sequence([run(dot, 1.15, BREATH_MS), run(dot, 1, BREATH_MS)]));
    const loops = [breath, pulse(ringA, 0), pulse(ringB, RING_MS / 2)];
    for (const loop of loops) loop.start();
    return () => {
      for (const loop of loops) loop.stop();
    };
  }, [values, isResting]);

  const circle = (diameter: number) => ({ width: diameter, height: diameter, borderRadius: diameter / 2 });
  const ring = [styles.ring, circle(size), { borderColor: color }];
  return (
    <View aria-hidden style={[styles.room, { width: size * ROOM, height: size * ROOM }]}>
      <Animated.View style={[ring, ringStyle(values.ringA)]} />
      <Animated.View style={[ring, ringStyle(values.ringB)]} />
      <Animated.View style={[circle(size / 2), { backgroundColor: color, transform: [{ scale: values.dot }] }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  room: { alignItems: "center", justifyContent: "center", pointerEvents: "none" },
  ring: { position: "absolute", borderWidth: RING_WIDTH },
});
