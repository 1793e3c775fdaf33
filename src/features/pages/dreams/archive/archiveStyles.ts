/*
 * Holds the spacing and the two text tones, secondary and muted, that the archive's views share.
 */
import { StyleSheet } from "react-native";
import { Colors, Spacing, Typography } from "@/ui";

export const archiveStyles = StyleSheet.create({
  section: { gap: Spacing.md, marginBottom: Spacing["3xl"] },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
