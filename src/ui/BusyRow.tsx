/*
 * Shows a small spinner beside a live text, and lets the spinner turn only while the screen around
 * it is shown.
 */
import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useScreenShown } from "./screenShown";
import { LiveText } from "./spoken";
import { Colors, Spacing, Typography } from "./theme";

/** What is being waited for, where it will stand. */
export const BusyRow = ({ text, style }: { text: string; style?: StyleProp<ViewStyle> }) => (
  <View style={[styles.row, style]}>
    <ActivityIndicator size="small" animating={useScreenShown()} color={Colors.brand.primaryLight} />
    <LiveText style={styles.text}>{text}</LiveText>
  </View>
);

/**
 * `flexShrink` makes a long text wrap beside the spinner instead of running out of the row.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.sm, minHeight: 44 },
  text: { ...Typography.styles.secondary, flexShrink: 1, color: Colors.text.muted },
});
