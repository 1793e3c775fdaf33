/*
 * Lists the recorded nights under three summary figures and leads from each night to its report.
 * The screen takes the nights from useSleepConsumption, turns their order round and reads scores
 * and durations through analysisMetricValue, as each HistoryCard does for its own night. A metric
 * without a value stays null until it is written out, where it becomes a dash. Pressing a card
 * closes this page and opens the report, which gets a way back here.
 */
import { StyleSheet, View } from "react-native";
import { mean } from "@/core/mean";
import { formatMoodLabel } from "@/features/nights/sleep/checkInOptions";
import { analysisMetricValue, getAnalysisNightState } from "@/features/nights/sleep/nightAnalysis";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import type { SleepNight } from "@/features/nights/sleep/types";
import { useSleepConsumption } from "@/features/nights/sleep/useSleepConsumption";
import {
  DIARY,
  describeSleepSource,
  formatMeasuredMinutes,
  formatSleepMinutesLabel,
  tellLain,
} from "@/features/nights/sleepWording/format";
import { scoreText } from "@/features/nights/sleepWording/nightLead";
import {
  AppModal,
  AppText,
  Colors,
  EmptyState,
  H5SectionHeader,
  h5Styles,
  openPage,
  PageFrame,
  type PageProps,
  Pressable,
  Radius,
  Spacing,
  Typography,
} from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";
import { cardStyles } from "../cards/cardStyles";
import { Stats } from "../cards/Stats";

/** What is added to the name of a night's source. */
const STATES = { fragment: " · 记录不完整", self_report: " · 用户自报", complete: "", missing: "" } as const;

/**
 * The limits belong to the better side: 80 is success and 79 the light brand colour, 60 still has
 * that colour and 59 is a warning. Null is tested first, because in a comparison it would count as
 * 0 and turn into a warning.
 */
function colorOf(score: number | null): string {
  if (score === null) return Colors.text.secondary;
  if (score >= 80) return Colors.semantic.success;
  return score >= 60 ? Colors.brand.primaryLight : Colors.semantic.warning;
}

/**
 * Only null becomes a dash; a measured 0 is still written as minutes.
 */
const minutesText = (minutes: number | null) => (minutes === null ? "—" : formatMeasuredMinutes(minutes));

/**
 * One night as a button. The colour of the ring and of the figure in it both follow the score, and
 * a night without one shows a dash in a neutral ring.
 */
function HistoryCard({ night, onOpen }: { night: SleepNight; onOpen: () => void }) {
  // Binds the night, so that each metric below is asked for by its name alone.
  const measured = (metric: Parameters<typeof analysisMetricValue>[1]) => analysisMetricValue(night, metric);
  const [score, duration, deep, heart] = [measured("score"), measured("duration"), measured("deep"), measured("heart")];
  const color = colorOf(score);
  const date = formatNightDateLabel(night.nightDate);
  // The mood stands in only where no duration was measured; a measured night keeps its figures
  // even if the user also gave a mood.
  const feeling = duration === null && night.subjectiveMood ? formatMoodLabel(night.subjectiveMood) : null;
  // The share of deep sleep needs both values: 90 of 450 minutes gives 20%. The test of duration
  // also turns away 0, which would otherwise be divided by. The first row is not among the figures
  // drawn below, since the head of the card can already show the duration.
  const figures = [
    ["睡眠时长", minutesText(duration)],
    ["深睡占比", deep !== null && duration ? `${Math.round((deep / duration) * 100)}%` : "—"],
    ["平均心率", heart === null ? "—" : String(heart)],
    ["入睡用时", minutesText(measured("latency"))],
  ];
  // Beside the date stands the feeling, else what tellLain says, else the duration or its dash.
  // The line below follows the same choice: with a feeling it names the diary, otherwise the
  // source and the state of the record.
  return (
    <Pressable
      role="button"
      aria-label={`查看${date}的分析`}
      onPress={onOpen}
      style={({ pressed }) => [styles.card, pressed && h5Styles.pressed]}
    >
      <View style={styles.head}>
        <View style={[styles.ring, { borderColor: color }]}>
          <AppText style={[styles.score, { color }]}>{scoreText(night) ?? "—"}</AppText>
        </View>
        <View style={styles.texts}>
          <View style={styles.title}>
            <AppText style={cardStyles.title}>{date}</AppText>
            <AppText style={cardStyles.title}>{feeling ?? tellLain(night) ?? minutesText(duration)}</AppText>
          </View>
          <AppText style={cardStyles.note}>
            {feeling
              ? `${DIARY}${STATES.self_report}`
              : `${describeSleepSource(night)}${STATES[getAnalysisNightState(night)]}`}
          </AppText>
        </View>
        <ChevronRight size={16} color={Colors.text.muted} />
      </View>
      <View style={styles.figures}>
        {figures.slice(1).map(([label, value]) => (
          <AppText
            key={label}
            style={value === "—" ? cardStyles.note : cardStyles.quiet}
          >{`${label} ${value}`}</AppText>
        ))}
      </View>
      {night.userNote ? (
        <AppText numberOfLines={2} style={cardStyles.quiet}>
          {night.userNote}
        </AppText>
      ) : null}
    </Pressable>
  );
}

