/*
 * Defines the app's colours, borders, type, distances, glows and timings, and builds ready-made
 * styles from them. The values are worked out once, when the module loads, from top to bottom:
 * colours feed borders and gradients, and all of these feed the shared styles at the end. A
 * constant must therefore stand above whatever uses it while loading. Small helpers give borders,
 * text and glows the same shape everywhere.
 */
import { StyleSheet, type TextStyle, type ViewStyle } from "react-native";

/** The one dark look of the app. Screens take colours, type and distances from here, by path. */
export const Colors = {
  brand: {
    primary: "#6C7BFF",
    primaryButton: "#514BD6",
    primaryLight: "#8B9DFF",
    primaryGlow: "rgba(108,123,255,0.15)",
    primaryGlowStrong: "rgba(108,123,255,0.25)",
    secondary: "#FFB74D",
    secondaryGlow: "rgba(255,183,77,0.12)",
    icon: { deep: "#3C3489", lavender: "#AFA9EC", cream: "#F1EFE8", accent: "#BA7517" },
  },
  bg: { deep: "#0B0E1A", card: "#14192B", card2: "#1C2238", card3: "#252D45" },
  text: { primary: "#EDF0F7", secondary: "#A6AFC3", muted: "#939CB2", onPrimary: "#FFFFFF" },
  semantic: {
    success: "#4ADE80",
    successGlow: "rgba(74,222,128,0.15)",
    warning: "#FBBF24",
    warningGlow: "rgba(251,191,36,0.15)",
    error: "#F87171",
    errorGlow: "rgba(248,113,113,0.15)",
  },
  stage: {
    wake: "rgba(248,113,113,0.3)",
    rem: "rgba(108,123,255,0.35)",
    light: "rgba(108,123,255,0.25)",
    deep: "rgba(74,222,128,0.45)",
  },
  gradients: {
    moonlight: ["#6C7BFF", "#8B9DFF"],
    sunrise: ["#FFB74D", "#FF8A65"],
    deepsleep: ["#1C2238", "#0B0E1A"],
    aurora: ["#6C7BFF", "#4ADE80"],
    cardMuted: ["#14192B", "#1C2238"],
  },
  border: "rgba(255,255,255,0.06)",
  borderLight: "rgba(255,255,255,0.04)",
} as const;

/**
 * The hairline is the thinnest line the device can draw, so it varies with the screen; the others
 * are fixed.
 */
export const BorderWidth = { hairline: StyleSheet.hairlineWidth, subtle: 0.5, default: 1, emphasis: 2 } as const;

/**
 * Named by purpose, so that a border can change its colour without touching the palette.
 */
export const BorderColor = {
  subtle: Colors.border,
  divider: Colors.borderLight,
  interactive: "rgba(255,255,255,0.10)",
  accent: Colors.brand.primaryGlowStrong,
  focus: Colors.brand.primary,
  success: Colors.semantic.successGlow,
  warning: Colors.semantic.warningGlow,
  error: Colors.semantic.errorGlow,
} as const;

const border = (borderWidth: number, borderColor: string) => ({ borderWidth, borderColor });

/**
 * To be spread into a style. The dividers set one side only and leave the other three alone. A
 * selected border is 2 wide against a card's 0.5, and the difference is taken from the room
 * inside.
 */
export const Borders = {
  card: border(BorderWidth.subtle, BorderColor.subtle),
  cardAccent: border(BorderWidth.default, BorderColor.accent),
  chip: border(BorderWidth.subtle, BorderColor.subtle),
  inner: border(BorderWidth.subtle, BorderColor.subtle),
  dividerTop: { borderTopWidth: BorderWidth.hairline, borderTopColor: BorderColor.divider },
  dividerBottom: { borderBottomWidth: BorderWidth.hairline, borderBottomColor: BorderColor.divider },
  selected: border(BorderWidth.emphasis, BorderColor.focus),
  muted: border(BorderWidth.subtle, BorderColor.divider),
} as const;

/**
 * Short names for the tables below, which can't be moved above this.
 */
const { primary, primaryLight, secondary } = Colors.brand;
const { success } = Colors.semantic;

/**
 * Each pair runs from its first colour to its second, so the order matters: the last pair is the
 * first one turned round.
 */
export const AvatarGradients = {
  a1: [primary, primaryLight],
  a2: [primaryLight, success],
  a3: [success, "#2DD4BF"],
  a4: [secondary, "#FF8A65"],
  a5: [primary, success],
  a6: [primaryLight, primary],
} as const;

/**
 * These have no names, only positions: an entry put in the middle moves all those after it.
 */
export const CoverGradients = [
  [primary, "#5A6BE0"],
  [primaryLight, primary],
  [success, "#2DD4BF"],
  [secondary, "#FF8A65"],
] as const;

/**
 * Each ground is a 15% tint under writing of the same hue. Only the primary tag writes in the
 * lighter shade instead of the tint's own colour.
 */
export const TagColors = {
  primary: { backgroundColor: Colors.brand.primaryGlow, color: primaryLight },
  success: { backgroundColor: Colors.semantic.successGlow, color: success },
  warning: { backgroundColor: Colors.semantic.warningGlow, color: Colors.semantic.warning },
  error: { backgroundColor: Colors.semantic.errorGlow, color: Colors.semantic.error },
} as const;

/**
 * Line height is in points, not a multiple of the size. Without a weight the key is left out
 * altogether, so that spreading the result doesn't wipe out a weight set before it.
 */
const text = (fontSize: number, lineHeight: number, fontWeight?: TextStyle["fontWeight"]): TextStyle => ({
  fontSize,
  lineHeight,
  ...(fontWeight && { fontWeight }),
});

