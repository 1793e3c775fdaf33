/*
 * Draws a pill with a label and an optional icon. The parent decides whether it is selected, and
 * that one flag sets both the colours and what a screen reader is told, so the two can't drift
 * apart.
 */
import { StyleSheet } from "react-native";
import { AppText, Colors, h5Styles, type KitIcon, Pressable, Radius, Spacing, Typography } from "@/ui";

interface Props {
  label: string;
  Icon?: KitIcon;
  isSelected: boolean;
  onPress: () => void;
}

/** One of the tabs on a device's page. */
export const PillTab = ({ label, Icon, isSelected, onPress }: Props) => (
  <Pressable
    role="tab"
    aria-selected={isSelected}
    onPress={onPress}
    style={({ pressed }) => [styles.tab, isSelected && styles.selected, pressed && h5Styles.pressed]}
  >
    {Icon ? (
      <Icon size={14} strokeWidth={1.7} color={isSelected ? Colors.brand.primaryLight : Colors.text.muted} />
    ) : null}
    <AppText style={[styles.label, isSelected && styles.selectedLabel]}>{label}</AppText>
  </Pressable>
);

/**
 * The border is there in each state, only transparent at rest, so it takes no extra room once the
 * tab is selected. The height of at least 44 keeps a small label easy to hit.
 */
const styles = StyleSheet.create({
  tab: {
    flexGrow: 1,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: Spacing.xs,
    minHeight: 44,
    paddingHorizontal: 6,
    borderRadius: Radius.pill,
    borderWidth: 1,
    borderColor: "transparent",
  },
  selected: { borderColor: "rgba(108,123,255,0.32)", backgroundColor: Colors.brand.primaryGlow },
  label: { ...Typography.styles.secondary, color: Colors.text.secondary },
  selectedLabel: { fontWeight: "600", color: Colors.brand.primaryLight },
});
