import { useEffect, useState } from "react";
import { Animated, Easing, StyleSheet } from "react-native";
import { Colors, useScreenShown } from "@/ui";

const SIZE = 28;
const ROUND_MS = 1800;
const SECOND_WAITS_MS = 600;

const start = (ring: Animated.Value, wait: number) =>
  Animated.loop(
    Animated.sequence([
      Animated.delay(wait),
      Animated.timing(ring, {
        toValue: 1,
        duration: ROUND_MS,
        easing: Easing.out(Easing.quad),
        useNativeDriver: true,
      }),
      Animated.timing(ring, { toValue: 0, duration: 0, useNativeDriver: true }),
    ]),
  );

const ringStyle = (ring: Animated.Value) => ({
  opacity: ring.interpolate({ inputRange: [0, 1], outputRange: [0.55, 0] }),
  transform: [{ scale: ring.interpolate({ inputRange: [0, 1], outputRange: [0.55, 2.4] }) }],
});

interface Props {
  /** The centre, in the picture's points. */
  left: number;
  top: number;
  active: boolean;
}

/** Where the bed is at work. */
export function PulseRings({ left, top, active }: Props) {
  const isMoving = useScreenShown() && active;
  const [rings] = useState(() => [new Animated.Value(0), new Animated.Value(0)] as const);

  useEffect(() => {
    if (!isMoving) return;
    const loops = rings.map((ring, index) => start(ring, index * SECOND_WAITS_MS));
    for (const loop of loops) loop.start();
    return () => {
      for (const loop of loops) loop.stop();
      for (const ring of rings) ring.setValue(0);
    };
  }, [rings, isMoving]);

  if (!active) return null;
  const place = { left: left - SIZE / 2, top: top - SIZE / 2 };
  return (
    <>
      <Animated.View style={[styles.ring, place, ringStyle(rings[0])]} />
      <Animated.View style={[styles.ring, place, ringStyle(rings[1])]} />
    </>
  );
}

const styles = StyleSheet.create({
  ring: {
    position: "absolute",
    width: SIZE,
    height: SIZE,
    borderRadius: SIZE / 2,
    borderWidth: 1.4,
    borderColor: Colors.brand.primaryLight,
    pointerEvents: "none",
  },
});
