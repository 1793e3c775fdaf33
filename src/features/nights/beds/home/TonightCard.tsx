/*
 * Draws the present state of one sleeper: heart and breath rates, a small curve of recent samples,
 * and a row of labelled values. It holds no state and fetches nothing; rates, texts and samples
 * come ready from the parent, and `rateText` words a rate that is absent. `online` decides the
 * title while `rates.isLive` decides the colour of the figures, so the two can differ. Width and
 * reading scale choose between columns side by side and stacked lines.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, Radius, Spacing, Typography, useReadingWindow } from "@/ui";
import { TonightVitalSpark } from "./TonightVitalSpark";
import type { VitalSample } from "./types";
import { rateText, type ShownRates } from "./vitalValues";

interface Props {
  rates: ShownRates;
  online: boolean;
  /**
   * Empty until a sleep packet has come; the header then says that it is waiting for one.
   */
  sleepAt: string;
  samples: readonly VitalSample[];
  /** The line below the rates. */
  detail: string;
  /**
   * The label serves as the React key too, so no two cells may share one. With no cells the whole
   * block goes, its top border included.
   */
  cells: readonly (readonly [label: string, value: string])[];
}

function titleOf({ rates: { heart, breath }, online }: Props): string {
  // Compared with undefined, so a rate of 0 would count as known. An offline bed without any rate
  // keeps the title 今夜, as there is no last report to speak of.
  return !online && (heart !== undefined || breath !== undefined) ? "上次上报" : "今夜";
}

/** The sleeper's body now, and what the night's report has told so far. */
export function TonightCard(props: Props) {
  const { rates, sleepAt, samples, detail, cells } = props;
  const { width, readingScale } = useReadingWindow();
  const isStacked = readingScale >= 1.2 || width < 360;
  // False for live rates, which React Native skips in a style list. Rates that aren't live turn
  // muted even while the bed is online.
  const tone = !rates.isLive && styles.old;
  return (
    <View style={styles.card}>
      <View style={styles.header}>
        <AppText role="heading" style={h5Styles.cardTitle}>
          {titleOf(props)}
        </AppText>
        <AppText style={styles.quiet}>{sleepAt ? `睡眠包 ${sleepAt}` : "等待睡眠包"}</AppText>
      </View>
      <View style={!isStacked && styles.row}>
        <View style={styles.figures}>
          <View style={styles.heart}>
            <AppText style={[styles.rate, tone]}>{rateText(rates.heart)}</AppText>
            <AppText style={styles.quiet}>心率</AppText>
          </View>
          <View style={styles.pill}>
            <AppText style={[styles.breath, tone]}>{`${rateText(rates.breath)} 呼吸`}</AppText>
          </View>
          <AppText style={styles.quiet}>{detail}</AppText>
        </View>
        <TonightVitalSpark samples={samples} />
      </View>
      {cells.length ? (
        <View style={[styles.cells, !isStacked && styles.row]}>
          {cells.map(([label, value]) => (
            <View key={label} style={isStacked ? styles.line : styles.cell}>
              <AppText style={styles.quiet}>{label}</AppText>
              <AppText style={styles.value}>{value}</AppText>
            </View>
          ))}
        </View>
      ) : null}
    </View>
  );
}

/**
 * `old` must come after `rate` or `breath` in the style list, as the later colour wins.
 */
const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  header: { flexDirection: "row", flexWrap: "wrap", alignItems: "baseline", justifyContent: "space-between", gap: 4 },
  quiet: { ...Typography.styles.caption, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  row: { flexDirection: "row", gap: Spacing.md },
  figures: { gap: 6, alignItems: "flex-start" },
  heart: { flexDirection: "row", alignItems: "baseline", gap: 6 },
  rate: { ...Typography.styles.display, color: Colors.text.primary, fontVariant: ["tabular-nums"] },
  old: { color: Colors.text.muted },
  pill: {
    paddingHorizontal: Spacing.md,
    paddingVertical: 3,
    borderRadius: Radius.pill,
    backgroundColor: Colors.bg.card3,
  },
  breath: { ...Typography.styles.secondaryAction, color: Colors.text.primary, fontVariant: ["tabular-nums"] },
  cells: { paddingTop: Spacing.md, borderTopWidth: 1, borderTopColor: Colors.border },
  cell: { flex: 1, gap: 2 },
  line: { flexDirection: "row", justifyContent: "space-between", paddingVertical: Spacing.xs },
  value: { ...Typography.styles.secondaryAction, color: Colors.text.secondary, fontVariant: ["tabular-nums"] },
});
