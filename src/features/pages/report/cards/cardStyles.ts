import { StyleSheet } from "react-native";
import { Colors, h5Styles, Radius, Spacing, Typography } from "@/ui";

/** What the report's sections share: space sets them apart, not frames. */
export const cardStyles = StyleSheet.create({
  card: { gap: Spacing.md },
  title: { ...h5Styles.cardTitle },
  text: { ...Typography.styles.body, color: Colors.text.primary },
  quiet: { ...Typography.styles.secondary, color: Colors.text.secondary },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
  box: { gap: Spacing.xs },
  /** A row of the kit that needs no frame between the sections. */
  plainRow: { marginBottom: 0, paddingHorizontal: 0, borderWidth: 0, backgroundColor: "transparent" },
  chips: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  chip: {
    ...Typography.styles.secondary,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.xs,
    borderRadius: Radius.pill,
    overflow: "hidden",
    color: Colors.brand.primaryLight,
    backgroundColor: Colors.brand.primaryGlow,
  },
  toggle: { minHeight: 48, flexDirection: "row", alignItems: "center", gap: Spacing.xs },
  toggleLabel: { ...Typography.styles.secondaryAction, color: Colors.brand.primaryLight },
  divided: {
    paddingTop: Spacing.md,
    gap: Spacing.xs,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border,
  },
});
