import { StyleSheet } from "react-native";
import { Colors, Spacing, Typography } from "@/ui";

export const archiveStyles = StyleSheet.create({
  card: { gap: Spacing.md, marginBottom: Spacing.lg },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
