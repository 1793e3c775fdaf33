/*
 * Tells in one sentence which way tomorrow's dreams may lean. The forecast is derived from the
 * stored profile, not kept in this component.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { getDreamWeather } from "@/features/mind/dreams/proxy/dreamWeather";
import { standinProfile } from "@/features/mind/dreams/proxy/standinStore";
import { AppText, Colors, Radius, Spacing, Typography } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";

/** What tomorrow's dreams may be like, in one row. `inline` is for a place that has its own margins. */
export function DreamWeatherCard({ inline = false }: { inline?: boolean }) {
  // Two forecasts of the same kind count as equal, even if they are different objects. Label and
  // hint must therefore depend on the kind alone: a new wording under the same kind would not
  // count as a change.
  const { emoji, label, hint } = useStored(standinProfile, getDreamWeather, (one, other) => one.kind === other.kind);
  return (
    <View style={[styles.row, !inline && styles.apart]}>
      <DrawnEmoji emoji={emoji} size={20} />
      <AppText style={styles.text}>{`明日梦向 · ${label}：${hint}`}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.sm,
    padding: Spacing.md,
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.card,
  },
  apart: { marginHorizontal: Spacing.lg, marginBottom: Spacing.sm },
  text: { ...Typography.styles.secondary, flex: 1, color: Colors.text.secondary },
});
