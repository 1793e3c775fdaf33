/*
 * Draws the app's labelled button in four colour variants and two sizes on top of Pressable.
 * `variant` and `size` pick entries by name from the style sheet and the two colour tables, so a
 * new value needs an entry in each place it is looked up. The caller's `style` comes last and wins
 * over all of these.
 */
import type { ReactNode } from "react";
import { ActivityIndicator, type StyleProp, StyleSheet, type ViewStyle } from "react-native";
import { Pressable } from "./Pressable";
import { AppText } from "./reading/AppText";
import { Borders, Colors, Typography } from "./theme";

export interface ButtonProps {
  label: string;
  /**
   * Without a handler the button lets touches pass through, but it is neither dimmed nor announced
   * as disabled.
   */
  onPress?: () => void;
  variant?: "primary" | "secondary" | "ghost" | "danger";
  size?: "md" | "sm";
  /**
   * Puts a spinner in the label's place and disables the button, so a second press can't start the
   * work again. The spoken label stays, since it is set on the Pressable.
   */
  loading?: boolean;
  disabled?: boolean;
  fullWidth?: boolean;
  accessibilityLabel?: string;
  /** The label as it is drawn, where a sign stands in it. */
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

export function Button(props: ButtonProps) {
  const { label, onPress, variant = "primary", size = "md", loading = false, fullWidth = false, style } = props;
  // Loading counts as disabled for presses, for screen readers and for the dimming. The disabled
  // opacity of 0.45 stands after the pressed one of 0.8 in the style list and so replaces it.
  const isDisabled = Boolean(props.disabled) || loading;
  return (
    <Pressable
      role="button"
      aria-label={props.accessibilityLabel ?? label}
      aria-disabled={isDisabled}
      aria-busy={loading}
      disabled={isDisabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        styles[size],
        styles[variant],
        fullWidth && styles.fullWidth,
        pressed && styles.pressed,
        isDisabled && styles.disabled,
        !onPress && styles.untouched,
        style,
      ]}
    >
      {loading ? (
        <ActivityIndicator size="small" color={SPINNERS[variant]} />
      ) : (
        <AppText style={[styles.label, size === "sm" && styles.smallLabel, { color: LABELS[variant] }]}>
          {props.children ?? label}
        </AppText>
      )}
    </Pressable>
  );
}

const { onPrimary, secondary } = Colors.text;
const { primaryLight } = Colors.brand;
/**
 * Read only when a button renders, by which time the module has run to its end; that is why it may
 * stand below the component.
 */
const LABELS = { primary: onPrimary, secondary: primaryLight, ghost: secondary, danger: Colors.semantic.error };
/**
 * Differs from the labels for "ghost" and "danger", whose spinners take the light brand colour.
 */
const SPINNERS = { primary: onPrimary, secondary: primaryLight, ghost: primaryLight, danger: primaryLight };

/**
 * "sm" changes padding and letters only: the minimum of 44 by 44 from `button` holds for both
 * sizes.
 */
const styles = StyleSheet.create({
  button: { minWidth: 44, minHeight: 44, alignItems: "center", justifyContent: "center", borderRadius: 11 },
  md: { paddingHorizontal: 15, paddingVertical: 10 },
  sm: { paddingHorizontal: 12, paddingVertical: 7 },
  primary: { backgroundColor: Colors.brand.primaryButton },
  /** The button's tint is frame enough beside the filled one. */
  secondary: { backgroundColor: Colors.brand.primaryGlow },
  /** The button is lighter than whatever it stands on: page, card or sheet. */
  ghost: { backgroundColor: "rgba(170,185,240,0.1)", ...Borders.card },
  danger: { backgroundColor: Colors.semantic.errorGlow },
  fullWidth: { alignSelf: "stretch" },
  pressed: { opacity: 0.8 },
  disabled: { opacity: 0.45 },
  untouched: { pointerEvents: "none" },
  label: {
    ...Typography.styles.action,
    fontFamily: Typography.fontFamily.bodySemibold,
    maxWidth: "100%",
    textAlign: "center",
  },
  smallLabel: { ...Typography.styles.secondaryAction, fontFamily: Typography.fontFamily.bodyMedium },
});
