/*
 * Lets three letters rise and fade in endless loops beside a sleeper. Each letter drives its
 * height and opacity from one animated value, and runs only while the screen is shown.
 */
import { useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { Colors, useScreenShown } from "@/ui";

/**
 * The font size doubles as the React key, so it must differ between entries.
 */
const LETTERS = [
  { fontSize: 14, right: 10, top: 0, delay: 0 },
  { fontSize: 18, right: 0, top: -10, delay: 600 },
  { fontSize: 22, right: -8, top: -22, delay: 1200 },
];
const RISE_MS = 2000;

function Letter({ fontSize, right, top, delay }: (typeof LETTERS)[number]) {
  const isShown = useScreenShown();
  const [rise] = useState(() => new Animated.Value(0));
  useEffect(() => {
    if (!isShown) return;
    const once = [
      Animated.delay(delay),
      Animated.timing(rise, { toValue: 1, duration: RISE_MS, useNativeDriver: true }),
    ];
    // The delay is part of the loop, so the rounds last 2000, 2600 and 3200 ms and the letters
    // keep shifting against each other.
    const drift = Animated.loop(Animated.sequence(once));
    drift.start();
    return () => drift.stop();
  }, [rise, delay, isShown]);
  // At 0.3 a letter is at its clearest, 0.8, and 9 points up; at 0.65 it has faded to 0.4 at 19.5
  // points.
  const opacity = rise.interpolate({ inputRange: [0, 0.3, 1], outputRange: [0, 0.8, 0] });
  const translateY = rise.interpolate({ inputRange: [0, 1], outputRange: [0, -30] });
  return (
    <Animated.Text style={[styles.letter, { fontSize, right, top, opacity, transform: [{ translateY }] }]}>
      z
    </Animated.Text>
  );
}

/** Letters that drift up from a sleeper. */
export const ZzzBubbles = () => (
  <View style={styles.box} aria-hidden>
    {LETTERS.map((letter) => (
      <Letter key={letter.fontSize} {...letter} />
    ))}
  </View>
);

const styles = StyleSheet.create({
  box: { position: "absolute", top: -5, right: -5, width: 40, height: 40, pointerEvents: "none" },
  letter: { position: "absolute", fontStyle: "italic", fontWeight: "700", color: Colors.brand.primaryLight },
});
