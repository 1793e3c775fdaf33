/*
 * Compares the user's average score, deep sleep and duration with a reference line for his sleep
 * type. A snapshot is built once when the panel mounts and then only formatted, and the exported
 * wrapper forces a new mount when the type or the concern changes.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import type { MainConcern } from "@/features/user/profile/types";
import { AppText, Colors, getIcon, H5Surface, Radius, Spacing, TagColors, TextLink, Typography } from "@/ui";
import { buildCohortInsightSnapshot } from "./cohort";

interface CellProps {
  label: string;
  value: string;
  reference: string;
  /**
   * Null or left out means there is nothing to compare, and the line is not drawn; 0 is a real
   * result and is drawn as level.
   */
  delta?: number | null;
  unit?: string;
}

/**
 * Draws one figure above its reference. The whole cell is a single accessible element, so a screen
 * reader takes label, value and reference together.
 */
function CompareCell({ label, value, reference, delta = null, unit }: CellProps) {
  // Only a plus sign has to be added, as a negative number brings its own: 4 with "分" gives "+4分",
  // -4 gives "-4分", and 0 gives "持平". A cell with a delta needs a unit as well.
  const difference = delta ? `${delta > 0 ? "+" : ""}${delta}${unit}` : "持平";
  return (
    <View accessible style={styles.cell}>
      <AppText style={styles.note}>{label}</AppText>
      <AppText style={styles.value}>{value}</AppText>
      <AppText style={styles.note}>{`参考 ${reference}`}</AppText>
      {delta === null ? null : <AppText style={styles.delta}>{difference}</AppText>}
    </View>
  );
}

interface Props {
  sleepType: string;
  mainConcern?: MainConcern;
  onOpenStarMatch?: () => void;
}

/**
 * Takes a share between 0 and 1 and rounds to whole percents: 0.224 becomes "22%".
 */
const percent = (share: number) => `${Math.round(share * 100)}%`;

/**
 * Missing averages for score and deep sleep show as a dash, while their references are still
 * drawn. The duration cell passes no delta, so it has no line of difference.
 */
function Panel({ sleepType, mainConcern, onOpenStarMatch }: Props) {
  // The initialiser runs on the first render alone. Later renders keep this snapshot even if the
  // props change, which is why the wrapper's key has to contain every input used here.
  const [snapshot] = useState(() => buildCohortInsightSnapshot(sleepType, mainConcern));
  const { baseline, userAvgScore, userAvgDeepRatio, userAvgDurationHours, scoreDelta, deepDeltaPct } = snapshot;
  const Star = getIcon("star");
  return (
    <H5Surface style={styles.panel}>
      <View style={styles.head}>
        <Star size={18} active />
        <AppText role="heading" style={styles.title}>
          同类型旅人概况
        </AppText>
        <AppText style={styles.badge}>参考线</AppText>
      </View>
      <AppText style={styles.note}>{sleepType}</AppText>
      <View style={styles.cells}>
        <CompareCell
          label="均分"
          value={`${userAvgScore ?? "—"}`}
          reference={`${baseline.avgScore}`}
          delta={scoreDelta}
          unit="分"
        />
        <CompareCell
          label="深睡"
          value={userAvgDeepRatio === null ? "—" : percent(userAvgDeepRatio)}
          reference={percent(baseline.avgDeepRatio)}
          delta={deepDeltaPct}
          unit="%"
        />
        <CompareCell
          label="时长"
          value={formatSleepDuration(userAvgDurationHours ?? 0)}
          reference={formatSleepDuration(baseline.avgDurationHours)}
        />
      </View>
      {snapshot.insightLines.map((line) => (
        <AppText key={line} style={styles.text}>{`· ${line}`}</AppText>
      ))}
      <AppText style={styles.note}>参考线来自同睡眠类型的历史统计模型，非实时公开排名</AppText>
      {onOpenStarMatch ? <TextLink label="寻找固定星缘伙伴 ›" onPress={onOpenStarMatch} /> : null}
    </H5Surface>
  );
}

/** Read once for each type and concern. */
export const DiscoverCohortPanel = (props: Props) => (
  <Panel key={`${props.sleepType} ${props.mainConcern}`} {...props} />
);

const { cardTitle, secondary, caption, metric } = Typography.styles;
const styles = StyleSheet.create({
  panel: { gap: Spacing.sm },
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  title: { ...cardTitle, flexShrink: 1, color: Colors.text.primary },
  badge: { ...caption, paddingHorizontal: 8, borderRadius: Radius.tag, overflow: "hidden", ...TagColors.primary },
  cells: { flexDirection: "row", gap: Spacing.sm },
  cell: { flex: 1, gap: 2, padding: Spacing.sm, borderRadius: Radius.input, backgroundColor: Colors.bg.card2 },
  value: { ...metric, color: Colors.text.primary },
  delta: { ...caption, color: Colors.brand.primaryLight },
  text: { ...secondary, color: Colors.text.secondary },
  note: { ...caption, color: Colors.text.muted },
});
