/*
 * Draws pulsing grey bars in the shape of posts: a round picture with two lines beside it, two
 * lines of text and three short actions. Each bar runs its own animation from mount to unmount, so
 * a card costs eight loops and the default three cards cost 24.
 */
import { useEffect, useState } from "react";
import { Animated, type DimensionValue, Easing, StyleSheet, View } from "react-native";
import { Colors, Radius, Spacing } from "./theme";

/**
 * `round` sets the radius to half the height, so a bar of 44 by 44 gets 22 and becomes a circle.
 */
function Bar({ width, height, round }: { width: DimensionValue; height: number; round?: boolean }) {
  // The initializer function makes the animated value once; it then stays the same across renders,
  // so the effect doesn't restart the pulse.
  const [opacity] = useState(() => new Animated.Value(0.35));
  useEffect(() => {
    const half = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: 700, easing: Easing.inOut(Easing.ease), useNativeDriver: true });
    // Up and down take 700 ms each, 1.4 seconds a round. Ending at the starting value of 0.35 lets
    // the next round begin without a jump.
    const pulse = Animated.loop(Animated.sequence([half(0.7), half(0.35)]));
    pulse.start();
    // The loop has no end of its own, so it has to be stopped when the bar goes away.
    return () => pulse.stop();
  }, [opacity]);
  return <Animated.View style={[styles.bar, { width, height, opacity }, round && { borderRadius: height / 2 }]} />;
}

/** Stands for posts that are still loading. */
export function FeedSkeleton({ count = 3 }: { count?: number }) {
  // Hidden from screen readers, as the bars say nothing; a `count` of 0 leaves an empty column.
  return (
    <View style={styles.column} aria-hidden>
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the cards are all alike
        <View key={index}>
          <View style={styles.header}>
            <Bar width={44} height={44} round />
            <View style={styles.author}>
              <Bar width="65%" height={14} />
              <Bar width="40%" height={12} />
            </View>
          </View>
          <View style={styles.lines}>
            <Bar width="100%" height={14} />
            <Bar width="65%" height={14} />
          </View>
          <View style={styles.actions}>
            <Bar width={48} height={12} />
            <Bar width={48} height={12} />
            <Bar width={48} height={12} />
          </View>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: Spacing["3xl"] },
  header: { flexDirection: "row", alignItems: "center", gap: 12, marginBottom: 12 },
  author: { flex: 1, gap: 4 },
  lines: { gap: 4 },
  actions: { flexDirection: "row", gap: 12, marginTop: 12 },
  bar: { borderRadius: Radius.tag, backgroundColor: Colors.bg.card3 },
});
