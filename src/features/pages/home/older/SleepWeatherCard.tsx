/*
 * Shows one night as weather, with four figures and a score, and below that lets the user mark
 * what may have caused it. The wording is derived from the record on each render, whereas the
 * marked tags and the findings are read from the store by useCauses. A pressed chip goes through
 * toggle to the store, and the tags that come back are what is drawn. The chips lie outside the
 * pressable upper part, so marking a cause doesn't set off onPress.
 */
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  getRecentAttributions,
  getAttribution as getSavedTags,
  toggleAttributionTag,
} from "@/features/mind/memory/facts/attributionStore";
import {
  type AttributionCorrelation,
  computeCorrelations,
  getDisplayInsights,
} from "@/features/mind/memory/facts/tagCorrelations";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import { getAttribution, getOneLiner, getWeatherMeta } from "@/features/nights/sleepWording/sleepWeather";
import { AppText, Colors, GradientCard, H5Metric, Pressable, Spacing, Typography, useLive } from "@/ui";

/** What the user holds responsible for this night, and what such nights had in common. */
function useCauses(record: SleepRecord, recentRecords: readonly SleepRecord[]) {
  // Only the date is taken, so a new record object for the same night doesn't start the reads
  // again.
  const { date } = record;
  // The tags are held with their date. Right after a change of night the old ones are still in
  // state, and the comparison in the return value keeps them from showing under the new date.
  const [saved, setSaved] = useState<{ date: string; tags: string[] } | null>(null);
  const [findings, setFindings] = useState<AttributionCorrelation[]>([]);
  // The records are compared by identity: a fresh array from the caller starts both reads again,
  // even with equal contents.
  useEffect(() => {
    // Cleared when the night changes or the card goes away, so a slow read for a former night
    // can't overwrite a newer one. It is checked after each await, since either may outlast the
    // effect.
    let isWanted = true;
    const show = async () => {
      // The tags are shown before the other entries are read, so the chips needn't wait for the
      // correlations.
      const tags = await getSavedTags(date);
      if (isWanted) setSaved({ date, tags });
      const entries = await getRecentAttributions();
      if (isWanted) setFindings(getDisplayInsights(computeCorrelations(recentRecords, entries)));
    };
    void show();
    return () => {
      isWanted = false;
    };
  }, [date, recentRecords]);
  // Nothing is marked ahead of time: the chip changes once the store has answered. The findings
  // aren't recomputed here but with the next run of the effect.
  async function toggle(tag: string) {
    const tags = await toggleAttributionTag(date, tag);
    // The night may have changed while the store was writing. If the 9th was pressed and the card
    // now holds the 10th, the tags of the 10th stay.
    setSaved((held) => (held?.date === date ? { date, tags } : held));
  }
  return { tags: saved?.date === date ? saved.tags : [], findings, toggle };
}

/**
 * Both bounds belong to the better colour: 80 is success, 79 and 65 are secondary, 64 is a
 * warning.
 */
const scoreColor = (score: number) =>
  score >= 80 ? Colors.semantic.success : score >= 65 ? Colors.brand.secondary : Colors.semantic.warning;

function ScoreBadge({ score }: { score: number }) {
  // The border appends 55 as alpha digits, about a third opaque, so the colour must be a six-digit
  // hex string. The same holds for the weather colour, which gets 33, a fifth.
  const color = scoreColor(score);
  return (
    <View style={[styles.badge, { borderColor: `${color}55` }]}>
      <AppText style={[styles.score, { color }]}>{score}</AppText>
      <AppText style={styles.note}>分</AppText>
    </View>
  );
}

interface Props {
  record: SleepRecord;
  recentRecords: readonly SleepRecord[];
  onPress: () => void;
}

