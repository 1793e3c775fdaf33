/*
 * Fades a text in, lets it stay, fades it out and then tells the caller, 220 + 3400 + 380 = 4000
 * ms in all. The caller has to take the text away on onDone, or the banner stays mounted unseen.
 * The text is the key, so another text starts a new banner from zero opacity.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { Animated, StyleSheet } from "react-native";
import { Colors, LiveText, Radius, Spacing, Typography } from "@/ui";
import { GLASS } from "./gardenStyles";

const RISE_MS = 220;
const STAY_MS = 3400;
const FALL_MS = 380;

interface Props {
  text: string;
  /** From the screen's upper edge. */
  top: number;
  onDone: () => void;
}

function Banner({ text, top, onDone }: Props) {
  const [opacity] = useState(() => new Animated.Value(0));
  // Reads the newest onDone without being a dependency: a parent that passes a new function on
  // each render doesn't restart the fade.
  const done = useEffectEvent(() => onDone());
  useEffect(() => {
    const fade = (toValue: number, duration: number) =>
      Animated.timing(opacity, { toValue, duration, useNativeDriver: true });
    const show = Animated.sequence([fade(1, RISE_MS), Animated.delay(STAY_MS), fade(0, FALL_MS)]);
    // A stopped animation ends with finished false, so unmounting halfway doesn't count as having
    // been read.
    show.start(({ finished }) => finished && done());
    return () => show.stop();
  }, [opacity]);
  return (
    <Animated.View style={[styles.banner, { top, opacity }]}>
      <LiveText style={styles.text}>{text}</LiveText>
    </Animated.View>
  );
}

/** What is worth knowing at the entrance, for some seconds. */
export const GardenEnterHint = ({ text, ...banner }: Omit<Props, "text"> & { text: string | undefined }) =>
  text ? <Banner key={text} text={text} {...banner} /> : null;

const styles = StyleSheet.create({
  text: {
    ...Typography.styles.secondary,
    maxWidth: "84%",
    paddingHorizontal: Spacing.md,
    paddingVertical: 6,
    borderRadius: Radius.card,
    overflow: "hidden",
    color: Colors.text.primary,
    backgroundColor: GLASS,
    textAlign: "center",
  },
  banner: { position: "absolute", left: 0, right: 0, zIndex: 20, alignItems: "center", pointerEvents: "none" },
});