/**
 * These are the sizes before the reading preferences apply: at "large" a body of 16 on 24 becomes
 * 18 on 27. The caption's 12 is the smallest size that still grows; anything below it stays as it
 * is. The metric's figures are equally wide, so a changing number doesn't shift about.
 */
const textStyles = StyleSheet.create({
  display: text(40, 48, "700"),
  displaySecondary: text(34, 42, "700"),
  screenTitle: text(26, 34, "700"),
  navigationTitle: text(20, 26, "600"),
  sectionTitle: text(20, 28, "600"),
  cardTitle: text(18, 24, "600"),
  rowTitle: text(16, 22, "500"),
  body: text(16, 24),
  input: text(16, 22),
  secondary: text(14, 20),
  action: text(16, 22, "600"),
  secondaryAction: text(14, 20, "500"),
  caption: text(12, 16),
  metric: { ...text(20, 26, "600"), fontVariant: ["tabular-nums"] },
});

/**
 * The reading rules know a typeface's weight by these very names, so a new one must be entered
 * there as well. Line heights here are factors, unlike those in `styles`: a body of 16 times 1.5
 * gives 24.
 */
export const Typography = {
  fontFamily: {
    brand: "Quicksand_600SemiBold",
    brandBold: "Quicksand_700Bold",
    body: "Inter_400Regular",
    bodyMedium: "Inter_500Medium",
    bodySemibold: "Inter_600SemiBold",
  },
  styles: textStyles,
  size: { display: 40, h1: 26, h2: 20, h3: 18, body: 16, bodySm: 14, caption: 12 },
  weight: { regular: "400", medium: "500", semibold: "600", bold: "700" },
  lineHeight: { tight: 1.2, normal: 1.5, loose: 1.8 },
  letterSpacing: { tight: -0.5, normal: 0, wide: 0.5 },
} as const;

/**
 * Keys that begin with a figure need brackets, as in `Spacing["2xl"]`.
 */
export const Spacing = {
  xs: 4,
  sm: 8,
  md: 12,
  lg: 16,
  xl: 20,
  "2xl": 24,
  "3xl": 32,
  "4xl": 48,
  "5xl": 64,
} as const;

/**
 * The pill's 99 gives fully round ends up to a height of 198.
 */
export const Radius = { pill: 99, card: 16, modal: 24, input: 14, tag: 8, circle: 9999 } as const;

/**
 * iPhones draw the shadow values and Android goes by `elevation`, so both are given. Without an
 * offset the glow spreads evenly to all sides.
 */
const glow = (shadowColor: string, shadowOpacity: number, shadowRadius: number, elevation: number): ViewStyle => ({
  shadowColor,
  shadowOffset: { width: 0, height: 0 },
  shadowOpacity,
  shadowRadius,
  elevation,
});

export const Glow = {
  primary: glow(primary, 0.15, 20, 10),
  card: glow(primary, 0.06, 8, 3),
  amber: glow(secondary, 0.12, 16, 6),
} as const;

/**
 * Durations are in milliseconds. Sheets rise and sink in the fast one.
 */
export const Motion = {
  duration: { fast: 300, normal: 600, slow: 1200, breatheIn: 4000, breatheOut: 7000 },
  easing: { gentle: { useNativeDriver: true }, bounce: { useNativeDriver: true } },
} as const;

export const NavHeight = 64;
export const TabBarHeight = 64;

/**
 * In a window 800 wide the column is 640 and centred, and in one of 390 it fills the width.
 * Without the full width, centring would shrink it to its content.
 */
export const Layout = {
  screenPaddingHorizontal: Spacing.lg,
  screenPaddingTop: Spacing.lg,
  sectionGap: Spacing.lg,
  cardPadding: Spacing.lg,
  /** What is read stays as wide as a phone on a tablet, too. */
  column: { width: "100%", maxWidth: 640, alignSelf: "center" },
} as const;

/**
 * `body` is the name of a typeface here, not the text style of that name.
 */
const { brand, brandBold, body, bodyMedium } = Typography.fontFamily;
/**
 * Stands by itself because pages and modals share it under two names. It takes the room its
 * neighbours in the row leave, and centres the title within that.
 */
const pageTitle: TextStyle = {
  ...text(20, 26, "600"),
  flex: 1,
  fontFamily: brandBold,
  color: Colors.text.primary,
  textAlign: "center",
  letterSpacing: Typography.letterSpacing.tight,
};

/**
 * What stands after a spread wins over it, so own values belong below the shared ones.
 */
export const UIStyles = StyleSheet.create({
  screenCard: { backgroundColor: Colors.bg.card, borderRadius: Radius.card, ...Borders.card, ...Glow.card },
  screenTitle: {
    ...text(26, 34, "700"),
    fontFamily: brandBold,
    color: Colors.text.primary,
    letterSpacing: Typography.letterSpacing.tight,
  },
  pageTitle,
  sectionTitle: { ...text(20, 28, "600"), fontFamily: brand, color: Colors.text.primary, letterSpacing: 0 },
  sectionSubtitle: { ...text(14, 20), fontFamily: body, color: Colors.text.muted, marginTop: 2 },
  sectionLink: { ...text(14, 20, "500"), fontFamily: bodyMedium, color: primaryLight },
  modalHeader: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    ...Borders.dividerBottom,
    backgroundColor: Colors.bg.deep,
  },
  modalTitle: pageTitle,
  body: { ...text(16, 24), fontFamily: body, color: Colors.text.primary },
});
