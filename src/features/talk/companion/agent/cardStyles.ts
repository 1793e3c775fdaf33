/*
 * Holds the styles the agent's cards have in common: a card parts its children by its gap, and a
 * row draws the line above itself.
 */
import { StyleSheet } from "react-native";
import { BorderColor, Colors, Radius, Spacing, Typography } from "@/ui";

/**
 * rowTexts takes the room its neighbours leave; its minWidth of 0 lets long words shrink instead
 * of pushing a price or a button out.
 */
export const cardStyles = StyleSheet.create({
  card: {
    gap: Spacing.sm,
    padding: Spacing.lg,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
  },
  title: { ...Typography.styles.rowTitle, fontWeight: "600", color: Colors.text.primary },
  heading: {
    ...Typography.styles.secondary,
    fontWeight: "600",
    marginTop: Spacing.xs,
    color: Colors.brand.primaryLight,
  },
  body: { ...Typography.styles.secondary, lineHeight: 22, color: Colors.text.secondary },
  caption: { ...Typography.styles.caption, color: Colors.text.muted },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    minHeight: 52,
    paddingVertical: Spacing.sm,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: BorderColor.interactive,
  },
  rowTexts: { flex: 1, minWidth: 0, gap: 2 },
  price: { ...Typography.styles.caption, color: Colors.brand.secondary },
});
