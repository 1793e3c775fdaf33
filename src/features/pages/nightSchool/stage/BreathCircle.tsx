import { useEffect, useState } from "react";
import { Animated, Easing, Pressable, StyleSheet } from "react-native";
import { AppText, Colors, Typography } from "@/ui";

const HALF_MS = 4000;
const [SMALL, LARGE] = [0.85, 1.15];
const SIZE = 150;

/** The user says himself when a breath turns. */
export function BreathCircle({ inhaling, onTurn }: { inhaling: boolean; onTurn: () => void }) {
  const [scale] = useState(() => new Animated.Value(SMALL));
  useEffect(() => {
    const breath = Animated.timing(scale, {
      toValue: inhaling ? LARGE : SMALL,
      duration: HALF_MS,
      easing: Easing.inOut(Easing.ease),
      useNativeDriver: true,
    });
    breath.start();
    return () => breath.stop();
  }, [scale, inhaling]);
  return (
    <Pressable role="button" aria-label={inhaling ? "吸" : "呼"} onPress={onTurn} style={styles.area}>
      <Animated.View style={[styles.circle, { transform: [{ scale }] }]} />
      <AppText style={styles.word}>{inhaling ? "吸" : "呼"}</AppText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: { width: SIZE * LARGE, height: SIZE * LARGE, alignItems: "center", justifyContent: "center" },
  circle: {
    position: "absolute",
    width: SIZE,
    height: SIZE,
    borderWidth: 1,
    borderColor: Colors.brand.primaryLight,
    borderRadius: SIZE / 2,
    backgroundColor: Colors.brand.primaryGlowStrong,
  },
  word: { ...Typography.styles.screenTitle, color: Colors.text.primary },
});
