import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { lazyMessages } from "@/features/mind/velmo/content/toolOutputs";
import { AppText, Borders, Colors, Radius, Spacing, Typography } from "@/ui";
import { LyingClock } from "./LyingClock";

const LINE_SECONDS = 8;

/** Keeps company to somebody who stays in bed: the time that passes, and a kind word for it. */
// TODO(dreams): after eight minutes Velmo may add an episode to its dream
export function ReverseAlarmCounter() {
  const [seconds, setSeconds] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => setSeconds((count) => count + 1), 1000);
    return () => clearInterval(timer);
  }, []);
  return (
    <View style={styles.card}>
      <LyingClock seconds={seconds} />
      <AppText style={styles.line}>{lazyMessages[Math.floor(seconds / LINE_SECONDS) % lazyMessages.length]}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flex: 1,
    gap: Spacing.md,
    padding: Spacing.lg,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
    ...Borders.card,
  },
  line: { ...Typography.styles.body, textAlign: "center", color: Colors.text.secondary },
});
