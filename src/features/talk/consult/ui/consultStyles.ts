import { StyleSheet } from "react-native";
import { Colors, Radius, Spacing, Typography } from "@/ui";

const { body, secondary, caption, sectionTitle } = Typography.styles;

/** What the card in the conversation and the saved summary share. */
export const consultStyles = StyleSheet.create({
  /** A label with what belongs to it: space sets it apart. */
  part: { gap: Spacing.xs },
  /** A box for what asks or warns; all else needs no ground of its own. */
  box: {
    gap: Spacing.sm,
    padding: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
  },
  label: { ...secondary, fontWeight: "600", color: Colors.brand.primaryLight },
  /** What all of it comes to. */
  lead: { ...sectionTitle, color: Colors.text.primary },
  text: { ...body, color: Colors.text.primary },
  item: { ...secondary, lineHeight: 22, color: Colors.text.primary },
  muted: { ...secondary, color: Colors.text.muted },
  caption: { ...caption, color: Colors.text.muted },
  pressed: { opacity: 0.7 },
});
