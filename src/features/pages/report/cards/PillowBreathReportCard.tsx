/*
 * Shows what the snore pillow recorded in one night: four figures, then a timeline of its reports.
 * The summary is worked out from the stored observations on each render. The card disappears when
 * the night has no summary or when none of its events was counted.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { PillowHistoryTimeline } from "@/features/nights/beds/snorePillow/PillowHistoryTimeline";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { observations } from "@/features/nights/sleep/observationStore";
import type { NightDate } from "@/features/nights/sleep/types";
import { nightName } from "@/features/nights/sleepWording/nightName";
import { AppText, H5SectionHeader, Spacing, useLive } from "@/ui";
import { cardStyles } from "./cardStyles";
import { getPillowNightSummary } from "./pillowNight";
import { Stats } from "./Stats";

/** The snoring of a night, and what the snore pillow did against it. */
export function PillowBreathReportCard({ nightDate }: { nightDate: NightDate }) {
  // Needed only for the wording of the title, where nightName gets both dates.
  const lastNight = useLive(() => getLastNightDate());
  // Both hooks must run before the early returns below, as React wants the same hooks in each
  // render.
  const summary = getPillowNightSummary(nightDate, useStored(observations));
  if (!summary) return null;
  const { snoreMinutes, snoreEvents, stopEvents, moveTimes, reports } = summary;
  // Only counts decide. Snoring minutes alone, with all three counts at zero, don't bring up the
  // card.
  if (Math.max(snoreEvents, stopEvents, moveTimes) <= 0) return null;
  const stats = [
    { label: "鼾声时长", value: `${snoreMinutes} 分钟` },
    { label: "打鼾次数", value: `${snoreEvents} 次` },
    { label: "枕头止鼾", value: `${stopEvents} 次` },
    { label: "体动次数", value: `${moveTimes} 次` },
  ];
  return (
    <View>
      <H5SectionHeader title={`Velmo止鼾枕 · ${nightName(nightDate, lastNight)}详情`} />
      <View style={styles.cards}>
        <View style={cardStyles.card}>
          <AppText style={cardStyles.note}>数据来源 · Velmo止鼾枕</AppText>
          <Stats stats={stats} inLines />
        </View>
        <PillowHistoryTimeline reports={reports} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ cards: { gap: Spacing.md } });
