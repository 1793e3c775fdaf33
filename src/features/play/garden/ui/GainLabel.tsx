import { Animated, Easing, StyleSheet, View } from "react-native";
import { AppText, Colors, Typography } from "@/ui";
import { along, useFlight } from "./motion";

/** Where it stands: how long it takes, and at each part of the way how clear, how high and how large it is. */
const WAYS = {
  plot: {
    pace: { count: 1, duration: 960, gap: 0, easing: Easing.linear },
    at: [0, 0.25, 0.35, 0.55, 0.75, 1],
    opacity: [0, 0, 1, 0.9, 0.6, 0],
    rise: [0, 0, 0, -24, -37, -42],
    scale: [1, 1, 1, 1, 1, 1],
  },
  scene: {
    pace: { count: 1, duration: 1190, gap: 0, easing: Easing.linear },
    at: [0, 0.08, 0.17, 0.27, 0.5, 0.81, 1],
    opacity: [0, 1, 1, 1, 1, 1, 0],
    rise: [0, 0, -20, -34, -55, -64, -64],
    scale: [0.72, 0.72, 1.18, 1, 1, 1, 1],
  },
};

/** "SE+3", which rises from where it was earned. */
export function GainLabel({ earned, way, onDone }: { earned: number; way: keyof typeof WAYS; onDone?: () => void }) {
  const { pace, at, opacity, rise, scale } = WAYS[way];
  const [light] = useFlight(pace, onDone);
  if (!light) return null;
  const transform = [{ translateY: along(light, at, rise) }, { scale: along(light, at, scale) }];
  return (
    <View style={styles.place}>
      <Animated.View style={{ opacity: along(light, at, opacity), transform }}>
        <AppText style={styles.label}>{`SE+${earned}`}</AppText>
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { width: 96, alignItems: "center", pointerEvents: "none" },
  label: {
    ...Typography.styles.rowTitle,
    fontWeight: "700",
    color: "#FFE9B0",
    textShadowColor: Colors.bg.deep,
    textShadowRadius: 6,
  },
});
