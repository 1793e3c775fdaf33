/*
 * Lists the separate stretches of a night as rows with their times, counts and number of
 * two-minute slots. It only formats what it gets: the reports keep their given order, and the
 * numbering follows that order.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Borders, Colors, h5Styles, Spacing, Typography } from "@/ui";
import type { PillowHistoryReport } from "./historyReports";
import { timeText } from "./panelTexts";

interface Props {
  /**
   * The counts are shown as delivered; only the slot number is worked out here, from the length of
   * each report's list.
   */
  reports: readonly PillowHistoryReport[];
  /** What the night is called that the reports tell of. */
  night?: string;
}

/** The pieces in which the pillow tells a night. */
export function PillowHistoryReportList({ reports, night = "昨夜" }: Props) {
  // Without reports the heading and the note vanish as well, so no empty section remains on the
  // page.
  if (!reports.length) return null;
  // Rows are keyed by their place, which works because they hold no state of their own. Rows with
  // state would need a key from the report, or that state could move to another piece when the
  // list changes. The divider stands above each row but the first, so three rows have two
  // dividers.
  return (
    <View>
      <AppText role="heading" style={h5Styles.cardTitle}>
        {`${night}分段报告`}
      </AppText>
      <AppText style={styles.note}>按离枕空档切分，与 OEM 报告一致</AppText>
      {reports.map(({ startTime, endTime, snoreTimes, stopTimes, moveTimes, list }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row of pieces
        <View key={index} style={[styles.row, index > 0 && Borders.dividerTop]}>
          <View style={styles.head}>
            <AppText style={styles.name}>{`片段 ${index + 1}`}</AppText>
            <AppText style={styles.time}>{`${timeText(startTime)} – ${timeText(endTime)}`}</AppText>
          </View>
          <View style={styles.counts}>
            <AppText style={styles.count}>{`打鼾 ${snoreTimes}`}</AppText>
            <AppText style={[styles.count, styles.accent]}>{`止鼾 ${stopTimes}`}</AppText>
            <AppText style={styles.count}>{`体动 ${moveTimes}`}</AppText>
            <AppText style={styles.slots}>{`2min段 ${list.length}`}</AppText>
          </View>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  note: { ...Typography.styles.secondary, color: Colors.text.muted, marginBottom: Spacing.xs },
  row: { gap: Spacing.xs, paddingVertical: Spacing.sm },
  head: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: Spacing.md },
  name: { ...Typography.styles.secondary, color: Colors.text.primary },
  time: { ...Typography.styles.secondary, color: Colors.text.secondary, fontVariant: ["tabular-nums"] },
  counts: { flexDirection: "row", flexWrap: "wrap", alignItems: "baseline", columnGap: Spacing.lg },
  count: { ...Typography.styles.secondary, color: Colors.text.secondary, fontVariant: ["tabular-nums"] },
  accent: { color: Colors.brand.primaryLight },
  slots: { ...Typography.styles.caption, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
});
