/*
 * Shows a light that grows while the user breathes in and shrinks while he breathes out, with the
 * word for it in the middle. The parent owns the inhaling flag: a tap merely calls onTurn, and the
 * changed flag then starts the next movement.
 */
import { useEffect, useState } from "react";
import { Animated, Easing, StyleSheet } from "react-native";
import { LampLight } from "@/features/talk/creativeTools/meditation/LampLight";
import { AppText, Pressable, Typography } from "@/ui";

const HALF_MS = 4000;
const [SMALL, LARGE] = [0.85, 1.15];
/** The light's own disc is larger than there is room for. */
const SHARE = 0.66;
/**
 * About 182. It shares its factors with the scale of the light, so a change to either moves both.
 */
const AREA = 240 * SHARE * LARGE;

/** A circle to breathe with. The user says himself when a breath turns. */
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
    // Whoever turns early stops the running half, and the next one sets out from the size reached
    // so far.
    return () => breath.stop();
  }, [scale, inhaling]);
  return (
    <Pressable role="button" aria-label={inhaling ? "吸" : "呼"} onPress={onTurn} style={styles.area}>
      <Animated.View style={[styles.light, { transform: [{ scale: Animated.multiply(scale, SHARE) }] }]}>
        <LampLight />
      </Animated.View>
      <AppText style={styles.word}>{inhaling ? "吸" : "呼"}</AppText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: { width: AREA, height: AREA, alignItems: "center", justifyContent: "center" },
  light: { position: "absolute", opacity: 0.72 },
  word: { ...Typography.styles.screenTitle, color: "#232449" },
});