/**
 * Nights without a value are left out and not counted as 0: 80, null and 71 give 75.5, rounded to
 * 76. With no known value the result is null, so mean never gets an empty list.
 */
const meanOf = (values: (number | null)[]) => {
  const known = values.filter((value) => value !== null);
  return known.length ? Math.round(mean(known)) : null;
};

/** Every night that there is, the newest first. */
export default function HistoryScreen({ visible, onClose }: PageProps<"sleepHistory">) {
  const { allNights } = useSleepConsumption(visible);
  // toReversed makes a copy and leaves the hook's array alone. The newest night comes first as
  // long as allNights runs from the oldest to the newest.
  const nights = allNights.toReversed();
  const [score, duration] = [
    meanOf(nights.map((night) => analysisMetricValue(night, "score"))),
    meanOf(nights.map((night) => analysisMetricValue(night, "duration"))),
  ];
  // The number of days counts each listed night, also those without a score or duration, so the
  // two means can rest on fewer nights than it says.
  const stats = [
    { label: "记录天数", value: String(nights.length) },
    { label: "平均评分", value: score === null ? "—" : String(score) },
    { label: "平均时长", value: duration === null ? "—" : formatSleepMinutesLabel(duration) },
  ];

  // This page is closed before the report opens. As it is then gone, onReturn opens it anew when
  // the user comes back.
  function open({ nightDate }: SleepNight) {
    onClose();
    openPage("report", { nightDate, onReturn: () => openPage("sleepHistory") });
  }
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="睡眠历史">
      <PageFrame
        eyebrow="睡眠档案"
        title="睡眠历史"
        onBack={onClose}
        rows={nights.map((night) => <HistoryCard key={night.nightDate} night={night} onOpen={() => open(night)} />)}
      >
        <Stats stats={stats} />
        {nights.length ? (
          <H5SectionHeader title="历史记录" />
        ) : (
          <View style={styles.empty}>
            <EmptyState
              icon="moon"
              title="还没有睡眠记录"
              subtitle="连接睡眠设备、完成晨间打卡或手动录入后，记录会出现在这里。"
              actionLabel="返回"
              onAction={onClose}
            />
          </View>
        )}
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.sm, marginBottom: Spacing["2xl"] },
  empty: { marginTop: Spacing.md },
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  ring: {
    minWidth: 48,
    minHeight: 48,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 2,
    borderRadius: Radius.pill,
  },
  score: { ...Typography.styles.cardTitle },
  texts: { flex: 1, gap: 2 },
  /** With large letters the night's length goes below its date. */
  title: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.md },
  figures: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.lg, rowGap: Spacing.xs },
});
