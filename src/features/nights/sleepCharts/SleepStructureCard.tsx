/*
 * Shows a night's stage minutes as a coloured bar with a legend below it. `SleepStructureCard`
 * turns the four minutes into segments once, and both the bar and the legend are drawn from these,
 * so their order and colours agree. Without segments it shows the empty text instead. Whether
 * `asleepMinutes` is given decides which length is told and how strongly the heading shows it.
 */
import { StyleSheet, View } from "react-native";
import {
  buildSleepStageSegments,
  formatSleepStructureSubtitle,
  type SleepStageSegment,
} from "@/features/nights/sleepWording/format";
import { AppText, Colors, h5Styles, Spacing, Typography, useReadingWindow, useStackedLayout } from "@/ui";

const BAR_HEIGHT = 15;
/**
 * In percent of the bar, so a stage with a ratio of 0.003 is drawn 0.8% wide instead of 0.3%.
 */
const LEAST_SHARE = 0.8;

interface Props {
  awakeMinutes: number;
  remMinutes: number;
  lightMinutes: number;
  deepMinutes: number;
  /** HH:MM */
  sleepStart?: string;
  sleepEnd?: string;
  /** "" shows none. */
  title?: string;
  /** Ends every item of the legend. */
  legendSuffix?: string;
  emptyText?: string;
  /** The time asleep, where the page tells that first. Else the whole night's length stands beside the title. */
  asleepMinutes?: number;
}

/**
 * Raised least widths and the gaps can add up to more than the whole; `flexShrink` in the segment
 * style lets the pieces give way. The bar is hidden from screen readers, as the legend tells the
 * same in words.
 */
function Bar({ segments }: { segments: readonly SleepStageSegment[] }) {
  // A single segment is both first and last and so gets both rounded ends.
  const last = segments.length - 1;
  return (
    <View aria-hidden style={styles.bar}>
      {segments.map(({ key, color, ratio }, index) => (
        <View
          key={key}
          style={[
            styles.segment,
            { width: `${Math.max(ratio * 100, LEAST_SHARE)}%`, backgroundColor: color },
            index === 0 && styles.first,
            index === last && styles.last,
          ]}
        />
      ))}
    </View>
  );
}

/** When the night was, and how long. */
function Length({ text, leads }: { text: string; leads: boolean }) {
  const isStacked = useStackedLayout();
  if (!leads) return <AppText style={styles.quiet}>{text}</AppText>;
  // Splits after the last space, so that the final word alone is set large. Without a space
  // `lastIndexOf` gives -1, `end` becomes 0 and the whole text is emphasised. A change in the
  // subtitle's wording or spacing moves this split.
  const end = text.lastIndexOf(" ") + 1;
  return (
    <AppText style={styles.quiet}>
      {text.slice(0, end)}
      <AppText style={isStacked ? h5Styles.longLead : h5Styles.lead}>{text.slice(end)}</AppText>
    </AppText>
  );
}

/** The stages of one night as shares of the whole, in words too. */
export function SleepStructureCard(props: Props) {
  const { sleepStart, sleepEnd, title = "睡眠结构", legendSuffix = "", emptyText = "暂无睡眠结构数据" } = props;
  // Tests for undefined, so a given 0 still chooses the leading layout.
  const leads = props.asleepMinutes !== undefined;
  const { width, readingScale } = useReadingWindow();
  const segments = buildSleepStageSegments({
    wake: props.awakeMinutes,
    rem: props.remMinutes,
    light: props.lightMinutes,
    deep: props.deepMinutes,
  });
  // An empty title gives no heading; the card then puts an empty growing view in its place, which
  // keeps the length at the far side of the row.
  const heading = title ? (
    <AppText role="heading" style={leads ? h5Styles.kicker : [h5Styles.cardTitle, styles.title]}>
      {title}
    </AppText>
  ) : null;
  if (!segments.length) {
    return (
      <View style={styles.empty}>
        {heading}
        <AppText style={styles.quiet}>{emptyText}</AppText>
      </View>
    );
  }
  // `||` makes 0 fall back to the sum as well. The sum runs over the segments, time awake
  // included, while `asleepMinutes` is told as it was given.
  const total = props.asleepMinutes || segments.reduce((sum, { minutes }) => sum + minutes, 0);
  // Small windows or large text put each legend item on its own row. Otherwise an item takes at
  // least 47% of the width, which leaves room for two and the gap between them.
  const isColumn = width < 350 || readingScale >= 1.6;
  return (
    <View style={styles.card}>
      <View style={!leads && styles.heading}>
        {heading ?? <View style={styles.title} />}
        <Length text={formatSleepStructureSubtitle(total, { start: sleepStart, end: sleepEnd })} leads={leads} />
      </View>
      <Bar segments={segments} />
      <View style={[styles.legend, isColumn && styles.legendColumn]}>
        {segments.map(({ key, color, label, durationLabel }) => (
          <View key={key} style={[styles.item, !isColumn && styles.itemBeside]}>
            <View style={[styles.dot, { backgroundColor: color }]} />
            <AppText style={styles.itemText}>{`${label} ${durationLabel}${legendSuffix}`}</AppText>
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * Half the bar's height, for fully round ends.
 */
const round = BAR_HEIGHT / 2;

const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  empty: { gap: Spacing.sm },
  /** The times take a line of their own where the title leaves no room. */
  heading: { flexDirection: "row", flexWrap: "wrap", alignItems: "baseline", columnGap: Spacing.md, rowGap: 2 },
  title: { flexGrow: 1 },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  bar: {
    flexDirection: "row",
    gap: 3,
    height: BAR_HEIGHT,
    borderRadius: round,
    overflow: "hidden",
    backgroundColor: Colors.bg.card3,
  },
  segment: { minWidth: 2, height: "100%", flexShrink: 1 },
  first: { borderTopLeftRadius: round, borderBottomLeftRadius: round },
  last: { borderTopRightRadius: round, borderBottomRightRadius: round },
  legend: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.md, rowGap: Spacing.xs },
  legendColumn: { flexDirection: "column" },
  item: { flexDirection: "row", alignItems: "center", gap: 6 },
  /** Below each other in two columns, as long as the words leave room for both. */
  itemBeside: { minWidth: "47%" },
  dot: { width: 8, height: 8, borderRadius: 4 },
  itemText: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
