/*
 * Holds the shared text and layout styles of the programme's forms: labels and paragraphs, a
 * stepper for values, tick rows, notices and a footer. Entries that start from a typography preset
 * spread it first, so the family, weight or colour named after it wins. Some entries are partial:
 * the tick box that is on carries only colours and needs its base entry beneath it. Two growing
 * footer buttons share a line as long as 120 points each and the gap between them fit, and wrap
 * otherwise.
 */
import { StyleSheet } from "react-native";
import { Borders, BorderWidth, Colors, Radius, Spacing, Typography } from "@/ui";

/**
 * Weights come as separate families here, so labels pair the semibold one with weight 600 and step
 * values the medium one with 500; change both together.
 */
const { body, bodyMedium, bodySemibold } = Typography.fontFamily;
/**
 * Gives digits equal width, so 11:11 takes the same room as 08:48 and doesn't shift while it is
 * stepped. The const assertion keeps the literal type; widened to string, the array wouldn't fit
 * the style's type.
 */
const tabular = { fontVariant: ["tabular-nums" as const] };

/** The look of the programme's forms, also for what a sheet builds itself. */
export const cbtiFormStyles = StyleSheet.create({
  label: {
    ...Typography.styles.rowTitle,
    flexShrink: 1,
    fontFamily: bodySemibold,
    fontWeight: "600",
    color: Colors.text.primary,
  },
  labelBlock: { marginTop: Spacing["2xl"], marginBottom: Spacing.sm, gap: 2 },
  labelRow: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  /** The dot stands in the margin, so that the open questions of a long form stand in one line. */
  openDot: {
    position: "absolute",
    top: 9,
    left: -11,
    width: 5,
    height: 5,
    borderRadius: 3,
    backgroundColor: Colors.brand.secondary,
  },
  hint: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },
  paragraph: { ...Typography.styles.body, fontFamily: body, color: Colors.text.primary },
  muted: { color: Colors.text.muted },
  lead: { gap: Spacing.md },

  stepper: { flexDirection: "row", alignItems: "center", gap: Spacing.xs },
  stepValue: { flexGrow: 1, minWidth: 60, minHeight: 44, alignItems: "center", justifyContent: "center" },
  stepText: {
    ...Typography.styles.screenTitle,
    ...tabular,
    fontFamily: bodyMedium,
    fontWeight: "500",
    color: Colors.text.primary,
  },
  stepUnset: { ...Typography.styles.rowTitle, color: Colors.text.muted },
  /** The one figure of its sheet. */
  stepLarge: { ...Typography.styles.display, ...tabular, fontWeight: "600" },
  /** A time that only waits to be taken looks like what it is: a button. */
  stepOffer: {
    paddingVertical: 6,
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.input,
    backgroundColor: Colors.brand.primaryGlow,
  },
  stepOfferText: { ...Typography.styles.metric, ...tabular, fontFamily: body, color: Colors.text.muted },
  stepOfferNote: { ...Typography.styles.caption, fontFamily: bodyMedium, color: Colors.brand.primaryLight },

  checkRow: { flexDirection: "row", alignItems: "flex-start", gap: Spacing.md, minHeight: 44, paddingVertical: 10 },
  checkBox: {
    width: 22,
    height: 22,
    marginTop: 1,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 6,
    borderWidth: BorderWidth.default,
    borderColor: Colors.text.muted,
  },
  checkBoxOn: { borderColor: Colors.brand.primaryButton, backgroundColor: Colors.brand.primaryButton },
  checkTexts: { flex: 1, minWidth: 0, gap: 2 },

  notice: { padding: Spacing.md, borderWidth: BorderWidth.default, borderRadius: Radius.input },
  noticeText: { ...Typography.styles.secondary, fontFamily: body },

  footerRow: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  grow: { flexGrow: 1, flexBasis: 120 },
  box: { padding: Spacing.md, gap: Spacing.xs, borderRadius: Radius.input, ...Borders.card },
});
