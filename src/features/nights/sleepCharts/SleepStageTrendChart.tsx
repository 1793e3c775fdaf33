import { StyleSheet, View } from "react-native";
import Svg, { Circle, Line, Path } from "react-native-svg";
import { rollCivilDays } from "@/core/time";
import { AppText, BorderColor, Colors, Spacing, Typography, useStackedLayout } from "@/ui";
import { type ReportStageTrend, trendDirectionLabel } from "./stageTrends";
import { BASE, curvesBetween, HEIGHT, MARGIN, placePoints, WIDTH } from "./trendLine";

function Drawing({ series, isCompact }: { series: ReportStageTrend; isCompact: boolean }) {
  const { color, anchorNightDate, windowDays } = series;
  const places = placePoints(series);
  const days = anchorNightDate
    ? Array.from({ length: windowDays }, (_, day) => rollCivilDays(anchorNightDate, day + 1 - windowDays))
    : [];
  return (
    <View aria-hidden>
      <View style={styles.drawing}>
        <Svg width="100%" height="100%" viewBox={`0 0 ${WIDTH} ${HEIGHT}`}>
          <Line
            x1={MARGIN}
            y1={BASE}
            x2={WIDTH - MARGIN}
            y2={BASE}
            stroke={BorderColor.interactive}
            strokeWidth={0.5}
          />
          {curvesBetween(places).map((d) => (
            <Path key={d} d={d} stroke={color} strokeWidth={2} strokeLinecap="round" fill="none" />
          ))}
          {places.map(({ point, x, y }) => (
            <Circle key={point.nightDate} cx={x} cy={y} r={3.5} fill={color} />
          ))}
        </Svg>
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
    </View>
  );
}

interface Props {
  series: ReportStageTrend;
  /** Below a heading that names the measure already. */
  compact?: boolean;
}

/** How one measure moved over the nights of its window. */
export function SleepStageTrendChart({ series, compact = false }: Props) {
  const isNarrow = useStackedLayout();
  const { points, unit, color, baselineValue, direction } = series;
  const latest = points.at(-1);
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
        <AppText style={[styles.quiet, direction !== "insufficient" && styles.direction]}>
          {trendDirectionLabel(series)}
        </AppText>
      </View>
      <View style={styles.values}>
        <AppText style={styles.tonight}>{isTonight ? `本晚 ${latest.value}${unit}` : "本晚未测得"}</AppText>
        {baselineValue === null ? null : (
          <AppText style={styles.quiet}>{`${series.baselineNights} 晚同源中位数 ${baselineValue}${unit}`}</AppText>
        )}
      </View>
      {latest ? (
        <>
          <Drawing series={series} isCompact={compact || isNarrow} />
          <View style={styles.values}>
            {points.map(({ nightDate, date, value }) => (
              <AppText key={nightDate} style={styles.quiet}>{`${date} · ${value}${unit}`}</AppText>
            ))}
          </View>
        </>
      ) : (
        <AppText style={styles.quiet}>所选窗口暂无有效记录</AppText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  chart: { gap: Spacing.sm, marginBottom: Spacing.lg },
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
  drawing: { aspectRatio: WIDTH / HEIGHT },
  days: { flexDirection: "row", justifyContent: "space-between" },
  day: { ...Typography.styles.caption, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
});
