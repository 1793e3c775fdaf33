/*
 * Draws three bars that stretch and shrink in loops of different length for as long as the screen
 * is shown.
 */
import { useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { Colors, useScreenShown } from "@/ui";

/**
 * Starting scale of each bar. The values also serve as React keys, so no two may be equal.
 */
const REST = [0.35, 0.7, 0.45];
const LOWEST = 0.28;

function Bar({ index, isMoving }: { index: number; isMoving: boolean }) {
  const [height] = useState(() => new Animated.Value(REST[index] ?? LOWEST));
  useEffect(() => {
    if (!isMoving) return;
    const to = (toValue: number, duration: number) =>
      Animated.timing(height, { toValue, duration, useNativeDriver: true });
    // A full swing takes 800, 940 and 1080 ms for index 0, 1 and 2, so the bars drift out of step.
    // Without the reset, each pass goes on from LOWEST, where the last one ended, instead of
    // jumping back to the starting scale.
    const dance = Animated.loop(Animated.sequence([to(1, 420 + 80 * index), to(LOWEST, 380 + 60 * index)]), {
      iterations: -1,
      resetBeforeIteration: false,
    });
    dance.start();
    return () => dance.stop();
  }, [height, index, isMoving]);
  return <Animated.View style={[styles.bar, { transform: [{ scaleY: height }] }]} />;
}

/** Three small bars that dance on the picture of what sounds. */
export function EqBars() {
  const isMoving = useScreenShown();
  return (
    <View style={styles.bars}>
      {REST.map((rest, index) => (
        <Bar key={rest} index={index} isMoving={isMoving} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bars: { flexDirection: "row", alignItems: "flex-end", gap: 3, height: 12 },
  bar: { width: 3, height: 12, borderRadius: 2, transformOrigin: "bottom", backgroundColor: Colors.brand.primaryLight },
});
