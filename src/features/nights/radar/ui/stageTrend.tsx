/*
 * Shows one sleep stage's minutes over a period as a row with the average, which opens into a
 * small line chart when pressed. The row holds the open state and decides whether there are enough
 * nights to draw. The chart holds no state: it makes one scale from the points and the average,
 * and places the line, the dots and the dashed average by it, so that their heights can be
 * compared.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { Line, Path } from "react-native-svg";
import { Drawing, level, CHART_MARGIN as MARGIN, CHART_WIDTH as WIDTH } from "@/features/nights/sleepCharts/Drawing";
import { STAGE_META } from "@/features/nights/sleepWording/format";
import { AppText, Colors, Pressable, Spacing, Typography } from "@/ui";
import { ChevronDown, ChevronUp } from "@/ui/lineIcons";
import type { RadarStageTrend, TrendPoint } from "../report/reportTrends";
import { curve, Dots, Labels, told } from "./lines";

interface MinutesProps {
  points: readonly TrendPoint[];
  strokeColor: string;
  /**
   * Above 0 it is drawn as a dashed line; at 0 it is neither drawn nor counted in the scale.
   */
  referenceMinutes?: number;
  label: string;
}

export function StageMinutesTrendChart({ points, strokeColor, referenceMinutes = 0, label }: MinutesProps) {
  // Must come before the scale: the minimum and maximum of an empty list are infinite.
  if (!points.length) return null;
  const values = points.map(({ value }) => value);
  // The reference counts towards the range, or its line could fall outside the drawing.
  const known = referenceMinutes > 0 ? [...values, referenceMinutes] : values;
  // Five minutes on each side keep the range from shrinking to nothing: nights of 60 and 60 give
  // 55 to 65. The low end stops at 0, so 3 and 20 give 0 to 25.
  const scale = { low: Math.max(0, Math.min(...known) - 5), high: Math.max(...known) + 5, height: 90 };
  const mean = level(referenceMinutes, scale);
  return (
    <View>
      <Drawing height={scale.height} label={`${label}：${told(points)}`}>
        {referenceMinutes > 0 ? (
          <Line
            x1={MARGIN}
            x2={WIDTH - MARGIN}
            y1={mean}
            y2={mean}
            stroke={Colors.text.muted}
            strokeWidth={0.5}
            strokeDasharray="3 3"
            opacity={0.5}
          />
        ) : null}
        {values.length > 1 ? (
          <Path d={curve(values, scale)} stroke={strokeColor} strokeWidth={2} strokeLinecap="round" fill="none" />
        ) : null}
        <Dots values={values} scale={scale} color={strokeColor} radius={3} />
      </Drawing>
      <Labels labels={points.map((point) => point.label)} />
    </View>
  );
}

/**
 * The period label is only wording under the chart; it doesn't choose the points.
 */
interface StageProps {
  trend: RadarStageTrend;
  defaultExpanded?: boolean;
  periodLabel?: string;
}

export function ExpandableStageTrend({ trend, defaultExpanded = false, periodLabel = "近7晚" }: StageProps) {
  const { key, points, avgMinutes, latestMinutes, bestMinutes } = trend;
  // The prop sets the first state only: a later change of it neither opens nor closes a mounted
  // row.
  const [isOpen, setOpen] = useState(defaultExpanded);
  const { label, color } = STAGE_META[key];
  // Nights of 0 minutes don't count: 0, 42, 0 leaves one night and the hint, while 0, 42, 38
  // leaves two and the chart.
  const isEnough = points.filter(({ value }) => value > 0).length > 1;
  const Chevron = isOpen ? ChevronUp : ChevronDown;
  const latest = latestMinutes > 0 ? ` · 最近 ${latestMinutes}分钟` : "";
  return (
    <View>
      <Pressable role="button" aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={styles.stage}>
        <View style={[styles.dot, { backgroundColor: color }]} />
        <View style={styles.texts}>
          <AppText style={styles.text}>{label}</AppText>
          <AppText style={styles.note}>{`本周期均 ${avgMinutes}分钟${latest}`}</AppText>
        </View>
        {isEnough ? <AppText style={styles.note}>{isOpen ? "收起" : "看趋势"}</AppText> : null}
        <Chevron size={14} color={Colors.text.muted} />
      </Pressable>
      {isOpen && !isEnough ? <AppText style={styles.note}>数据不足，需至少 2 晚报告才能看趋势</AppText> : null}
      {isOpen && isEnough ? (
        <View style={styles.gap}>
          <View style={styles.facts}>
            <AppText style={styles.note}>{`${key === "wake" ? "最少" : "最多"} ${bestMinutes}分钟`}</AppText>
            <AppText style={styles.note}>{`均值 ${avgMinutes}分钟`}</AppText>
          </View>
          <StageMinutesTrendChart points={points} strokeColor={color} referenceMinutes={avgMinutes} label={label} />
          <AppText style={styles.note}>{`${periodLabel} · 虚线为周期均值`}</AppText>
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  gap: { gap: Spacing.xs },
  facts: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.lg },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
  text: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  stage: { minHeight: 48, flexDirection: "row", alignItems: "center", gap: Spacing.md },
  dot: { width: 8, height: 8, borderRadius: 4 },
  texts: { flex: 1 },
});
