/*
 * Shows which motif runs through the week's dreams, on which weekdays they came, and how often
 * motifs come in general. The echo and the weekdays are read from the entries that recentDreams
 * picks out of the diary, while the frequency bars count over the whole diary. A week without an
 * echo therefore hides the bars too, even when the diary has motifs.
 */
import { StyleSheet, View } from "react-native";
import { civilDayNumber } from "@/core/time";
import { dreamDate, getImageFrequencies, getWeeklyDreamEcho, recentDreams } from "@/features/mind/dreams/diary/echo";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import { AppText, Colors, h5Styles, Spacing, Typography } from "@/ui";
import { Moon } from "@/ui/lineIcons";
import { archiveStyles } from "./archiveStyles";
import { SectionTitle } from "./SectionTitle";

/**
 * At most this many bars are drawn, cut from the front of the list in the order
 * getImageFrequencies gives it.
 */
const SHOWN = 5;
/** 1970 began on a Thursday. */
const weekday = (date: string) => "四五六日一二三"[civilDayNumber(date) % 7] ?? "";

/** What the dreams of this week have in common; nothing when they have no motif. */
export function DreamEcho({ diary, today }: { diary: readonly DreamEntry[]; today: string }) {
  // The entry count in the note and the weekdays both come from this one list, so they agree.
  const week = recentDreams(diary, today);
  const echo = getWeeklyDreamEcho(week);
  if (!echo) return null;
  // One sign for each dream, not for each day: two dreams of the same day name it twice.
  const days = week.map((entry) => weekday(dreamDate(entry, today))).sort();
  return (
    <View style={archiveStyles.section}>
      <SectionTitle Icon={Moon} title="本周梦的回声" />
      <AppText style={archiveStyles.note}>{`过去7天记录了 ${week.length} 个梦境（周${days.join("、")}）`}</AppText>
      <AppText style={styles.echo}>{echo}</AppText>
      <AppText style={archiveStyles.note}>意象频率</AppText>
      {getImageFrequencies(diary)
        .slice(0, SHOWN)
        .map(({ key, name, percentage }) => (
          <View key={key} accessible aria-label={`${name}，${percentage}%`} style={styles.row}>
            <AppText style={[archiveStyles.text, styles.name]}>{name}</AppText>
            <View style={[h5Styles.track, styles.track]}>
              <View style={[h5Styles.fill, styles.fill, { width: `${Math.max(4, percentage)}%` }]} />
            </View>
            <AppText style={[archiveStyles.note, styles.share]}>{`${percentage}%`}</AppText>
          </View>
        ))}
      <AppText style={[archiveStyles.note, styles.signature]}>—— Velmo，陪你看见梦里的自己</AppText>
    </View>
  );
}

/**
 * A bar is never narrower than 4% of its track, so a motif at 1% still shows, while its label
 * keeps the true number.
 */
const styles = StyleSheet.create({
  /** What the week's dreams say leads the page. */
  echo: { ...Typography.styles.cardTitle, lineHeight: 32, color: Colors.text.primary },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  name: { width: "28%" },
  track: { flex: 1 },
  fill: { backgroundColor: Colors.brand.primary },
  share: { minWidth: 40, textAlign: "right" },
  signature: { textAlign: "right" },
});
