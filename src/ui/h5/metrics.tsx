/*
 * Shows figures in two ways: a labelled value, which changes its style in the stacked layout, and
 * a bar that fills from the left.
 */
import { LinearGradient } from "expo-linear-gradient";
import { View } from "react-native";
import { AppText } from "../reading/AppText";
import { useStackedLayout } from "../reading/ReadingPreferencesProvider";
import { Colors } from "../theme";
import { h5Styles } from "./styles";

/**
 * Being accessible as a whole, the label and its value are read as one item instead of two.
 */
export function H5Metric({ label, value }: { label: string; value: string }) {
  return (
    <View accessible style={useStackedLayout() ? h5Styles.metricStacked : h5Styles.metric}>
      <AppText style={h5Styles.metricLabel}>{label}</AppText>
      <AppText style={h5Styles.metricValue}>{value}</AppText>
    </View>
  );
}

/** `value` in per cent. Screen readers hear the words beside it. */
export function H5Progress({ value }: { value: number }) {
  // Keeps the bar inside its track: 130 becomes 100 and -5 becomes 0.
  const percent = Math.min(100, Math.max(0, value));
  return (
    <View aria-hidden style={h5Styles.track}>
      <LinearGradient
        colors={[Colors.brand.primary, Colors.brand.primaryLight]}
        start={{ x: 0, y: 0 }}
        end={{ x: 1, y: 0 }}
        style={[h5Styles.fill, { width: `${percent}%` }]}
      />
    </View>
  );
}
