/*
 * Draws the rounded boxes that other content stands in, one coloured by subject and one plain.
 * Both build on the same base styles and differ in what they lay over them, so the order within
 * each style array decides which background, border and glow win. The caller's `style` comes last
 * in both.
 */
import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { BorderColor, Borders, BorderWidth, Colors, Glow, Layout } from "./theme";

interface CardProps {
  padded?: boolean;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

type GradientVariant = "moonlight" | "deepsleep" | "aurora" | "none";

/**
 * The colour of the line along the top; undefined draws no line. The style sheet needs an entry of
 * the same name for each variant, as it gives the background and border.
 */
const ACCENTS: Record<GradientVariant, string | undefined> = {
  moonlight: Colors.brand.primary,
  deepsleep: Colors.semantic.success,
  aurora: Colors.brand.primaryLight,
  none: undefined,
};

/** A card whose colours tell what it is about, with a thin line of light along its top. */
export function GradientCard(props: CardProps & { variant?: GradientVariant }) {
  // The line is placed absolutely and keeps its side distance even with `padded` off, so it takes
  // no room from the children.
  const { variant = "none", padded = true, children, style } = props;
  const accent = ACCENTS[variant];
  return (
    <View style={[styles.card, styles.lifted, styles[variant], padded && styles.padded, style]}>
      {accent ? <View style={[styles.accent, { backgroundColor: accent }]} /> : null}
      {children}
    </View>
  );
}

/** The plain card; "inner" stands inside another one. */
export function ScreenCard({
  variant = "card",
  padded = true,
  children,
  style,
}: CardProps & { variant?: "card" | "inner" }) {
  // Both variants start from the `none` border and background. "inner" then replaces the
  // background and goes without the glow.
  return (
    <View
      style={[
        styles.card,
        styles.none,
        variant === "inner" ? styles.inner : styles.lifted,
        padded && styles.padded,
        style,
      ]}
    >
      {children}
    </View>
  );
}

/**
 * Shared by "deepsleep" and "aurora", which therefore differ in background and line, not in
 * border.
 */
const green = { borderWidth: BorderWidth.default, borderColor: BorderColor.success };
const styles = StyleSheet.create({
  card: { borderRadius: 20, overflow: "hidden" },
  lifted: Glow.card,
  padded: { padding: Layout.cardPadding },
  moonlight: { backgroundColor: Colors.bg.card2, ...Borders.cardAccent },
  deepsleep: { backgroundColor: Colors.bg.card, ...green },
  aurora: { backgroundColor: Colors.bg.card2, ...green },
  none: { backgroundColor: Colors.bg.card, ...Borders.card },
  inner: { backgroundColor: Colors.bg.card2 },
  accent: {
    position: "absolute",
    top: 0,
    left: Layout.cardPadding,
    right: Layout.cardPadding,
    height: 1,
    borderRadius: 1,
    opacity: 0.45,
  },
});
