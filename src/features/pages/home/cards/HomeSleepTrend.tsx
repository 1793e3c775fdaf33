/*
 * Draws the scores of seven nights as a smooth line over a fading area. The nights become dated
 * slots, the slots become paths and points for the measured width, and the same slots supply the
 * day labels and the spoken summary. Layout comes first: until the width is known the drawing is
 * transparent, and each new width rebuilds the paths. A day without a score keeps its place as a
 * small grey dot at a fixed height.
 */
import { useState } from "react";
import { StyleSheet } from "react-native";
import Svg, { Circle, Defs, LinearGradient, Path, Stop, Text } from "react-native-svg";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { SleepNight } from "@/features/nights/sleep/types";
import { Colors, Figure, Typography, useLive, useReadingWindow } from "@/ui";
import { buildSevenNightScoreSlots, buildSmoothTrendPaths } from "./scoreTrend";

/** Room for half a label at both ends. */
const MARGIN = 6;
const TEAL = "#8FE3C8";
const LILAC = "#B7AEFF";
const VIOLET = "#8B7BFF";

/** The scores of the last seven days. */
export function HomeSleepTrend({ nights }: { nights: readonly SleepNight[] }) {
  const end = useLive(() => getLastNightDate());
  const slots = buildSevenNightScoreSlots(nights, end);
  // The chart is drawn as wide as it stands: scaled down, nobody could read the days.
  const [width, setWidth] = useState(0);
  // On a narrow chart only the first day and that of a new month name the month; in large letters the latter alone.
  const isNarrow = width < 190;
  // Chart letters grow with the reading scale but stop at 1.4, which makes the 9 point labels at
  // most 12.6, since seven of them share one row.
  const letters = Math.min(1.4, useReadingWindow().readingScale);
  const { linePaths, areaPaths, points } = buildSmoothTrendPaths(slots, width);
  // Spoken form of the chart: a label 7/15 with score 82 becomes 7月15日82, and a day without a
  // score says 没有 instead of being skipped.
  const told = slots.map(({ label, score }) => `${label.replace("/", "月")}日${score ?? "没有"}`).join("，");
  // The measured width loses 12 for both margins and the viewBox adds them again, so one unit
  // stays one point: a layout of 200 gives a width of 188 and a viewBox from -6 to 194. In the
  // narrow labels the pattern cuts 7/15 to 15 and 7/11 to 11, but leaves 8/1 whole.
  return (
    <Figure
      label={`近七夜睡眠分：${told}`}
      style={styles.chart}
      onLayout={({ nativeEvent: { layout } }) => setWidth(Math.max(0, layout.width - 2 * MARGIN))}
    >
      <Svg width="100%" height="100%" viewBox={`${-MARGIN} 0 ${width + 2 * MARGIN} 104`} opacity={width ? 1 : 0}>
        <Defs>
          <LinearGradient id="homeTrendArea" x1="0" y1="0" x2="0" y2="1">
            <Stop offset={0} stopColor={LILAC} stopOpacity={0.34} />
            <Stop offset={1} stopColor={LILAC} stopOpacity={0} />
          </LinearGradient>
          <LinearGradient id="homeTrendLine" gradientUnits="userSpaceOnUse" x1={0} y1={0} x2={width} y2={0}>
            <Stop offset={0} stopColor={TEAL} />
            <Stop offset={0.5} stopColor={LILAC} />
            <Stop offset={1} stopColor={VIOLET} />
          </LinearGradient>
        </Defs>
        {areaPaths.map((path) => (
          <Path key={path} d={path} fill="url(#homeTrendArea)" />
        ))}
        {linePaths.map((path) => (
          <Path key={path} d={path} stroke="rgba(11,14,26,0.6)" strokeWidth={5} strokeLinecap="round" fill="none" />
        ))}
        {linePaths.map((path) => (
          <Path key={path} d={path} stroke="url(#homeTrendLine)" strokeWidth={2.4} strokeLinecap="round" fill="none" />
        ))}
        {points.map(({ x, y, score }) =>
          score === null ? (
            <Circle key={x} cx={x} cy={78} r={1.3} fill={Colors.text.muted} fillOpacity={0.5} />
          ) : (
            <Circle key={x} cx={x} cy={y} r={5.5} fill={LILAC} fillOpacity={0.2} />
          ),
        )}
        {points.map(({ x, y, score }) =>
          score === null ? null : <Circle key={x} cx={x} cy={y} r={2.4} fill={Colors.text.primary} />,
        )}
        {slots.map(({ date, label }, index) => (
          <Text
            key={date}
            x={points[index]?.x}
            y={97}
            fontSize={9 * letters}
            fontFamily={Typography.fontFamily.body}
            textAnchor="middle"
            fill={Colors.text.secondary}
          >
            {isNarrow && (index > 0 || letters > 1.1) ? label.replace(/^.*\/(?!1$)/, "") : label}
          </Text>
        ))}
      </Svg>
    </Figure>
  );
}

/**
 * The height equals that of the viewBox, 104. Changing only one of them would scale the drawing
 * and its letters.
 */
const styles = StyleSheet.create({ chart: { width: "100%", height: 104 } });
