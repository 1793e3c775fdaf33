/*
 * Shows one measure's trend as a header, a line of values and a chart. `SleepStageTrendChart`
 * chooses the texts by whether the last point belongs to the anchor night, and mounts `Drawing`
 * only when there is a point. `Drawing` takes its places and curves from `trendLine`, paints them
 * as SVG and lays the numbers over them as ordinary text, placed by percentages of the same view
 * box.
 */
import { StyleSheet, View } from "react-native";
import Svg, { Circle, Line, Path } from "react-native-svg";
import { rollCivilDays } from "@/core/time";
import { AppText, BorderColor, Colors, Figure, Spacing, Typography, useStackedLayout } from "@/ui";
import { type ReportStageTrend, trendDirectionLabel } from "./stageTrends";
import { areaUnder, BASE, curvesBetween, HEAD, HEIGHT, MARGIN, placePoints, WIDTH } from "./trendLine";

/**
 * The `const` assertion keeps the type a percentage template rather than a plain string, which the
 * style's `left` and `bottom` need.
 */
const percent = (part: number, whole: number) => `${(part / whole) * 100}%` as const;

/** Each night's value stands above its point; where days are left out, a list says which night it was. */
function Drawing({ series, isCompact }: { series: ReportStageTrend; isCompact: boolean }) {
  const { color, anchorNightDate, windowDays } = series;
  // There must be at least one point here: the minimum over no places would be Infinity and spoil
  // the view box.
  const places = placePoints(series);
  // Points may have no curve between them, as when a night is left out; their circles are drawn
  // all the same.
  const curves = curvesBetween(places);
  // The view box starts just above the highest point, leaving room for its number, so the chart's
  // height follows the data. Its lower edge stays at `HEIGHT`.
  const top = Math.min(...places.map(({ y }) => y)) - MARGIN - HEAD;
  const height = HEIGHT - top;
  // One date for each day of the window, measured or not, oldest first. With 7 days and the anchor
  // 2026-06-07, day 0 is rolled by -6 to 2026-06-01 and day 6 by 0 to the anchor itself.
  const days = anchorNightDate
    ? Array.from({ length: windowDays }, (_, day) => rollCivilDays(anchorNightDate, day + 1 - windowDays))
    : [];
  return (
    <>
      <View style={{ aspectRatio: WIDTH / height }}>
        <Svg width="100%" height="100%" viewBox={`0 ${top} ${WIDTH} ${height}`}>
          <Line
            x1={MARGIN}
            y1={BASE}
            x2={WIDTH - MARGIN}
            y2={BASE}
            stroke={BorderColor.interactive}
            strokeWidth={0.5}
          />
          {curves.map((d) => (
            <Path key={`under ${d}`} d={areaUnder(d)} fill={color} fillOpacity={0.07} />
          ))}
          {curves.map((d) => (
            <Path key={d} d={d} stroke={color} strokeWidth={2} strokeLinecap="round" fill="none" />
          ))}
          {places.map(({ point, x, y }) => (
            <Circle key={point.nightDate} cx={x} cy={y} r={3.5} fill={color} />
          ))}
        </Svg>
        {places.map(({ point, x, y }, index) => (
          <View
            key={point.nightDate}
            style={[styles.value, { left: percent(x, WIDTH), bottom: percent(HEIGHT - y, height) }]}
          >
            <AppText style={[styles.day, index === places.length - 1 && styles.latest]}>{point.value}</AppText>
          </View>
        ))}
      </View>
      <View style={styles.days}>
        {days
          .filter((_, day) => !isCompact || day === 0 || day === windowDays - 1)
          .map((date) => (
            <AppText key={date} style={styles.day}>
              {date.slice(-2)}
            </AppText>
          ))}
      </View>
      {isCompact ? (
        <View style={styles.list}>
          {places.map(({ point: { nightDate, date, value } }) => (
            <AppText key={nightDate} style={styles.day}>{`${date} · ${value}${series.unit}`}</AppText>
          ))}
        </View>
      ) : null}
    </>
  );
}

interface Props {
  /**
   * Its last point is taken as the latest, so the points have to come oldest first.
   */
  series: ReportStageTrend;
  /** The chart stands below a heading that names the measure already. */
  compact?: boolean;
}

/** How one measure moved over the nights of its window. */
export function SleepStageTrendChart({ series, compact = false }: Props) {
  // A narrow layout stacks the header and also makes the drawing compact, with just the first and
  // last day below it and the list of values, even where `compact` is false.
  const isNarrow = useStackedLayout();
  const { points, unit, color, baselineValue, direction } = series;
  const latest = points.at(-1);
  // The last point can be older than the anchor night. Then the card says that tonight wasn't
  // measured and leaves out the direction, which would compare two earlier nights; the chart still
  // shows those points.
  const isTonight = latest !== undefined && latest.nightDate === series.anchorNightDate;
  return (
    <View style={[styles.chart, compact && styles.compact]}>
      <View style={[styles.header, isNarrow && styles.narrowHeader]}>
        {compact ? null : (
          <View style={styles.name}>
            <View style={[styles.dot, { backgroundColor: color }]} />
            <AppText style={styles.label}>{series.label}</AppText>
          </View>
        )}
        {isTonight ? (
          <AppText style={[styles.quiet, direction !== "insufficient" && styles.direction]}>
            {trendDirectionLabel(series)}
          </AppText>
        ) : null}
      </View>
      <View style={styles.values}>
        <AppText style={styles.tonight}>{isTonight ? `本晚 ${latest.value}${unit}` : "本晚未测得"}</AppText>
        {baselineValue === null ? null : (
          <AppText
            style={styles.quiet}
          >{`${series.baselineNights} 晚同源中位数 ${Math.round(baselineValue)}${unit}`}</AppText>
        )}
      </View>
      {latest ? (
        <Figure label={points.map(({ date, value }) => `${date} · ${value}${unit}`).join("，")}>
          <Drawing series={series} isCompact={compact || isNarrow} />
        </Figure>
      ) : (
        <AppText style={styles.quiet}>所选窗口暂无有效记录</AppText>
      )}
    </View>
  );
}

/**
 * The numbers above the points rely on `value`: its negative left margin is half its width, which
 * centres it on the point's x, and its bottom margin lifts it clear of the circle. Change width
 * and left margin together.
 */
const styles = StyleSheet.create({
  chart: { gap: Spacing.xs, marginBottom: Spacing.lg },
  compact: { marginBottom: 0 },
  header: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: Spacing.md },
  narrowHeader: { flexDirection: "column" },
  name: { flexDirection: "row", alignItems: "center", gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  label: { ...Typography.styles.secondaryAction, color: Colors.text.primary },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  direction: { color: Colors.brand.primaryLight },
  values: { flexDirection: "row", flexWrap: "wrap", alignItems: "baseline", columnGap: Spacing.md, rowGap: 2 },
  tonight: { ...Typography.styles.secondaryAction, color: Colors.text.secondary, fontVariant: ["tabular-nums"] },
  /** A value is centred above its point, whatever its width. */
  value: { position: "absolute", width: 60, marginLeft: -30, marginBottom: 6, alignItems: "center" },
  latest: { color: Colors.text.primary },
  days: { flexDirection: "row", justifyContent: "space-between" },
  list: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.md, rowGap: 2, marginTop: Spacing.xs },
  day: { ...Typography.styles.caption, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
});
