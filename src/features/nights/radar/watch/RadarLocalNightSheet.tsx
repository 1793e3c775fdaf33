/*
 * Shows the night that the phone recorded from the radar over Bluetooth, in a full-height modal.
 * The sheet gets the summary, its date and the loading state from a hook, and picks between a busy
 * row, the summary and an empty state. The summary part only lays out finished figures: score and
 * times first, then the presence bar, then heart and breath. Whether nights are kept at all is a
 * separate question, so its notice can stand above any of these.
 */
import { StyleSheet, View } from "react-native";
import { clockText } from "@/core/time";
import { useNightsKept } from "@/features/nights/deviceKit/useNightsKept";
import {
  AppModal,
  AppText,
  BusyRow,
  Colors,
  EmptyState,
  h5Styles,
  IconButton,
  openPage,
  PageFrame,
  Spacing,
  Typography,
} from "@/ui";
import { shortRadarId } from "../radarIds";
import { RadarScoreRing, VitalDualChart } from "../ui/charts";
import { Section } from "../ui/PanelParts";
import { PresenceTimeline } from "./PresenceTimeline";
import type { RadarLocalNightSummary } from "./types";
import { useLocalNight } from "./useLocalNight";

/** Minutes before the radar: below them there is no night to put a figure on. */
const LEAST_SCORED = 60;

/**
 * Null and negative minutes both read "--". Full hours are split off, and left out when there are
 * none: 125 gives 2小时5分, 45 gives 45分钟.
 */
function durationText(minutes: number | null): string {
  if (minutes === null || minutes < 0) return "--";
  const hours = Math.floor(minutes / 60);
  return hours ? `${hours}小时${Math.round(minutes % 60)}分` : `${Math.round(minutes)}分钟`;
}

/**
 * Only a missing value becomes "--"; a 0, such as no movement peaks, is shown as 0.
 */
function Pill({ label, value }: { label: string; value: number | undefined }) {
  return (
    <View style={styles.pill}>
      <AppText style={styles.value}>{value ?? "--"}</AppText>
      <AppText style={styles.note}>{label}</AppText>
    </View>
  );
}

/**
 * The ring gets no score for a short stay: 59 minutes in bed leave it undefined, 60 let the score
 * through. The times and the other figures are shown either way.
 */
function Summary({ summary }: { summary: RadarLocalNightSummary }) {
  // The chart appears as soon as the longer of the two series has two points, so heart alone is
  // enough when breath has none. With one point or none in both, a line of text stands in its
  // place.
  const { heartSeries, breathSeries, outBedCount } = summary;
  // Made once for both the overview and the spoken label of the timeline, so that they can't
  // differ.
  const there = durationText(summary.inBedMinutes);
  return (
    <>
      <Section variant="deepsleep" title="总览" subtitle="Velmo按本机蓝牙时序估算，不是原厂深浅睡报告">
        <View style={styles.row}>
          <View style={styles.score}>
            <RadarScoreRing score={summary.inBedMinutes < LEAST_SCORED ? undefined : summary.score} />
            <AppText style={styles.note}>Velmo估算</AppText>
          </View>
          <View style={styles.texts}>
            <AppText
              style={h5Styles.cardTitle}
            >{`${clockText(summary.startAt)} → ${clockText(summary.endAt)}`}</AppText>
            <AppText style={styles.text}>{`有人 ${there} · 无人 ${outBedCount} 次`}</AppText>
            <AppText style={styles.note}>{summary.scoreNote}</AppText>
          </View>
        </View>
      </Section>
      <Section
        variant="moonlight"
        title="有人时间轴"
        subtitle={`入睡粗估 ${durationText(summary.latencyMinutes)} · 青为有人，红为无人`}
      >
        <PresenceTimeline segments={summary.segments} label={`整夜有人 ${there}，离开 ${outBedCount} 次`} />
      </Section>
      <Section variant="moonlight" title="体征细分" subtitle="有人时段心率 / 呼吸">
        <View style={styles.pills}>
          <Pill label="均心率" value={summary.avgHeart} />
          <Pill label="均呼吸" value={summary.avgBreath} />
          <Pill label="体动尖峰" value={summary.restlessCount} />
        </View>
        {Math.max(heartSeries.length, breathSeries.length) > 1 ? (
          <VitalDualChart heart={heartSeries} resp={breathSeries} categories={summary.categories} />
        ) : (
          <AppText style={styles.note}>采样还不够画曲线</AppText>
        )}
      </Section>
    </>
  );
}

/**
 * The parent owns the visibility: the back button and the system's request to close both only call
 * onClose.
 */
interface Props {
  visible: boolean;
  deviceId: string;
  onClose: () => void;
}

/** What the phone itself heard of the radar over a night. No verdict on sleep, and it says so. */
export function RadarLocalNightSheet({ visible, deviceId, onClose }: Props) {
  // The hook is told of the visibility too, since this component can stay mounted while the modal
  // is hidden. The refresh button calls its reload.
  const { summary, nightDate, isLoading, reload } = useLocalNight(deviceId, visible);
  // Switching the keeping off doesn't hide a summary that is already there: the notice stands
  // above it. Without a summary, the hint to leave the phone by the bed appears only while nights
  // are kept; otherwise the notice would be followed by advice that can't help.
  const isKept = useNightsKept();
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="当夜小结">
      <PageFrame
        eyebrow="设备深度数据"
        title="当夜小结"
        onBack={onClose}
        trailing={<IconButton icon="refresh" accessibilityLabel="刷新当夜小结" onPress={reload} />}
      >
        <View style={styles.content}>
          {isKept ? null : (
            <EmptyState
              title="「设备健康数据」已关闭"
              subtitle="雷达看到的夜晚不会保存到本机，所以没有新的小结。"
              actionLabel="去开启"
              onAction={() => openPage("deviceConsent")}
            />
          )}
          {isLoading ? (
            <BusyRow text="整理当夜时序…" />
          ) : summary ? (
            <Summary summary={summary} />
          ) : isKept ? (
            <EmptyState
              title="还没有足够的本地时序"
              subtitle="请把手机放在床边，保持雷达蓝牙连接过夜。至少两笔采样后才会生成小结。"
            />
          ) : null}
          <AppText style={[styles.note, styles.centered]}>
            {`设备 ${shortRadarId(deviceId)} · 归属夜 ${nightDate}`}
          </AppText>
        </View>
      </PageFrame>
    </AppModal>
  );
}

/**
 * Narrow screens and large text wrap instead of squeezing: the texts drop below the ring when less
 * than 150 is left for them, and the pills break into rows when they can't have 80 each.
 */
const styles = StyleSheet.create({
  content: { gap: Spacing.md },
  row: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: Spacing.lg },
  score: { alignItems: "center", gap: Spacing.xs },
  texts: { flex: 1, minWidth: 150, gap: Spacing.xs },
  pills: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.md },
  pill: { flexGrow: 1, flexBasis: 80, alignItems: "center" },
  value: { ...Typography.styles.metric, color: Colors.text.primary },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
  centered: { textAlign: "center" },
});
