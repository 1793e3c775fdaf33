/*
 * Lays out labelled figures either as columns side by side or as one line per figure. The lines
 * are used when the caller asks for them or when the layout has to stack.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Spacing, Typography, useStackedLayout } from "@/ui";

interface Props {
  /**
   * The label is also the React key, so labels within one list must differ.
   */
  stats: readonly { label: string; value: string }[];
  /** Puts each figure in a line of its own, as for large letters. */
  inLines?: boolean;
}

/** A few figures side by side. */
export function Stats({ stats, inLines = false }: Props) {
  const isLarge = useStackedLayout();
  // Either reason is enough; a caller can't force columns with inLines={false} when the layout
  // stacks.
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

/**
 * In a line the value comes first in the tree but row-reverse puts it to the right of its label.
 * Because the axis is reversed, flex-end packs the pair to the left.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: Spacing.sm },
  stacked: { flexDirection: "column" },
  stat: { flexGrow: 1, flexShrink: 1, gap: 2 },
  line: { flexDirection: "row-reverse", justifyContent: "flex-end", alignItems: "baseline", gap: Spacing.lg },
  value: { ...Typography.styles.metric, color: Colors.text.primary },
  lineValue: { ...Typography.styles.rowTitle, flexShrink: 1, color: Colors.text.primary },
  label: { ...Typography.styles.caption, minWidth: 48, color: Colors.text.muted },
});