/** Last night as the weather that it was. */
export function SleepWeatherCard({ record, recentRecords, onPress }: Props) {
  // The deep share and the score are shown by their availability flags; latency and awakenings
  // count as missing when undefined.
  const { duration, deepRatio, latency, awakenings, score, metricAvailability: has } = record;
  const lastNight = useLive(() => getLastNightDate());
  const { emoji, headline, color } = getWeatherMeta(record, lastNight);
  const oneLiner = useLive(() => getOneLiner(record));
  // These are the tags on offer for this night. The store has a function of the same name,
  // imported as getSavedTags, which gives the ones already marked.
  const { question, tags } = getAttribution(record);
  const { tags: chosen, findings, toggle } = useCauses(record, recentRecords);
  // A missing figure becomes a dash, but a latency of 0 is still told as 0 minutes. A deepRatio of
  // 0.216 reads 22%. The const assertion keeps each pair a tuple, so label and value can be taken
  // apart below.
  const metrics = [
    ["总时长", formatSleepDuration(duration)],
    ["深睡", has.deepRatio ? `${Math.round(deepRatio * 100)}%` : "—"],
    ["入睡", latency === undefined ? "—" : `${latency}分钟`],
    ["觉醒次数", awakenings === undefined ? "—" : `${awakenings}次`],
  ] as const;
  return (
    <GradientCard style={styles.card}>
      <Pressable role="button" aria-label={headline} onPress={onPress} style={styles.card}>
        <View style={styles.head}>
          <View style={[styles.emoji, { backgroundColor: `${color}33` }]}>
            <AppText style={styles.score}>{emoji}</AppText>
          </View>
          <View style={styles.texts}>
            <AppText numberOfLines={1} style={styles.title}>
              {headline}
            </AppText>
            <AppText numberOfLines={2} style={styles.text}>
              {oneLiner}
            </AppText>
          </View>
          {has.score ? <ScoreBadge score={score} /> : null}
        </View>
        <View style={styles.grid}>
          {metrics.map(([label, value]) => (
            <View key={label} style={styles.cell}>
              <H5Metric label={label} value={value} />
            </View>
          ))}
        </View>
      </Pressable>
      <AppText style={styles.title}>标记可能原因</AppText>
      <AppText numberOfLines={2} style={styles.text}>
        {question}
      </AppText>
      <View style={styles.grid}>
        {tags.map(({ id, label }) => {
          // What is stored is the tag's id, so a label can be reworded without losing marks.
          const isChosen = chosen.includes(id);
          return (
            <Pressable
              key={id}
              role="checkbox"
              aria-checked={isChosen}
              aria-label={label}
              onPress={() => void toggle(id)}
              style={[styles.chip, isChosen && styles.chosen]}
            >
              <AppText style={styles.text}>{isChosen ? `✓ ${label}` : label}</AppText>
            </Pressable>
          );
        })}
      </View>
      {findings.length ? <AppText style={styles.title}>本周发现</AppText> : null}
      {findings.map(({ tagId, delta, text }) => (
        <View key={tagId} style={styles.head}>
          <View
            style={[styles.dot, { backgroundColor: delta < 0 ? Colors.semantic.error : Colors.semantic.success }]}
          />
          <AppText numberOfLines={2} style={[styles.text, styles.texts]}>
            {text}
          </AppText>
        </View>
      ))}
    </GradientCard>
  );
}

/**
 * A basis of 45% fits two cells in a row and not three, so the four figures stand two by two and
 * grow to fill the width. The score style has no colour of its own, as the emoji uses it too.
 */
const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  emoji: { width: 46, height: 46, borderRadius: 23, alignItems: "center", justifyContent: "center" },
  texts: { flex: 1, minWidth: 0 },
  title: { ...Typography.styles.rowTitle, fontWeight: "600", color: Colors.text.primary },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
  note: { ...Typography.styles.caption, color: Colors.text.muted },
  badge: { width: 58, height: 58, borderRadius: 29, borderWidth: 2, alignItems: "center", justifyContent: "center" },
  score: { ...Typography.styles.metric, fontWeight: "700" },
  grid: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  cell: { flexBasis: "45%", flexGrow: 1 },
  chip: {
    minHeight: 44,
    justifyContent: "center",
    paddingHorizontal: Spacing.md,
    borderRadius: 22,
    backgroundColor: Colors.bg.card2,
  },
  chosen: { backgroundColor: Colors.brand.primaryGlow },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
