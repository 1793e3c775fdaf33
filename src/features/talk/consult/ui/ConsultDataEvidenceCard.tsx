/*
 * Draws the figures that a reply rests on as a wrapping grid of cells, with an optional note
 * below. Each metric passes whole into its cell, which shows value, trend and label and adds the
 * origin of the figure when that is complete. The grid has two columns, or one in the stacked
 * layout.
 */
import { StyleSheet, View } from "react-native";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { AppText, Colors, Figure, Radius, Spacing, Typography, useStackedLayout } from "@/ui";
import { Minus, TrendingDown, TrendingUp } from "@/ui/lineIcons";
import type { ConsultEvidenceMetric, ConsultHealthEvidence } from "../payload/payloadTypes";
import { consultStyles } from "./consultStyles";

/**
 * Colour follows direction alone, whatever the metric measures. The icon carries no text, so the
 * name is what labels it.
 */
const TRENDS = {
  up: { Icon: TrendingUp, color: Colors.semantic.success, name: "上升" },
  down: { Icon: TrendingDown, color: Colors.semantic.warning, name: "下降" },
  flat: { Icon: Minus, color: Colors.text.muted, name: "持平" },
};

function TrendIcon({ trend }: { trend: NonNullable<ConsultEvidenceMetric["trend"]> }) {
  const { Icon, color, name } = TRENDS[trend];
  return (
    <Figure label={name}>
      <Icon size={12} color={color} />
    </Figure>
  );
}

function Metric({ label, value, trend, ...origin }: ConsultEvidenceMetric) {
  const { source, startDate, endDate, validNights, latestDate } = origin;
  // All or nothing: one missing field, or 0 nights, hides all three origin lines. The test also
  // narrows the types, which is why the dates can be formatted below without further checks.
  const isTraceable = source && startDate && endDate && validNights && latestDate;
  return (
    <>
      <View style={styles.value}>
        <AppText style={styles.number}>{value}</AppText>
        {trend ? <TrendIcon trend={trend} /> : null}
      </View>
      <AppText style={styles.centred}>{label}</AppText>
      {isTraceable ? (
        <>
          <AppText style={styles.centred}>
            {source} · {validNights} 晚
          </AppText>
          <AppText style={styles.centred}>
            {formatNightDateLabel(startDate)} 至 {formatNightDateLabel(endDate)}
          </AppText>
          <AppText style={styles.centred}>最近 {formatNightDateLabel(latestDate)}</AppText>
        </>
      ) : null}
    </>
  );
}

/** The user's own nights that a reply rests on. */
export function ConsultDataEvidenceCard({ evidence: { metrics, note } }: { evidence: ConsultHealthEvidence }) {
  // Read before the early return, because a hook has to run on each render.
  const isStacked = useStackedLayout();
  // Keeps the heading from standing alone. A note without metrics is still worth the card.
  if (!metrics.length && !note) return null;
  return (
    <View style={styles.evidence}>
      <AppText style={consultStyles.label}>与你的数据</AppText>
      {metrics.length ? (
        <View style={styles.grid}>
          {metrics.map((metric) => (
            <View key={metric.label} style={[styles.cell, isStacked && styles.wide]}>
              <Metric {...metric} />
            </View>
          ))}
        </View>
      ) : null}
      {note ? <AppText style={consultStyles.caption}>{note}</AppText> : null}
    </View>
  );
}

/**
 * Two cells of 48.5% take 97% of a row, and space-between leaves the other 3% as the gutter. A
 * third cell wraps, and an odd last one stays at the left.
 */
const styles = StyleSheet.create({
  evidence: { gap: Spacing.sm },
  grid: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", rowGap: Spacing.sm },
  cell: {
    width: "48.5%",
    alignItems: "center",
    gap: 2,
    padding: Spacing.sm,
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.card2,
  },
  wide: { width: "100%" },
  value: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", justifyContent: "center", gap: Spacing.xs },
  number: { ...Typography.styles.rowTitle, fontWeight: "600", color: Colors.brand.primaryLight },
  centred: { ...Typography.styles.caption, color: Colors.text.muted, textAlign: "center" },
});
