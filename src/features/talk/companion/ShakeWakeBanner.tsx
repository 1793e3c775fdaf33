/*
 * Floats each line that arrives from a shaken phone over the screen for 5.5 seconds, then draws
 * nothing again. The row lies outside the layout and lets touches through to what is beneath.
 */
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { subscribeShakeWakeBubble } from "@/features/talk/intents/shakeWake";
import { Borders, Colors, LiveText, Radius, Spacing, Typography } from "@/ui";

const SHOWN_MS = 5500;

/** What Velmo says who was shaken awake, over her own screen. */
export function ShakeWakeBanner() {
  // The line is wrapped in a new object, so the same words twice still count as a change and the
  // 5.5 seconds start anew.
  const [said, setSaid] = useState<{ line: string } | null>(null);
  useEffect(() => subscribeShakeWakeBubble((line) => setSaid({ line })), []);
  useEffect(() => {
    if (!said) return;
    // The third argument is what setSaid receives, so the timer clears the line.
    const timer = setTimeout(setSaid, SHOWN_MS, null);
    return () => clearTimeout(timer);
  }, [said]);
  if (!said) return null;
  return (
    <View style={styles.row}>
      <View style={styles.bubble}>
        <LiveText style={styles.text}>{said.line}</LiveText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    position: "absolute",
    top: 72,
    left: Spacing.lg,
    right: Spacing.lg,
    zIndex: 20,
    alignItems: "center",
    pointerEvents: "none",
  },
  bubble: {
    maxWidth: 280,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card2,
    ...Borders.cardAccent,
  },
  text: { ...Typography.styles.secondary, textAlign: "center", color: Colors.text.primary },
});
