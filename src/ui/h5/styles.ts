/*
 * Builds the shared style table of the app's pages from the theme's colours, radii and type
 * presets. A text style starts from a preset and then sets its font family, so the keys after the
 * spread win. Some entries hold a whole look, while others, such as chipSelected, longField or
 * visualCardCompact, hold only what differs. They belong after their base in a style array, since
 * React Native lets the later entry win for the same key. Some numbers hang together: visualCard's
 * paddingRight of 92 covers visualPlate's 17 + 70 with 5 to spare.
 */
import { StyleSheet } from "react-native";
import { Colors, Radius, Typography } from "../theme";

/**
 * The family picks the cut of the font and goes after the preset's spread: put before it, a family
 * in the preset would replace it. Where an entry sets no fontWeight, as in hubTitle, the weight is
 * still the preset's, and that weight is what text in the phone's own font follows.
 */
const { brandBold, body, bodyMedium, bodySemibold } = Typography.fontFamily;
/**
 * Inside the table, `...surface` means this constant and not the entry of the same name, which
 * adds padding and corners to it. It comes first in an entry so that later keys can replace parts
 * of it. A chip at rest already has the border of 1, so chipSelected changes two colours and the
 * chip keeps its size. visualCard doesn't spread it: it sets a border width without a colour, so a
 * style laid over it has to bring the colour.
 */
const surface = { borderWidth: 1, borderColor: "rgba(255,255,255,0.075)", backgroundColor: Colors.bg.card };
/** Chinese text is drawn by the phone's own font, which follows the weight only. */
const semibold = { fontFamily: bodySemibold, fontWeight: "600" } as const;
/**
 * Headings spread this after their preset, so that the letterSpacing of 0 replaces the preset's
 * own. sectionSubtitle repeats the marginLeft of 1 to start on the same edge as sectionTitle:
 * change only one and the two lines no longer align.
 */
const title = { fontFamily: brandBold, color: Colors.text.primary, letterSpacing: 0, marginLeft: 1 };
/**
 * Colours kicker, sectionAction and the label of a chosen chip. The same value is exported as
 * H5_LINK_COLOR, so a change here also reaches the code that imports it.
 */
const LINK = "#AAB3FF";
/**
 * Used by visualCaption and by chipLabel, the label of a chip at rest. chipLabelSelected replaces
 * it with LINK, which works only if it comes after chipLabel in the style array.
 */
const QUIET = "#98A0B5";

