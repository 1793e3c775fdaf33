/*
 * Draws a grid of tiles from ready-made metric items, each with a label and a value. Three
 * outcomes are tried in order: grey bones while loading, nothing for an empty list, otherwise the
 * tiles. A tile is a button only if the parent takes presses and lets that card lead somewhere;
 * the press hands over the item's `config`, not its value.
 */
import { StyleSheet, View } from "react-native";
import type { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import { AppText, Colors, h5Styles, Pressable, Radius, Spacing, Typography, useStackedLayout } from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";
import { hasValue, NO_VALUE } from "./sensorCards";
import type { MetricItem, SensorCard } from "./types";

/**
 * Keys of the six placeholder tiles; the letters are not shown.
 */
const SKELETONS = ["a", "b", "c", "d", "e", "f"];

interface Props {
  items: readonly MetricItem[];
  loading?: boolean;
  highlightCapability?: DeviceCapability;
  /** Which tiles lead somewhere; all of them when it is left out. */
  canNavigateMetric?: (card: SensorCard) => boolean;
  /**
   * Without it no tile can be pressed, whatever `canNavigateMetric` would say.
   */
  onPressMetric?: (card: SensorCard) => void;
}

/**
 * `hasValue` decides what is missing; a missing value shows the placeholder in a muted colour and
 * drops its unit.
 */
function Value({ item }: { item: MetricItem }) {
  if (!hasValue(item)) return <AppText style={[styles.value, styles.missing]}>{NO_VALUE}</AppText>;
  const { unit } = item.config;
  return (
    <AppText style={styles.value}>
      {item.value}
      {unit ? <AppText style={styles.unit}>{` ${unit}`}</AppText> : null}
    </AppText>
  );
}

/** The newest values of what a device measures. */
export function DeviceMetricGrid(props: Props) {
  const { items, loading = false, highlightCapability, canNavigateMetric, onPressMetric } = props;
  // The hook has to run at each render, so this line stays above the early returns.
  const tile = [styles.tile, useStackedLayout() && styles.wideTile];
  // Stands before the check for an empty list, so a first load shows bones instead of nothing.
  // Values that are already there give way to bones as well.
  if (loading) {
    return (
      <View accessible role="progressbar" aria-label="正在读取" style={styles.grid}>
        {SKELETONS.map((key) => (
          <View key={key} style={tile}>
            <View style={[styles.bone, styles.shortBone]} />
            <View style={styles.bone} />
          </View>
        ))}
      </View>
    );
  }
  if (!items.length) return null;
  return (
    <View style={styles.grid}>
      {items.map((item) => {
        const { config } = item;
        // `??` replaces only a missing answer: without `canNavigateMetric` the tile leads on, but
        // a false from it stays false.
        const leads = onPressMetric !== undefined && (canNavigateMetric?.(config) ?? true);
        const content = (
          <>
            <View style={styles.heading}>
              <AppText style={styles.label}>{config.label}</AppText>
              {leads ? <ChevronRight size={14} strokeWidth={1.7} color={Colors.text.muted} /> : null}
            </View>
            <Value item={item} />
          </>
        );
        if (!leads) {
          return (
            <View key={config.capability} style={tile}>
              {content}
            </View>
          );
        }
        // The capability is the key, so a list may hold each capability once. The highlight is
        // given to pressable tiles only.
        return (
          <Pressable
            key={config.capability}
            role="button"
            onPress={() => onPressMetric(config)}
            style={({ pressed }) => [
              tile,
              config.capability === highlightCapability && styles.highlighted,
              pressed && h5Styles.pressed,
            ]}
          >
            {content}
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * Three tiles of 31% take 93% of a row and leave 7% for two gaps; in the stacked layout two of 46%
 * do. Tiles wrap earlier where `minWidth` asks for more.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  tile: {
    flexGrow: 1,
    flexBasis: "31%",
    minWidth: 100,
    minHeight: 60,
    justifyContent: "center",
    gap: 2,
    borderRadius: Radius.input,
  },
  wideTile: { flexBasis: "46%" },
  highlighted: { backgroundColor: Colors.brand.primaryGlow },
  heading: { flexDirection: "row", alignItems: "center", gap: 2 },
  label: { ...Typography.styles.secondary, color: Colors.text.muted },
  value: { ...Typography.styles.metric, color: Colors.text.primary },
  unit: { ...Typography.styles.caption, color: Colors.text.muted },
  missing: { color: Colors.text.muted },
  bone: { height: 14, borderRadius: Radius.tag, backgroundColor: Colors.bg.card3 },
  shortBone: { width: "50%", height: 10 },
});
