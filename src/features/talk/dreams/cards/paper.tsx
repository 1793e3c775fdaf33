/*
 * Draws a rounded sheet with a night-blue gradient behind its children, and gives the colours and
 * text styles for what is laid on it.
 */
import { LinearGradient } from "expo-linear-gradient";
import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { Spacing, Typography } from "@/ui";

/** Letter paper by the light of the moon, which stands at the upper left. */
export const Ink = {
  text: "#E9E5F2",
  soft: "#B9B5D2",
  faint: "#9A97BD",
  amber: "#F3C078",
  accent: "#BCC4FF",
  line: "rgba(213,223,250,0.14)",
  wash: "rgba(213,223,250,0.07)",
} as const;

/**
 * The lightest tone comes first, so it lies in the upper left corner where the gradient starts.
 */
const PAPER = ["#33355F", "#262848", "#1D1F3A"] as const;

/**
 * The gradient fills the sheet absolutely and stands before the children, so they are drawn over
 * it. A caller's style comes last and wins over the sheet's own.
 */
export const Paper = ({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) => (
  <View style={[styles.paper, style]}>
    <LinearGradient colors={PAPER} start={{ x: 0, y: 0 }} end={{ x: 0.9, y: 1 }} style={StyleSheet.absoluteFill} />
    {children}
  </View>
);

const { body, secondary, caption, cardTitle } = Typography.styles;

/**
 * Each spread comes first, so the values after it replace those of the shared typography.
 */
export const paperStyles = StyleSheet.create({
  title: { ...cardTitle, fontSize: 20, lineHeight: 30, fontWeight: "700", color: Ink.text },
  /** A text that is read slowly, lying down. */
  text: { ...body, lineHeight: 28, color: Ink.text },
  note: { ...secondary, lineHeight: 23, color: Ink.soft },
  label: { ...caption, color: Ink.faint },
  rule: { height: StyleSheet.hairlineWidth, backgroundColor: Ink.line },
  box: { gap: Spacing.sm, padding: Spacing.md, borderRadius: 14, backgroundColor: Ink.wash },
});

const styles = StyleSheet.create({
  paper: {
    padding: Spacing.xl,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: "rgba(213,223,250,0.13)",
    overflow: "hidden",
  },
});
