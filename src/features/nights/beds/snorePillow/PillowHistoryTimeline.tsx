/*
 * Draws a night as a row of coloured bars that scrolls sideways, with a time range above and a
 * legend below. buildPillowBars turns the reports into bars with state, height and start; the rest
 * is read from that one list. Because colours alone can't be heard, the snoring and stopping bars
 * are also put into words for the figure's label.
 */
import { ScrollView, StyleSheet, View } from "react-native";
import { AppText, Colors, Figure, h5Styles, Spacing, Typography } from "@/ui";
import type { PillowHistoryReport } from "./historyReports";
import { timeText } from "./panelTexts";
import { buildPillowBars, type PillowSlotState } from "./timeline";

/**
 * The Record type demands a colour for every slot state, so a new state won't compile until it has
 * one here. The legend reads the same table and thus matches the bars.
 */
export const PILLOW_TIMELINE_COLORS: Readonly<Record<PillowSlotState, string>> = {
  stop: Colors.brand.primaryLight,
  snore: Colors.semantic.warning,
  move: "rgba(255,255,255,0.35)",
  idle: "rgba(255,255,255,0.08)",
};

export const LegendDot = ({ color, label }: { color: string; label: string }) => (
  <View style={styles.legend}>
    <View style={[styles.dot, { backgroundColor: color }]} />
    <AppText style={styles.note}>{label}</AppText>
  </View>
);

/** The end of a night on the snore pillow, two minutes a bar. */
export function PillowHistoryTimeline({ reports }: { reports?: readonly PillowHistoryReport[] }) {
  const bars = buildPillowBars(reports);
  // With no bars both are undefined, which hides the range and brings up the invitation to sync.
  // With a single bar both are the same, and the range shows one time twice.
  const [first, last] = [bars[0], bars.at(-1)];
  // Movement and idle bars are left out of the spoken label, which would otherwise name each bar
  // of the night.
  const heard = bars.filter(({ state }) => state === "snore" || state === "stop");
  const told = heard.map(({ state, startTime }) => `${timeText(startTime)} ${state === "stop" ? "止鼾" : "打鼾"}`);
  // The range ends at the start of the last bar, not at its end. Start times also serve as keys,
  // so no two bars may share one. If no bar was heard, the label says that no snoring was noticed.
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <AppText role="heading" style={h5Styles.cardTitle}>
          2 分钟时间轴
        </AppText>
        {first && last ? (
          <AppText style={styles.range}>{`${timeText(first.startTime)} – ${timeText(last.startTime)}`}</AppText>
        ) : null}
      </View>
      {first ? (
        <>
          <ScrollView horizontal showsHorizontalScrollIndicator={false}>
            <Figure label={told.join("，") || "没有听到打鼾"} style={styles.slots}>
              {bars.map(({ state, height, startTime, hasTime }) => (
                <View key={startTime} style={styles.slot}>
                  <View style={[styles.bar, { height, backgroundColor: PILLOW_TIMELINE_COLORS[state] }]} />
                  <View style={styles.tick}>
                    {hasTime ? <AppText style={styles.time}>{timeText(startTime)}</AppText> : null}
                  </View>
                </View>
              ))}
            </Figure>
          </ScrollView>
          <View style={styles.legends}>
            <LegendDot color={PILLOW_TIMELINE_COLORS.snore} label="打鼾" />
            <LegendDot color={PILLOW_TIMELINE_COLORS.stop} label="止鼾" />
            <LegendDot color={PILLOW_TIMELINE_COLORS.move} label="体动" />
          </View>
        </>
      ) : (
        <AppText style={styles.note}>同步昨夜记录后显示打鼾/止鼾/体动分布</AppText>
      )}
    </View>
  );
}

/**
 * The measure for the whole row: a bar is 12 - 4 = 8 wide, which leaves a gap of 4, and a time
 * gets 12 * 6 = 72, the width of six slots. It must stand before the styles, which read it while
 * the module loads.
 */
const SLOT_WIDTH = 12;

const styles = StyleSheet.create({
  card: { gap: Spacing.sm },
  head: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: Spacing.md },
  range: { ...Typography.styles.secondary, color: Colors.text.secondary, fontVariant: ["tabular-nums"] },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
  slots: { flexDirection: "row" },
  slot: { width: SLOT_WIDTH, justifyContent: "flex-end" },
  bar: { width: SLOT_WIDTH - 4, borderRadius: 3 },
  /** A time is wider than its bar: the five beside it have none. */
  tick: { width: SLOT_WIDTH * 6, height: 20, marginTop: Spacing.xs },
  time: { ...Typography.styles.caption, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  legends: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.lg },
  legend: { flexDirection: "row", alignItems: "center", gap: Spacing.xs },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
