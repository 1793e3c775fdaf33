import { StyleSheet, View } from "react-native";
import { PillTab } from "@/features/nights/deviceKit/PillTab";
import { Spacing } from "@/ui";

interface Props {
  tabs: readonly { id: string; label: string }[];
  selected: string;
  onSelect: (tab: string) => void;
}

/** All tabs are in sight: a control is looked for half asleep. */
export const BedTabs = ({ tabs, selected, onSelect }: Props) => (
  <View role="tablist" style={styles.bar}>
    {tabs.map(({ id, label }) => (
      <PillTab key={id} label={label} isSelected={id === selected} onPress={() => onSelect(id)} />
    ))}
  </View>
);

const styles = StyleSheet.create({ bar: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.xs } });
