import { type StyleProp, StyleSheet, type ViewStyle } from "react-native";
import { AppText, Pressable, Radius, Spacing, Typography } from "@/ui";
import { NightColors } from "./nightLook";

interface Props {
  label: string;
  accessibilityLabel?: string;
  onPress: () => void;
  /** A larger button, for the one thing that matters on a screen. */
  isLarge?: boolean;
  /** What the button says is so already; a press still counts. */
  isQuiet?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A button, large and dark: found half asleep, without glasses. */
export function NightButton({ label, accessibilityLabel, onPress, isLarge = false, isQuiet = false, style }: Props) {
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        isLarge && styles.large,
        isQuiet && styles.quiet,
        pressed && styles.pressed,
        style,
      ]}
    >
      <AppText style={[styles.label, isLarge && styles.largeLabel]}>{label}</AppText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    alignItems: "center",
    justifyContent: "center",
    minHeight: 56,
    paddingHorizontal: Spacing.xs,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.card,
    borderWidth: 1,
    borderColor: NightColors.border,
    backgroundColor: NightColors.face,
  },
  large: { minHeight: 96, borderRadius: Radius.modal },
  quiet: { backgroundColor: "transparent" },
  pressed: { borderColor: NightColors.dim },
  label: { ...Typography.styles.action, textAlign: "center", color: NightColors.text },
  largeLabel: { ...Typography.styles.sectionTitle },
});
