/*
 * Draws the radar's charts as SVG: a ring for one score, a line of nightly scores with a target,
 * and a night's heart and breath curves in one frame. Both line charts go the same way: values
 * above zero set a scale of low, high and height, and that one scale places the curves and
 * whatever else marks a value. It has to be shared, or a dot or the target line would sit at the
 * wrong height. When nothing was measured, the score chart draws nothing and the vitals chart
 * shows a note.
 */
import { useId } from "react";
import { StyleSheet, View } from "react-native";
import { Defs, Line, LinearGradient, Path, Stop } from "react-native-svg";
import { Drawing, level, CHART_MARGIN as MARGIN, CHART_WIDTH as WIDTH } from "@/features/nights/sleepCharts/Drawing";
import { rangeText } from "@/features/nights/sleepCharts/rangeText";
import { ScoreRing } from "@/features/nights/sleepCharts/ScoreRing";
import { AppText, BorderColor, Colors, Spacing, Typography } from "@/ui";
import type { TrendPoint } from "../report/reportTrends";
import { curve, Dots, Labels, measured, told } from "./lines";

/**
 * The ring takes a share of 1, so a score of 86 fills 0.86 of it. A missing score counts as 0: an
 * empty ring with "--" inside.
 */
export const RadarScoreRing = ({ score = 0 }: { score?: number }) => (
  <ScoreRing share={score / 100}>
    <AppText style={styles.score}>{score > 0 ? score : "--"}</AppText>
    <AppText style={styles.label}>评分</AppText>
  </ScoreRing>
);

interface ScoreProps {
  points: readonly TrendPoint[];
  /**
   * The two bounds are the least extent of the axis, not a limit; values beyond them push it out.
   */
  yMin?: number;
  yMax?: number;
  targetScore?: number;
}

/** Nights without a score leave a gap in the row, not a fall to nothing. */
export function ScoreTrendChart({ points, yMin = 60, yMax = 100, targetScore = 80 }: ScoreProps) {
  // The gradient is looked up by id, and a fixed one could clash when two charts are on screen.
  const fill = useId();
  // Line, dots and labels are all built from this list, so they stay in step: 7 nights with 2
  // unscored give 5 of each. The spoken label gets all points.
  const scored = points.filter(({ value }) => value > 0);
  if (!scored.length) return null;
  const values = scored.map(({ value }) => value);
  // The target counts as well, so its line is always inside the frame, and 2 are added at both
  // ends to keep dots off the edge. With the defaults, scores of 72, 85 and 91 give 58 to 102; a
  // score of 45 would lower the bottom to 43.
  const scale = {
    low: Math.min(yMin, targetScore, ...values) - 2,
    high: Math.max(yMax, targetScore, ...values) + 2,
    height: 120,
  };
  const target = level(targetScore, scale);
  // The bottom edge of the filled area, one margin above the end of the drawing.
  const floor = scale.height - MARGIN;
  // A single night has nothing to be joined to and shows as a dot alone. From two on, the same
  // path is drawn twice: closed down to the floor for the fill, and open for the stroke.
  const line = values.length > 1 ? curve(values, scale) : "";
  return (
    <View>
      <Drawing height={scale.height} label={`睡眠评分：${told(points)}`}>
        <Defs>
          <LinearGradient id={fill} x1="0" y1="0" x2="0" y2="1">
            <Stop offset="0" stopColor={Colors.brand.primary} stopOpacity={0.18} />
            <Stop offset="1" stopColor={Colors.brand.primary} stopOpacity={0.01} />
          </LinearGradient>
        </Defs>
        <Line
          x1={MARGIN}
          x2={WIDTH - MARGIN}
          y1={target}
          y2={target}
          stroke={Colors.semantic.success}
          strokeWidth={0.5}
          strokeDasharray="4 4"
          opacity={0.6}
        />
        {line ? (
          <>
            <Path d={`${line} L${WIDTH - MARGIN} ${floor} L${MARGIN} ${floor} Z`} fill={`url(#${fill})`} />
            <Path d={line} stroke={Colors.brand.primary} strokeWidth={2} strokeLinecap="round" fill="none" />
          </>
        ) : null}
        <Dots values={values} scale={scale} color={Colors.brand.primary} radius={4} />
      </Drawing>
      <Labels labels={scored.map(({ label }) => label)} />
    </View>
  );
}

/**
 * The two series may differ in length, and either may be empty.
 */
interface VitalProps {
  heart: readonly number[];
  resp: readonly number[];
  categories: readonly string[];
}

export function VitalDualChart({ heart, resp, categories }: VitalProps) {
  // Zeros mean no measurement; left in, they would drag the bottom of the scale down to -2.
  const all = [...heart, ...resp].filter((value) => value > 0);
  if (!all.length) return <AppText style={styles.note}>暂无整夜体征曲线</AppText>;
  // Both curves share one scale although their units differ: heart from 52 to 78 and breath from
  // 12 to 18 give 10 to 80, with breath running low in the frame. That way a height means the same
  // number for both.
  const scale = { low: Math.min(...all) - 2, high: Math.max(...all) + 2, height: 140 };
  const floor = scale.height - MARGIN;
  return (
    <View style={styles.gap}>
      <View style={styles.legend}>
        <AppText style={[styles.label, { color: Colors.semantic.error }]}>— 心率 bpm</AppText>
        <AppText style={[styles.label, { color: Colors.brand.primaryLight }]}>— 呼吸 次/分</AppText>
      </View>
      <Drawing height={scale.height} label={`整夜${rangeText("心率", heart)}；${rangeText("呼吸", resp)}`}>
        <Line
          x1={MARGIN}
          x2={WIDTH - MARGIN}
          y1={floor}
          y2={floor}
          stroke={BorderColor.interactive}
          strokeWidth={0.5}
        />
        <Path d={curve(measured(heart), scale)} stroke={Colors.semantic.error} strokeWidth={1.5} fill="none" />
        <Path d={curve(measured(resp), scale)} stroke={Colors.brand.primaryLight} strokeWidth={1.5} fill="none" />
      </Drawing>
      <Labels labels={categories} most={6} />
    </View>
  );
}

const styles = StyleSheet.create({
  gap: { gap: Spacing.xs },
  label: { ...Typography.styles.caption, color: Colors.text.muted },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
  legend: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.md },
  score: { ...Typography.styles.displaySecondary, color: Colors.text.primary },
});
