import { StyleSheet } from "react-native";
import { Colors, Radius, Spacing, Typography } from "@/ui";

const { body, secondary, caption } = Typography.styles;

/** What the card in the conversation and the saved summary share. */
export const consultStyles = StyleSheet.create({
  box: {
    gap: Spacing.sm,
    padding: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card,
  },
  label: { ...secondary, fontWeight: "600", color: Colors.brand.primaryLight },
  text: { ...body, color: Colors.text.primary },
  item: { ...secondary, lineHeight: 22, color: Colors.text.primary },
  muted: { ...secondary, color: Colors.text.muted },
  caption: { ...caption, color: Colors.text.muted },
  pressed: { opacity: 0.7 },
});
