/*
 * Shows a number of seconds, which the caller counts, as minutes and seconds above a caption.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Typography } from "@/ui";

/**
 * Pads but never cuts: 75 seconds read 01:15, and 6000 read 100:00, since minutes do not roll over
 * into hours.
 */
const twoDigits = (value: number) => String(value).padStart(2, "0");

/** How long the user has stayed in bed. */
export const LyingClock = ({ seconds }: { seconds: number }) => (
  <View style={styles.clock}>
    <AppText role="timer" style={styles.time}>
      {`${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`}
    </AppText>
    <AppText style={styles.label}>已安心赖床</AppText>
  </View>
);

const styles = StyleSheet.create({
  clock: { alignItems: "center" },
  time: { ...Typography.styles.display, fontVariant: ["tabular-nums"], color: Colors.text.primary },
  label: { ...Typography.styles.secondary, color: Colors.text.muted },
});
