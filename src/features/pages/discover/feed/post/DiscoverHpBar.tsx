/*
 * Draws a sleep score as an icon, a bar, a number and a word, all coloured by level. A missing or
 * unusable score becomes a dash and an empty bar.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Figure, getIcon, Spacing, Typography } from "@/ui";

const { success, warning, error } = Colors.semantic;
/**
 * The first match wins, so the limits must fall: 80 is the top level, 79 the middle one, 49 the
 * last.
 */
const LEVELS = [
  { from: 80, name: "充沛", color: success },
  { from: 50, name: "一般", color: warning },
  { from: 0, name: "危险", color: error },
];
const UNKNOWN = { name: "未记录", color: Colors.text.muted };

/**
 * Zero, negative numbers, NaN and Infinity all count as no score.
 */
export const isScored = (score: number | undefined): score is number => Number.isFinite(score) && Number(score) > 0;

/** How rested somebody woke up, of 100. */
export function DiscoverHpBar({ score }: { score?: number }) {
  const known = isScored(score) ? score : undefined;
  const { name, color } = LEVELS.find(({ from }) => known !== undefined && known >= from) ?? UNKNOWN;
  const Icon = getIcon("hp");
  // A known score fills at least 4% so that it stays visible: 2 gives 4, 65 gives 65, 130 gives
  // 100.
  const width = known === undefined ? 0 : Math.max(0.04, Math.min(known / 100, 1)) * 100;
  return (
    <Figure label={`睡眠HP · ${name}${known === undefined ? "" : `，${known}`}`} style={styles.row}>
      <Icon size={14} color={color} />
      <View style={styles.track}>
        <View style={[styles.fill, { width: `${width}%`, backgroundColor: color }]} />
      </View>
      <AppText style={[styles.score, { color }]}>{known ?? "—"}</AppText>
      <AppText style={styles.label}>{`睡眠HP · ${name}`}</AppText>
    </Figure>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  track: { flex: 1, height: 3, borderRadius: 2, overflow: "hidden", backgroundColor: Colors.bg.card3 },
  fill: { height: "100%", borderRadius: 2 },
  score: { ...Typography.styles.secondaryAction, fontVariant: ["tabular-nums"] },
  label: { ...Typography.styles.caption, color: Colors.text.muted },
});
