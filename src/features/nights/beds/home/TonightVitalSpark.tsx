/*
 * Draws heart and breath as two curves in one SVG, with a spoken summary of their ranges for those
 * who can't see it. Each series is cut to the newest samples, padded in front to a fixed number of
 * places and handed to `sparkFromValues`, which returns the paths and points. Heart also gets a
 * filled area and dots; breath is a line alone. The two are scaled apart from each other, so their
 * heights can't be compared.
 */
import { StyleSheet, View } from "react-native";
import Svg, { Circle, Defs, LinearGradient, Path, Stop } from "react-native-svg";
import { rangeText } from "@/features/nights/sleepCharts/rangeText";
import { AppText, Colors, Figure, Spacing, Typography } from "@/ui";
import { SPARK_HEIGHT, SPARK_WIDTH, sparkFromValues } from "./spark";
import type { VitalSample } from "./types";
import { MOST_SAMPLES } from "./useTonightVitals";

/**
 * Shared by the gradients and the legend, so a colour changed here stays the same in both.
 */
const LAVENDER = "#B7AEFF";
const MINT = "#8FE3C8";
const VIOLET = "#8B7BFF";
/**
 * Height in the drawing's own units at which a place without a heart rate gets its faint dot,
 * whatever `y` the point carries.
 */
const EMPTY_Y = 72;

/** The newest at the right, with empty places before the first. */
function seriesOf(samples: readonly VitalSample[], name: "heart" | "breath") {
  // The cut must come before the padding below: more values than places would make the array
  // length negative, and `Array` throws on that.
  const values = samples.slice(-MOST_SAMPLES).map((sample) => sample[name]);
  // With 12 places and 3 samples, 9 empty ones go in front. The newest thus sits at the right edge
  // from the first sample on, and the curve grows towards the left.
  return sparkFromValues([...Array<undefined>(MOST_SAMPLES - values.length).fill(undefined), ...values]);
}

const Legend = ({ color, label }: { color: string; label: string }) => (
  <View style={styles.entry}>
    <View style={[styles.dot, { backgroundColor: color }]} />
    <AppText style={styles.label}>{label}</AppText>
  </View>
);

/** How heart and breath went in the last minutes. */
export function TonightVitalSpark({ samples }: { samples: readonly VitalSample[] }) {
  const [heart, breath] = [seriesOf(samples, "heart"), seriesOf(samples, "breath")];
  // Ranges for the figure's label, taken from all samples handed in, before the cut made for the
  // curves.
  const told = [
    rangeText(
      "心率",
      samples.map((sample) => sample.heart),
    ),
    rangeText(
      "呼吸",
      samples.map((sample) => sample.breath),
    ),
  ];
  // Later shapes cover earlier ones: the area first, then a wide stroke in the background colour,
  // then the thin coloured line, which so stands out from whatever lies below. The gradients of
  // the lines use the drawing's units, so a colour belongs to a place across the chart and not to
  // the extent of the curve. The dots come last, and remain when there are too few values for a
  // line.
  return (
    <View style={styles.chart}>
      <Figure label={`今夜${told.join("；")}`} style={styles.drawing}>
        <Svg width="100%" height="100%" viewBox={`0 0 ${SPARK_WIDTH} ${SPARK_HEIGHT}`}>
          <Defs>
            <LinearGradient id="bedHeartArea" x1="0" y1="0" x2="0" y2="1">
              <Stop offset={0} stopColor={LAVENDER} stopOpacity={0.42} />
              <Stop offset={1} stopColor={LAVENDER} stopOpacity={0} />
            </LinearGradient>
            <LinearGradient id="bedHeartLine" gradientUnits="userSpaceOnUse" x1={0} y1={0} x2={SPARK_WIDTH} y2={0}>
              <Stop offset={0} stopColor={MINT} />
              <Stop offset={0.5} stopColor={LAVENDER} />
              <Stop offset={1} stopColor={VIOLET} />
            </LinearGradient>
            <LinearGradient id="bedBreathLine" gradientUnits="userSpaceOnUse" x1={0} y1={0} x2={SPARK_WIDTH} y2={0}>
              <Stop offset={0} stopColor={MINT} />
              <Stop offset={1} stopColor={LAVENDER} />
            </LinearGradient>
          </Defs>
          {heart.line ? (
            <>
              <Path d={heart.area} fill="url(#bedHeartArea)" />
              <Path d={heart.line} stroke={Colors.bg.deep} strokeWidth={5} strokeLinecap="round" fill="none" />
              <Path d={heart.line} stroke="url(#bedHeartLine)" strokeWidth={2.4} strokeLinecap="round" fill="none" />
            </>
          ) : null}
          {breath.line ? (
            <Path d={breath.line} stroke="url(#bedBreathLine)" strokeWidth={1.6} strokeOpacity={0.9} fill="none" />
          ) : null}
          {heart.points.map(({ x, y, v }) =>
            v === undefined ? (
              <Circle key={x} cx={x} cy={EMPTY_Y} r={1.3} fill={Colors.text.muted} fillOpacity={0.35} />
            ) : (
              <Circle key={x} cx={x} cy={y} r={5.5} fill={LAVENDER} fillOpacity={0.18} />
            ),
          )}
          {heart.points.map(({ x, y, v }) =>
            v === undefined ? null : <Circle key={x} cx={x} cy={y} r={2.4} fill={Colors.text.primary} />,
          )}
        </Svg>
      </Figure>
      <View style={styles.legend}>
        <Legend color={LAVENDER} label="心率" />
        <Legend color={MINT} label="呼吸" />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  chart: { flex: 1, gap: Spacing.xs },
  drawing: { width: "100%", height: SPARK_HEIGHT },
  legend: { flexDirection: "row", flexWrap: "wrap", justifyContent: "center", columnGap: Spacing.lg },
  entry: { flexDirection: "row", alignItems: "center", gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  label: { ...Typography.styles.caption, color: Colors.text.muted },
});
