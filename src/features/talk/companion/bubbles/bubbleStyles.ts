/*
 * Holds the styles the bubbles share, and a rule that lets text fields grow. The two speakers
 * mirror each other: both bubbles end at 86% of the width, with the tight corner at the top left
 * for ai and at the top right for user. bare takes the place of ai when a reply has no words of
 * its own to show.
 */
import { StyleSheet, type TextStyle } from "react-native";
import { Colors, Radius, Spacing, Typography } from "@/ui";

/**
 * Set on a single corner, where it wins over the borderRadius of the other three.
 */
const CORNER = 6;

/** Phones let a field grow with its text by themselves; a browser has to be told. */
export const growsWithText = { fieldSizing: "content" } as TextStyle;

/**
 * row and user bring their own distance to what follows, and AIBubble sets that of row to 0 above
 * a card. column may shrink below the width of its words. A chip is at most as wide as its line
 * and at least 44 high, so long words wrap and make it taller.
 */
export const bubbleStyles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "flex-start", gap: Spacing.sm, marginBottom: Spacing.lg },
  column: { flex: 1, minWidth: 0, alignItems: "flex-start", gap: Spacing.sm },
  ai: {
    maxWidth: "86%",
    paddingVertical: 10,
    paddingHorizontal: 14,
    borderRadius: Radius.card,
    borderTopLeftRadius: CORNER,
    backgroundColor: Colors.bg.card,
  },
  /** Who speaks and when, over a card that says all. */
  bare: { alignSelf: "stretch", minHeight: 28 },
  user: {
    alignSelf: "flex-end",
    maxWidth: "86%",
    marginBottom: Spacing.lg,
    paddingVertical: 10,
    paddingHorizontal: 14,
    borderRadius: Radius.card,
    borderTopRightRadius: CORNER,
    backgroundColor: "#2E3475",
  },
  text: { ...Typography.styles.body, color: Colors.text.primary },
  caption: { ...Typography.styles.caption, color: Colors.text.muted },
  userTime: { ...Typography.styles.caption, marginTop: Spacing.xs, textAlign: "right", color: "#B9BFEF" },
  nameRow: { flexDirection: "row", alignItems: "center", gap: 6, marginBottom: 2 },
  name: { ...Typography.styles.caption, fontWeight: "600", color: Colors.brand.primaryLight },
  badge: {
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: Radius.tag,
    backgroundColor: Colors.brand.primaryGlow,
  },
  footer: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: Spacing.lg,
    marginTop: 6,
  },
  chips: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  chip: {
    justifyContent: "center",
    minHeight: 44,
    maxWidth: "100%",
    paddingHorizontal: 14,
    borderRadius: Radius.pill,
    backgroundColor: Colors.bg.card2,
  },
  chipText: { ...Typography.styles.secondary, color: Colors.brand.primaryLight },
  pressed: { opacity: 0.7 },
});