/** The look of the app's pages, also for pieces that a screen builds itself. */
export const h5Styles = StyleSheet.create({
  pressed: { opacity: 0.78 },
  eyebrow: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },

  tabHeader: { flexDirection: "row", alignItems: "flex-end", gap: 12, minHeight: 65, marginBottom: 17 },
  tabHeaderStacked: { gap: 12, marginBottom: 17 },
  tabHeaderTitles: { flex: 1, minWidth: 0 },
  tabHeaderTitle: { ...Typography.styles.screenTitle, ...title },
  tools: { flexDirection: "row", flexWrap: "wrap", justifyContent: "flex-end", gap: 8 },

  secondaryHeader: {
    flexDirection: "row",
    alignItems: "center",
    gap: 11,
    minHeight: 58,
    paddingVertical: 6,
    paddingHorizontal: 17,
  },
  /** A fingertip's room around the smaller button that is seen. */
  backArea: { margin: -5, padding: 5 },
  backButton: { ...surface, width: 34, height: 34, alignItems: "center", justifyContent: "center", borderRadius: 12 },
  secondaryTitles: { flex: 1, minWidth: 0, gap: 2 },
  secondaryTitle: { ...Typography.styles.navigationTitle, ...title },
  trailing: { minWidth: 34, minHeight: 34, alignItems: "flex-end", justifyContent: "center" },

  /** What a page is about: a small line that names it, then its one sentence. */
  kicker: { ...Typography.styles.secondaryAction, ...semibold, color: LINK },
  lead: { ...Typography.styles.displaySecondary, fontFamily: brandBold, color: Colors.text.primary },
  longLead: { ...Typography.styles.screenTitle, fontFamily: brandBold, color: Colors.text.primary },

  surface: { ...surface, padding: 15, borderRadius: 20, overflow: "hidden" },
  /** A surface whose rows bring their own height. */
  rows: { paddingVertical: 0 },
  rowInCard: { minHeight: 64, paddingVertical: 8 },
  cardTitle: { ...Typography.styles.cardTitle, fontFamily: brandBold, color: Colors.text.primary },

  /** Rows below each other are told apart by their icons and the space between them. */
  hubRow: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 60, paddingVertical: 8 },
  iconMark: {
    width: 35,
    height: 35,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 12,
    backgroundColor: "rgba(108,123,255,0.13)",
  },
  hubTexts: { flex: 1, minWidth: 0 },
  hubTitle: { ...Typography.styles.rowTitle, fontFamily: bodyMedium, color: Colors.text.primary },
  hubCaption: { ...Typography.styles.secondary, fontFamily: body, marginTop: 2, color: Colors.text.muted },

  chips: { flexDirection: "row", flexWrap: "wrap", gap: 7 },
  chip: {
    ...surface,
    flexDirection: "row",
    alignItems: "center",
    gap: 5,
    justifyContent: "center",
    minWidth: 44,
    minHeight: 44,
    maxWidth: "100%",
    paddingHorizontal: 12,
    borderRadius: 11,
  },
  wideChip: { flexGrow: 1, minHeight: 52 },
  chipSelected: { borderColor: "rgba(108,123,255,0.32)", backgroundColor: "rgba(108,123,255,0.13)" },
  chipLabel: { ...Typography.styles.secondary, fontFamily: body, flexShrink: 1, color: QUIET },
  chipLabelSelected: { fontFamily: bodyMedium, fontWeight: "500", color: LINK },

  /** A field in which something is typed, on a page, a card or a sheet. */
  field: {
    ...Typography.styles.input,
    fontFamily: body,
    minWidth: 0,
    minHeight: 48,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderWidth: 1,
    borderColor: "rgba(255,255,255,0.10)",
    borderRadius: Radius.input,
    color: Colors.text.primary,
    backgroundColor: Colors.bg.deep,
  },
  longField: { minHeight: 92, textAlignVertical: "top" },

  sectionHeader: { flexDirection: "row", alignItems: "center", gap: 8, marginTop: 21, marginBottom: 10 },
  sectionHeaderStacked: { flexDirection: "column", alignItems: "flex-start" },
  sectionTitles: { flexShrink: 1, flexGrow: 1, gap: 2 },
  sectionTitle: { ...Typography.styles.sectionTitle, ...title },
  sectionSubtitle: { ...Typography.styles.secondary, fontFamily: body, marginLeft: 1, color: Colors.text.muted },
  sectionAction: { ...Typography.styles.secondaryAction, fontFamily: bodyMedium, color: LINK },

  iconTile: {
    ...surface,
    alignItems: "center",
    justifyContent: "center",
    gap: 6,
    minHeight: 92,
    padding: 10,
    borderRadius: 16,
    overflow: "hidden",
  },
  /** For a button that comes again in each row of a list. */
  quietButton: { borderWidth: 0 },
  /** One of several ways side by side: space keeps them apart. */
  plainTile: {
    minHeight: 76,
    padding: 0,
    borderWidth: 0,
    borderRadius: 12,
    backgroundColor: "transparent",
    overflow: "visible",
  },
  tileTitle: {
    ...Typography.styles.secondaryAction,
    ...semibold,
    color: Colors.text.primary,
    textAlign: "center",
  },
  plainTileTitle: {
    ...Typography.styles.secondary,
    fontFamily: body,
    color: Colors.text.secondary,
    textAlign: "center",
  },
  tileCaption: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted, textAlign: "center" },

  visualCard: {
    minHeight: 156,
    padding: 17,
    paddingRight: 92,
    borderWidth: 1,
    borderRadius: 20,
    overflow: "hidden",
    backgroundColor: Colors.bg.card,
  },
  visualCardCompact: { minHeight: 198, padding: 14, paddingRight: 14 },
  visualCardCopy: { minHeight: 0, paddingRight: 17 },
  visualFill: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
  visualPlate: {
    position: "absolute",
    top: 31,
    right: 17,
    width: 70,
    height: 94,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 35,
    backgroundColor: "rgba(255,255,255,0.09)",
    transform: [{ rotate: "7deg" }],
    pointerEvents: "none",
  },
  visualPlateCompact: { top: "auto", right: -5, bottom: -21, width: 74, height: 88 },
  visualKicker: { ...Typography.styles.caption, ...semibold },
  visualTitle: { ...Typography.styles.cardTitle, fontFamily: brandBold, marginTop: 8, color: Colors.text.primary },
  visualCaption: { ...Typography.styles.secondary, fontFamily: body, marginTop: 6, color: QUIET },
  visualAction: { flexDirection: "row", alignItems: "center", gap: 3, marginTop: 12 },

  metric: { flex: 1, minWidth: 0 },
  metricStacked: { flexGrow: 1, flexBasis: "42%", minWidth: "42%" },
  metricLabel: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted },
  metricValue: { ...Typography.styles.metric, fontFamily: bodySemibold, marginTop: 5, color: Colors.text.primary },

  track: { height: 5, borderRadius: 5, overflow: "hidden", backgroundColor: Colors.bg.card3 },
  fill: { height: "100%", borderRadius: 5 },
});

/**
 * The bare string, for props that take a colour rather than a style, such as the color of an icon;
 * it then matches the links drawn with h5Styles.
 */
export const H5_LINK_COLOR = LINK;
