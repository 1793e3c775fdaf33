/*
 * Draws the report's observations in words: links between habits and sleep, the story of an
 * unusual night, and how the user felt. The first two are sections with a header of their own,
 * while SubjectiveFeelCard has only a dividing line above it and is meant to sit inside another
 * card. Each returns null when it has nothing to say, so a caller can place it without checking
 * first.
 */
import { useState } from "react";
import { View } from "react-native";
import type { CorrelationInsight } from "@/features/mind/insights/advice/types";
import { answersOf, ofEachAnswer } from "@/features/nights/sleep/checkInAnswers";
import { formatBedtimeLabel, MOOD_OPTIONS } from "@/features/nights/sleep/checkInOptions";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { CHECK_IN_NOTE } from "@/features/nights/sleep/mergeNights";
import type { SleepNight } from "@/features/nights/sleep/types";
import { nightName } from "@/features/nights/sleepWording/nightName";
import { AppText, H5SectionHeader, TextLink, useLive } from "@/ui";
import type { AnomalyStory } from "../anomalyStory";
import { cardStyles as styles } from "./cardStyles";

/**
 * Compared with the string's length, not with the lines on the screen: a detail of 120 gets no
 * link to unfold it, one of 121 does.
 */
const LONG_TEXT = 120;

/** What seems to go together with better or worse nights. */
export function CorrelationCard({ insights }: { insights: readonly CorrelationInsight[] }) {
  // The header belongs to the card, so an empty list leaves no lonely title behind.
  if (!insights.length) return null;
  return (
    <View>
      <H5SectionHeader title="关联发现" />
      <View style={styles.card}>
        <AppText style={styles.note}>和Velmo一起做的事与睡眠数据的初步关联（样本越多越准）</AppText>
        {insights.map(({ id, headline, detail }) => (
          <View key={id} style={styles.divided}>
            <AppText style={styles.text}>{headline}</AppText>
            <AppText style={styles.quiet}>{detail}</AppText>
            <AppText style={styles.note}>初步线索 · 再多记几晚会更清楚</AppText>
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * Folds the detail to four lines until the link is pressed. The first companion hint is left out
 * of the bullets, so a story with a single hint shows none. The hints serve as their own keys and
 * must differ from each other.
 */
export function AnomalyCard({ story }: { story: AnomalyStory | null }) {
  const [isOpen, setOpen] = useState(false);
  if (!story) return null;
  const { headline, detail, companionHints } = story;
  return (
    <View>
      <H5SectionHeader title="异常日回顾" />
      <View style={styles.card}>
        <AppText style={styles.note}>Velmo试着把偏低的一晚和前后的行为连起来</AppText>
        <AppText style={styles.text}>{headline}</AppText>
        <AppText style={styles.quiet} numberOfLines={isOpen ? undefined : 4}>
          {detail}
        </AppText>
        {detail.length > LONG_TEXT ? (
          <TextLink label={isOpen ? "收起" : "展开完整回顾"} onPress={() => setOpen(!isOpen)} />
        ) : null}
        {companionHints.slice(1).map((hint) => (
          <AppText key={hint} style={styles.quiet}>{`· ${hint}`}</AppText>
        ))}
      </View>
    </View>
  );
}

/** How the user felt, in his own words. */
export function SubjectiveFeelCard({ night }: { night: SleepNight }) {
  // The empty default lets the note be searched below even if the night has none.
  const { nightDate, checkInAt, primarySource, userNote = "" } = night;
  const isReport = primarySource === "user_self_report";
  const lastNight = useLive(() => getLastNightDate());
  // Only a night with a check-in time or with the user's own report as its primary source has a
  // feeling to tell.
  if (!checkInAt && !isReport) return null;
  // Each handler gives a list, so an answer can bring no chip, one or several, and flat() makes
  // one row of them. A mood that matches no option brings none. The finished texts are also the
  // keys of the chips.
  const tags = ofEachAnswer<readonly string[]>(answersOf(night), {
    mood: (mood) => MOOD_OPTIONS.flatMap(({ value, label }) => (value === mood ? label : [])),
    bedtimeBucket: (bucket) => [`就寝 ${formatBedtimeLabel(bucket)}`],
    // Naps and coffee don't say how the night felt.
    napMinutes: () => [],
    caffeineAfter14: () => [],
    tags: (own) => own,
  }).flat();
  // A note that begins with CHECK_IN_NOTE is dropped as a whole, along with whatever follows that
  // beginning; other notes are shown unchanged.
  const ownWords = userNote.startsWith(CHECK_IN_NOTE) ? "" : userNote;
  if (!tags.length && !ownWords) return null;
  return (
    <View style={styles.divided}>
      <AppText style={styles.text}>{`${nightName(nightDate, lastNight)}感受 · 晨间打卡`}</AppText>
      <View style={styles.chips}>
        {tags.map((tag) => (
          <AppText key={tag} style={styles.chip}>
            {tag}
          </AppText>
        ))}
      </View>
      {ownWords ? <AppText style={styles.quiet}>{ownWords}</AppText> : null}
      {isReport ? (
        <AppText style={styles.note}>晨间打卡记录个人感受。睡眠分期需有支持该功能的设备记录。</AppText>
      ) : null}
    </View>
  );
}
