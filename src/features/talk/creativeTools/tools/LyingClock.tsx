/*
 * Draws a number of seconds as minutes and seconds, with a line of text below. Minutes aren't
 * folded into hours: 754 seconds read 12:34 and 4500 read 75:00. `isRunning` changes only the
 * colour; the caller does the counting.
 */
import { StyleSheet, View } from "react-native";
import { twoDigits } from "@/core/time";
import { AppText, Colors, Typography } from "@/ui";

/** How long the user has stayed in bed. */
export const LyingClock = ({ seconds, isRunning }: { seconds: number; isRunning?: boolean }) => (
  <View style={styles.clock}>
    <AppText role="timer" style={[styles.time, isRunning && styles.running]}>
      {`${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`}
    </AppText>
    <AppText style={styles.label}>已安心赖床</AppText>
  </View>
);

const styles = StyleSheet.create({
  clock: { alignItems: "center" },
  time: { ...Typography.styles.display, fontVariant: ["tabular-nums"], color: Colors.text.primary },
  running: { color: Colors.semantic.success },
  label: { ...Typography.styles.secondary, color: Colors.text.muted },
});
