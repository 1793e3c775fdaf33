/*
 * Holds the text and layout styles that the parts of the report share.
 */
import { StyleSheet } from "react-native";
import { Borders, Colors, Spacing, Typography } from "@/ui";

const { body, bodySemibold } = Typography.fontFamily;
/**
 * Spread into both `text` and `quiet`, which then differ in colour alone; a change here reaches
 * both.
 */
const small = { ...Typography.styles.secondary, fontFamily: body };

export const sectionStyles = StyleSheet.create({
  block: { gap: Spacing.sm },
  subtitle: {
    ...Typography.styles.rowTitle,
    fontFamily: bodySemibold,
    fontWeight: "600",
    color: Colors.text.primary,
  },
  text: { ...small, color: Colors.text.primary },
  quiet: { ...small, color: Colors.text.muted },
  row: { minHeight: 44, justifyContent: "center", gap: 2, paddingVertical: Spacing.sm, ...Borders.dividerBottom },
  box: { gap: Spacing.xs },
});
