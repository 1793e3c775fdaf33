/*
 * Draws the stages of a session as one coloured bar, with the clock times of its ends and a legend
 * of minutes below. `drawStage` makes one path per stage, in minutes on a view box one unit high,
 * and the SVG stretches it to the width at hand. The bar is placed by the epochs, while the legend
 * takes its minutes from `wholeStages`.
 */
import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { clockText } from "@/core/time";
import { formatMeasuredMinutes } from "@/features/nights/sleepWording/format";
import {
  getStageColor,
  getStageLabel,
  type MonitorStage,
  type SleepMonitorEpoch,
  type SleepMonitorSession,
  wholeStages,
} from "@/features/sound/sleepMonitor";
import { AppText, Colors, H5SectionHeader, Radius, Spacing, Typography, useStackedLayout } from "@/ui";

const HEIGHT = 32;
const STAGES: readonly MonitorStage[] = ["deep", "light", "rem", "awake"];

/** All of a stage in one drawing: a night has a thousand half minutes. */
function drawStage(stages: readonly SleepMonitorEpoch[], wanted: MonitorStage): string {
  // Neighbouring epochs become one rectangle: two deep half minutes at 0 and 0.5, then a light
  // one, give `M0 0H1V1H0Z` for deep. The epochs must be in order of time.
  let path = "";
  let from: number | null = null;
  let until = 0;
  // Does nothing when no rectangle is open, so it can be called at each break.
  const close = () => {
    if (from !== null) path += `M${from} 0H${until}V1H${from}Z`;
    from = null;
  };
  for (const { stage, clockMinute, startMinute, endMinute } of stages) {
    // Another stage or a gap ends the rectangle. If one epoch reaches minute 10 and the next
    // begins at 15, it stops at 10. This must come before `until` moves on, as `close` draws up to
    // the old value.
    if (stage !== wanted || clockMinute > until) close();
    if (stage === wanted) from ??= clockMinute;
    // The place comes from `clockMinute`, the length from end less start: 30 to 30.5 at clock
    // minute 45 reaches 45.5.
    until = clockMinute + endMinute - startMinute;
  }
  // No epoch follows the last rectangle to close it.
  close();
  return path;
}

function minutesOf(session: SleepMonitorSession): Record<MonitorStage, number> {
  const {
    deepSleepMinutes: deep,
    lightSleepMinutes: light,
    remMinutes: rem,
    awakeMinutes: awake,
  } = wholeStages(session);
  return { deep, light, rem, awake };
}

/** The whole night from end to end; what wasn't measured stays dark. */
export function StageBar({ session }: { session: SleepMonitorSession }) {
  const { stages, startTime, endTime = startTime } = session;
  const last = stages.at(-1);
  // The end of the last epoch is the width of the view box; without epochs 1 keeps it from being
  // 0.
  const length = last ? last.clockMinute + last.endMinute - last.startMinute : 1;
  const minutes = minutesOf(session);
  const isStacked = useStackedLayout();
  // Without `preserveAspectRatio="none"` a drawing 480 wide and 1 high would keep its proportions
  // and shrink to a thin line.
  return (
    <View style={styles.box}>
      <H5SectionHeader title="睡眠阶段分布" />
      <View style={styles.bar} aria-hidden>
        <Svg width="100%" height={HEIGHT} viewBox={`0 0 ${length} 1`} preserveAspectRatio="none">
          {STAGES.map((stage) => (
            <Path key={stage} d={drawStage(stages, stage)} fill={getStageColor(stage)} />
          ))}
        </Svg>
      </View>
      <View style={styles.ends}>
        <AppText style={styles.quiet}>{clockText(Date.parse(startTime))}</AppText>
        <AppText style={styles.quiet}>{clockText(Date.parse(endTime))}</AppText>
      </View>
      <View style={styles.legend}>
        {STAGES.map((stage) => (
          <View key={stage} style={[styles.item, isStacked && styles.line]}>
            <View style={[styles.dot, { backgroundColor: getStageColor(stage) }]} />
            <AppText style={styles.quiet}>{`${getStageLabel(stage)} ${formatMeasuredMinutes(minutes[stage])}`}</AppText>
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * `overflow: "hidden"` cuts the drawing to the rounded corners, and the bar's background shows
 * where no stage was drawn.
 */
const styles = StyleSheet.create({
  box: { gap: Spacing.sm },
  bar: { height: HEIGHT, borderRadius: Radius.tag, overflow: "hidden", backgroundColor: Colors.bg.card3 },
  ends: { flexDirection: "row", justifyContent: "space-between" },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  legend: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.lg, rowGap: Spacing.xs },
  item: { minWidth: "46%", flexDirection: "row", alignItems: "center", gap: 6 },
  line: { width: "100%" },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
