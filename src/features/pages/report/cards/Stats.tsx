import { StyleSheet, View } from "react-native";
import { AppText, Colors, Spacing, Typography, useStackedLayout } from "@/ui";

interface Props {
  stats: readonly { label: string; value: string }[];
  /** Each in a line of its own, as for large letters. */
  inLines?: boolean;
}

/** A few figures side by side. */
export function Stats({ stats, inLines = false }: Props) {
  const isLarge = useStackedLayout();
  const isStacked = inLines || isLarge;
  return (
    <View style={[styles.row, isStacked && styles.stacked]}>
      {stats.map(({ label, value }) => (
        <View key={label} accessible style={[styles.stat, isStacked && styles.line]}>
          <AppText style={isStacked ? styles.lineValue : styles.value}>{value}</AppText>
          <AppText style={styles.label}>{label}</AppText>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: Spacing.sm },
  stacked: { flexDirection: "column" },
  stat: { flexGrow: 1, flexShrink: 1, alignItems: "center", gap: 2 },
  line: { flexDirection: "row-reverse", justifyContent: "space-between", gap: Spacing.md },
  value: { ...Typography.styles.metric, textAlign: "center", color: Colors.text.primary },
  lineValue: { ...Typography.styles.rowTitle, flexShrink: 1, textAlign: "right", color: Colors.text.primary },
  label: { ...Typography.styles.caption, textAlign: "center", color: Colors.text.muted },
});
