/*
 * Draws the sleep tab of a device: the stage totals of one night, its hypnogram, notes on syncing
 * and saving, the sleep role, and the collapsible trends. The shown night and the stored nights
 * arrive as separate props, so a night can already be on screen while the trends still wait for
 * `nights`. `Trends` turns the stored nights into one series per key and holds the panel's only
 * state of its own, the curve that the user opened. All else follows from the props, and the one
 * way out is `onTurnOn`.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { CollapsibleSection } from "@/features/nights/deviceKit/CollapsibleSection";
import type { SleepNight } from "@/features/nights/sleep/types";
import { SleepStageTrendChart } from "@/features/nights/sleepCharts/SleepStageTrendChart";
import { SleepStructureCard } from "@/features/nights/sleepCharts/SleepStructureCard";
import {
  buildReportStageTrends,
  type ReportStageTrend,
  type StageTrendKey,
} from "@/features/nights/sleepCharts/stageTrends";
import { AppText, BusyRow, Button, Colors, h5Styles, Spacing, Typography, useLive } from "@/ui";
import { SleepHypnogramChart } from "./SleepHypnogramChart";
import { SleepRole } from "./SleepRole";
import { type ShownNight, titleOfNight } from "./shownNight";

/**
 * A latest value of 0 counts as no data, and then the average is left out too: latest 0 with
 * average 80 reads "暂无数据", while latest 82 with average 80 and the unit "分" reads "最新 82分 · 均
 * 80分".
 */
const summaryOf = ({ latestValue, avgValue, unit }: ReportStageTrend): string =>
  latestValue > 0 ? `最新 ${latestValue}${unit} · 均 ${avgValue}${unit}` : "暂无数据";

/** The curves. One is always open: the one the user chose last, else the first that has something to show. */
function Trends({ nights }: { nights: readonly SleepNight[] }) {
  // Null stands both for no choice yet and for a curve just closed, so closing falls back to the
  // default below. With a scored night, closing "duration" opens "score", and closing "score"
  // leaves it open.
  const [chosen, setChosen] = useState<StageTrendKey | null>(null);
  const trends = buildReportStageTrends(nights);
  // The longest series decides: lengths 1, 3 and 0 give 3. Without any series `Math.max` gives
  // -Infinity, which fails both tests below, so only the hint for too few nights is drawn.
  const nightsTold = Math.max(...trends.map(({ points }) => points.length));
  // The score opens by default only if its latest value is above 0; otherwise the duration does,
  // whether or not it has values itself.
  const isScored = trends.some(({ key, latestValue }) => key === "score" && latestValue > 0);
  const open = chosen ?? (isScored ? "score" : "duration");
  return (
    <>
      <AppText style={styles.quiet}>
        {nightsTold >= 2 ? "近 7 晚评分、总时长与各阶段走势" : "同步几晚后，历史趋势会更清晰"}
      </AppText>
      {nightsTold > 0
        ? trends.map((trend) => (
            <CollapsibleSection
              key={trend.key}
              title={trend.label}
              subtitle={summaryOf(trend)}
              open={trend.key === open}
              onOpenChange={(isOpen) => setChosen(isOpen ? trend.key : null)}
            >
              <SleepStageTrendChart series={trend} compact />
            </CollapsibleSection>
          ))
        : null}
    </>
  );
}

interface Props {
  night: ShownNight | null;
  /** All that is stored of the device's nights, oldest first; null until it is read. */
  nights: readonly SleepNight[] | null;
  /** Null for a device that isn't in the user's list. */
  isPrimarySleepDevice: boolean | null;
  sleepSyncing: boolean;
  /** Why there is no night, and what brings one. */
  emptyHint: string;
  /** The last sync brought no night. */
  isOld: boolean;
  /** The user has turned off that the device's nights are kept. */
  isTurnedOff: boolean;
  onTurnOn: () => void;
}

/** The newest night of a worn device, and how its nights went. */
export function DeviceSleepPanel(props: Props) {
  const { night, nights, isPrimarySleepDevice, sleepSyncing, emptyHint, isOld, isTurnedOff, onTurnOn } = props;
  const title = useLive(() => titleOfNight(night));
  const curveTitle = useLive(() => titleOfNight(night, "阶段曲线"));
  // `isPrimarySleepDevice` is compared with null because false must still draw the role. An empty
  // `nights` list is no longer loading and goes to `Trends`; only null shows the busy row. The
  // note about old data waits until no sync runs, as a running one may still bring a night.
  return (
    <View style={styles.panel}>
      <View style={styles.card}>
        {sleepSyncing ? <BusyRow text="正在同步睡眠数据…" /> : null}
        <SleepStructureCard
          asleepMinutes={night?.asleepMinutes ?? 0}
          title={title}
          awakeMinutes={night?.awakeMinutes ?? 0}
          remMinutes={night?.remMinutes ?? 0}
          lightMinutes={night?.lightMinutes ?? 0}
          deepMinutes={night?.deepMinutes ?? 0}
          sleepStart={night?.start}
          sleepEnd={night?.end}
          emptyText={isTurnedOff ? "还没有这台设备的睡眠" : emptyHint}
        />
        {night ? <SleepHypnogramChart night={night} title={curveTitle} /> : null}
        {night && isOld && !sleepSyncing ? (
          <AppText style={styles.quiet}>本次未同步到新数据，当前显示历史记录</AppText>
        ) : null}
        {isTurnedOff ? (
          <View style={styles.off}>
            <AppText style={styles.quiet}>「设备健康数据」已关闭，新的睡眠不会保存到本机。</AppText>
            <Button label="去开启" size="sm" variant="secondary" onPress={onTurnOn} />
          </View>
        ) : null}
      </View>
      {isPrimarySleepDevice === null ? null : <SleepRole isMain={isPrimarySleepDevice} />}
      <View style={styles.trends}>
        <AppText role="heading" style={h5Styles.cardTitle}>
          历史趋势
        </AppText>
        {nights ? <Trends nights={nights} /> : <BusyRow text="正在加载历史记录…" />}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { gap: Spacing["2xl"] },
  card: { gap: Spacing.lg },
  trends: { gap: Spacing.xs },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
  off: { alignItems: "flex-start", gap: Spacing.sm },
});
