/*
 * Shows the possible bottlenecks as a wrapping grid of buttons and passes the dimension of the
 * pressed one to onSelect. It keeps no selection of its own, so marking or judging the choice is
 * up to the parent.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, Pressable, Radius, Spacing, Typography, useStackedLayout } from "@/ui";
import type { BottleneckOption, TrendDimension } from "../trendTypes";

interface Props {
  options: readonly BottleneckOption[];
  onSelect: (dimension: TrendDimension) => void;
}

/** Two in a row, or one where texts are large. */
export function BottleneckMetricGrid({ options, onSelect }: Props) {
  // The full-width style has to follow the cell style in the array, as its flexBasis replaces the
  // 46%.
  const isStacked = useStackedLayout();
  return (
    <View style={styles.grid}>
      <AppText role="heading" style={styles.hint}>
        哪一条线拖后腿？（选一条）
      </AppText>
      {options.map(({ dimension, label, valueText }) => (
        <Pressable
          key={dimension}
          role="button"
          aria-label={`${label}，${valueText}`}
          onPress={() => onSelect(dimension)}
          style={({ pressed }) => [styles.cell, isStacked && styles.whole, pressed && h5Styles.pressed]}
        >
          <AppText style={styles.label}>{label}</AppText>
          <AppText numberOfLines={2} style={styles.value}>
            {valueText}
          </AppText>
        </Pressable>
      ))}
    </View>
  );
}

/**
 * Two cells of 46% leave room for the gap, where two of 50% would wrap; flexGrow then fills the
 * row, so a last odd option stretches across it. The hint's full width keeps it on a row of its
 * own.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  hint: { ...Typography.styles.sectionTitle, width: "100%", color: Colors.text.primary },
  cell: {
    flexGrow: 1,
    flexBasis: "46%",
    minHeight: 64,
    gap: 2,
    padding: Spacing.md,
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.card2,
  },
  whole: { flexBasis: "100%" },
  label: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  value: { ...Typography.styles.secondary, color: Colors.text.muted },
});
