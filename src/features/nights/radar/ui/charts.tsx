import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { Circle, Line, Path } from "react-native-svg";
import {
  Drawing,
  level,
  CHART_MARGIN as MARGIN,
  place,
  type Scale,
  CHART_WIDTH as WIDTH,
} from "@/features/nights/sleepCharts/Drawing";
import { STAGE_META } from "@/features/nights/sleepWording/format";
import { AppText, Colors, Radius, Spacing, Typography } from "@/ui";
import { ChevronDown, ChevronUp } from "@/ui/lineIcons";
import type { RadarStageTrend, TrendPoint } from "../report/reportTrends";

/** A curve that lies level at every point. */
function curve(values: readonly number[], scale: Scale): string {
  return values
    .map((value, index) => {
      const [x, y] = [place(index, values.length), level(value, scale)];
      if (!index) return `M${x} ${y}`;
      const [x0, y0] = [place(index - 1, values.length), level(values[index - 1] ?? 0, scale)];
      const middle = (x0 + x) / 2;
      return `C${(x0 + middle) / 2} ${y0} ${(x + middle) / 2} ${y} ${x} ${y}`;
    })
    .join(" ");
}

/** At most six, or they run into each other. */
function Labels({ labels }: { labels: readonly string[] }) {
  const step = Math.max(1, Math.ceil(labels.length / 6));
  return (
    <View aria-hidden style={styles.labels}>
      {labels
        .map((label, index) => ({ label, index }))
        .filter(({ index }) => index % step === 0)
        .map(({ label, index }) => (
          <AppText key={index} style={styles.label}>
            {label}
          </AppText>
        ))}
    </View>
  );
}

const told = (points: readonly TrendPoint[]) =>
  points.map(({ label, value }) => `${label} ${value || "无"}`).join("，");

export function RadarScoreRing({ score, subtitle }: { score?: number; subtitle?: string }) {
  return (
    <View style={styles.ring}>
      <AppText style={styles.score}>{score && score > 0 ? score : "--"}</AppText>
      <AppText style={styles.label}>评分</AppText>
      {subtitle ? <AppText style={styles.label}>{subtitle}</AppText> : null}
    </View>
  );
}

interface ScoreProps {
  points: readonly TrendPoint[];
  targetScore?: number;
}

/** Nights without a score leave a gap in the row, not a fall to nothing. */
export function ScoreTrendChart({ points, targetScore = 80 }: ScoreProps) {
  const scored = points.filter(({ value }) => value > 0);
  if (!scored.length) return null;
  const values = scored.map(({ value }) => value);
  const scale = { low: Math.min(60, ...values) - 2, high: Math.max(100, ...values) + 2, height: 120 };
  const target = level(targetScore, scale);
  return (
    <View>
      <Drawing height={scale.height} label={`睡眠评分：${told(points)}`}>
        <Line
          x1={MARGIN}
          x2={WIDTH - MARGIN}
          y1={target}
          y2={target}
          stroke={Colors.semantic.success}
          strokeWidth={0.5}
          strokeDasharray="4 4"
        />
        <Path d={curve(values, scale)} stroke={Colors.brand.primary} strokeWidth={2} fill="none" />
        {scored.map(({ value }, index) => (
          <Circle
            // biome-ignore lint/suspicious/noArrayIndexKey: a row of nights
            key={index}
            cx={place(index, scored.length)}
            cy={level(value, scale)}
            r={4}
            fill={Colors.bg.card}
            stroke={Colors.brand.primary}
            strokeWidth={2}
          />
        ))}
      </Drawing>
      <Labels labels={scored.map(({ label }) => label)} />
    </View>
  );
}

interface VitalProps {
  heart: readonly number[];
  resp: readonly number[];
  categories: readonly string[];
}

export function VitalDualChart({ heart, resp, categories }: VitalProps) {
  const all = [...heart, ...resp];
  if (!all.length) return <AppText style={styles.note}>暂无整夜体征曲线</AppText>;
  const scale = { low: Math.min(...all) - 2, high: Math.max(...all) + 2, height: 140 };
  return (
    <View style={styles.gap}>
      <View style={styles.legend}>
        <AppText style={[styles.label, { color: Colors.semantic.error }]}>— 心率 bpm</AppText>
        <AppText style={[styles.label, { color: Colors.brand.primaryLight }]}>— 呼吸 次/分</AppText>
      </View>
      <Drawing height={scale.height} label="整夜心率与呼吸">
        <Path d={curve(heart, scale)} stroke={Colors.semantic.error} strokeWidth={1.5} fill="none" />
        <Path d={curve(resp, scale)} stroke={Colors.brand.primaryLight} strokeWidth={1.5} fill="none" />
      </Drawing>
      <Labels labels={categories} />
    </View>
  );
}

interface StageProps {
  trend: RadarStageTrend;
  defaultExpanded?: boolean;
  periodLabel?: string;
}

export function ExpandableStageTrend({ trend, defaultExpanded = false, periodLabel = "近7晚" }: StageProps) {
  const { key, points, avgMinutes, latestMinutes, bestMinutes } = trend;
  const [isOpen, setOpen] = useState(defaultExpanded);
  const { label, color } = STAGE_META[key];
  const values = points.map(({ value }) => value);
  const isEnough = values.filter((value) => value > 0).length > 1;
  const scale = { low: Math.max(0, Math.min(...values) - 5), high: Math.max(...values, avgMinutes) + 5, height: 90 };
  const Chevron = isOpen ? ChevronUp : ChevronDown;
  const latest = latestMinutes > 0 ? ` · 最近 ${latestMinutes}分钟` : "";
  const mean = level(avgMinutes, scale);
  return (
    <View>
      <Pressable role="button" aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={styles.stage}>
        <View style={[styles.dot, { backgroundColor: color }]} />
        <View style={styles.texts}>
          <AppText style={styles.text}>{label}</AppText>
          <AppText style={styles.note}>{`本周期均 ${avgMinutes}分钟${latest}`}</AppText>
        </View>
        <Chevron size={14} color={Colors.text.muted} />
      </Pressable>
      {isOpen && !isEnough ? <AppText style={styles.note}>数据不足，需至少 2 晚报告才能看趋势</AppText> : null}
      {isOpen && isEnough ? (
        <View style={styles.gap}>
          <AppText style={styles.note}>{`${key === "wake" ? "最少" : "最多"} ${bestMinutes}分钟`}</AppText>
          <Drawing height={scale.height} label={`${label}：${told(points)}`}>
            <Line
              x1={MARGIN}
              x2={WIDTH - MARGIN}
              y1={mean}
              y2={mean}
              stroke={Colors.text.muted}
              strokeDasharray="3 3"
            />
            <Path d={curve(values, scale)} stroke={color} strokeWidth={2} fill="none" />
          </Drawing>
          <Labels labels={points.map((point) => point.label)} />
          <AppText style={styles.note}>{`${periodLabel} · 虚线为周期均值`}</AppText>
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  gap: { gap: Spacing.xs },
  labels: { flexDirection: "row", justifyContent: "space-between", paddingHorizontal: Spacing.xs },
  label: { ...Typography.styles.caption, color: Colors.text.muted },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
  text: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  legend: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.md },
  ring: {
    minWidth: 88,
    minHeight: 88,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 3,
    borderColor: Colors.brand.primary,
    borderRadius: Radius.pill,
  },
  score: { ...Typography.styles.screenTitle, color: Colors.text.primary },
  stage: { minHeight: 48, flexDirection: "row", alignItems: "center", gap: Spacing.md },
  dot: { width: 8, height: 8, borderRadius: 4 },
  texts: { flex: 1 },
});
