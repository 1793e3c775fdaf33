/*
 * Draws one series of readings as a curve with times beneath it, or a quiet line of text when
 * nothing was measured. `placeValues` turns the readings into drawing coordinates, which
 * `curveThrough` joins into a path, while `timeLabels` works from the number of slots, gaps
 * included. The oxygen series may also bring advice, set below the figure.
 */
import { StyleSheet, View } from "react-native";
import Svg, { Circle, Line, Path } from "react-native-svg";
import { adviseOnOxygenCurve, OXYGEN } from "@/features/nights/devices/lowOxygen";
import { rangeText } from "@/features/nights/sleepCharts/rangeText";
import { AppText, BorderColor, Colors, Figure, Spacing, Typography } from "@/ui";
import { BASE, curveThrough, HEIGHT, LEFT, placeValues, RIGHT, timeLabels, WIDTH } from "./vitalCurve";

interface Props {
  title: string;
  unit: string;
  color: string;
  /** At fixed intervals; 0 where nothing was measured. */
  values: readonly number[];
  /**
   * 0, the default, stands for an unknown beginning: the curve is drawn, but `timeLabels` answers
   * no times.
   */
  startTimeMs?: number;
  intervalMinutes?: number;
  emptyText?: string;
}

/** One vital sign over a day. */
export function RingSingleVitalChart(props: Props) {
  const { title, unit, color, values, startTimeMs = 0, intervalMinutes = 30, emptyText = "暂无定时数据" } = props;
  const places = placeValues(values);
  // Zeros get no place, so `first` is missing for an empty list and for one of zeros alone. A
  // single place has no line to draw and becomes a dot.
  const [first] = places;
  if (!first) return <AppText style={styles.quiet}>{emptyText}</AppText>;
  // The title decides, compared as text: a series under any other wording gets no advice.
  const advice = title === OXYGEN ? adviseOnOxygenCurve(values) : null;
  const chart = (
    <Figure label={rangeText(title, values, unit)}>
      <View style={styles.drawing}>
        <Svg width="100%" height="100%" viewBox={`0 0 ${WIDTH} ${HEIGHT}`}>
          <Line x1={LEFT} y1={BASE} x2={WIDTH - RIGHT} y2={BASE} stroke={BorderColor.interactive} strokeWidth={0.5} />
          {places.length > 1 ? (
            <Path d={curveThrough(places)} stroke={color} strokeWidth={1.5} strokeLinecap="round" fill="none" />
          ) : (
            <Circle cx={first.x} cy={first.y} r={3.5} fill={color} />
          )}
        </Svg>
      </View>
      <View style={styles.times}>
        {timeLabels(values.length, startTimeMs, intervalMinutes).map(({ text, left }) => (
          <AppText key={left} style={[styles.time, { left: `${left}%` }]}>
            {text}
          </AppText>
        ))}
      </View>
      <AppText style={[styles.quiet, styles.unit]}>{`${title}（${unit}）`}</AppText>
    </Figure>
  );
  if (!advice) return chart;
  return (
    <View style={styles.advised}>
      {chart}
      <AppText style={styles.advice}>{advice}</AppText>
    </View>
  );
}

/**
 * Half of this width is taken back as a negative margin, which centres each time on its `left`.
 * With several values the first stands at 36 of 340, about 10.6 per cent.
 */
const TIME_WIDTH = 64;
const styles = StyleSheet.create({
  advised: { gap: Spacing.md },
  advice: { ...Typography.styles.secondary, color: Colors.text.secondary },
  drawing: { aspectRatio: WIDTH / HEIGHT },
  times: { height: 24 },
  time: {
    ...Typography.styles.caption,
    position: "absolute",
    width: TIME_WIDTH,
    marginLeft: -TIME_WIDTH / 2,
    color: Colors.text.muted,
    textAlign: "center",
    fontVariant: ["tabular-nums"],
  },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
  unit: { marginTop: Spacing.xs, textAlign: "center" },
});
