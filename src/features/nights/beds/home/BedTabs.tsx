import { Pressable, StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, Radius, Spacing, Typography } from "@/ui";

interface Props {
  tabs: readonly { id: string; label: string }[];
  selected: string;
  onSelect: (tab: string) => void;
}

/** All of them are in sight: a control is looked for half asleep. */
export const BedTabs = ({ tabs, selected, onSelect }: Props) => (
  <View role="tablist" style={styles.bar}>
    {tabs.map(({ id, label }) => {
      const isSelected = id === selected;
      return (
        <Pressable
          key={id}
          role="tab"
          aria-selected={isSelected}
          onPress={() => onSelect(id)}
          style={({ pressed }) => [styles.tab, isSelected && styles.selected, pressed && h5Styles.pressed]}
        >
          <AppText style={[styles.label, isSelected && styles.selectedLabel]}>{label}</AppText>
        </Pressable>
      );
    })}
  </View>
);

const styles = StyleSheet.create({
  bar: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.xs },
  tab: {
    flexGrow: 1,
    alignItems: "center",
    justifyContent: "center",
    minHeight: 44,
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.pill,
    borderWidth: 1,
    borderColor: "transparent",
  },
  selected: { borderColor: Colors.brand.primary, backgroundColor: Colors.brand.primaryGlow },
  label: { ...Typography.styles.secondaryAction, color: Colors.text.secondary },
  selectedLabel: { fontWeight: "600", color: Colors.brand.primaryLight },
});
