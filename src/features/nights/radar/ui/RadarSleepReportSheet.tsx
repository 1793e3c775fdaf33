/*
 * Shows a radar's sleep report in a modal sheet, for one night, a week or a month.
 * `useRadarReport` delivers the reports and the written reading for the chosen period; the sheet
 * picks between a waiting row, a card without data and the full report. In the full report the
 * overview and the stage minutes switch between the single night and averages over the range,
 * while the stage trends are drawn from the range in every period. The curves of heart and breath
 * appear for a single night only. A refresh goes through the hook's `reload`, whether from the
 * header or from the card.
 */
import { useState } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { CLOUD_OUT_OF_REACH } from "@/features/nights/deviceCore/contract/failures";
import { SleepStructureCard } from "@/features/nights/sleepCharts/SleepStructureCard";
import { STAGE_META } from "@/features/nights/sleepWording/format";
import {
  AppModal,
  AppText,
  BusyRow,
  Button,
  Colors,
  H5ChipGroup,
  h5Styles,
  IconButton,
  LiveText,
  PageFrame,
  Spacing,
  Typography,
} from "@/ui";
import type { RadarReading } from "../report/reading";
import {
  averageDeepRatio,
  averageStageMinutes,
  buildAllStageTrends,
  buildScoreTrend,
  clockOf,
  downsampleSeries,
  fmtDateRange,
  fmtMinutes,
  fmtNightLabel,
  parseNumericSeries,
  pickAssessLabels,
  type RadarReportPeriod,
  stageLabel,
  stageMinutes,
} from "../report/reportTrends";
import { useRadarReport } from "../report/useRadarReport";
import type { RadarReport } from "../types";
import { RadarScoreRing, ScoreTrendChart, VitalDualChart } from "./charts";
import { Section } from "./PanelParts";
import { ExpandableStageTrend } from "./stageTrend";

/**
 * The values have to match `RadarReportPeriod`, since the chosen one is handed to `setPeriod` as
 * it is.
 */
const PERIODS = [
  { value: "day", label: "日" },
  { value: "week", label: "周" },
  { value: "month", label: "月" },
] as const;
/**
 * The limit handed to the downsampling of a night's heart and breath series, so that the chart
 * stays readable on a narrow screen.
 */
const MOST_VITALS = 48;

function DayOverview({ report }: { report: RadarReport }) {
  const { sleep_score: score, sdate, edate, inbed_time: inBed, deep_sleeptime: deep } = report;
  return (
    <Section variant="deepsleep" title="总览" subtitle="本晚睡眠概览">
      <View style={styles.row}>
        <RadarScoreRing score={score} />
        <View style={styles.texts}>
          <AppText style={h5Styles.cardTitle}>{fmtNightLabel(sdate)}</AppText>
          <AppText style={styles.text}>{fmtDateRange(sdate, edate)}</AppText>
          <AppText style={styles.text}>{`在床 ${fmtMinutes(inBed)} · 深睡 ${fmtMinutes(deep)}`}</AppText>
        </View>
      </View>
    </Section>
  );
}

/**
 * `nights` does two jobs: it sets the span of the trend and, being above 7 or not, chooses between
 * the wording of a month and that of a week.
 */
function RangeOverview({ reports, nights }: { reports: readonly RadarReport[]; nights: number }) {
  const { points, avgScore, bestScore, targetDays } = buildScoreTrend(reports, nights);
  const deep = averageDeepRatio(reports);
  const isMonth = nights > 7;
  // A zero stands for "nothing to tell" and shows as "--". The third pill depends on the span: a
  // month with 12 nights on target among 30 points reads "12/30", a week shows the share of deep
  // sleep, such as "22%". The labels serve as keys and have to differ.
  const pills = [
    [isMonth ? "月均分" : "周均分", avgScore || "--"],
    ["最佳", bestScore || "--"],
    isMonth
      ? ["达标天数", targetDays ? `${targetDays}/${points.length}` : "--"]
      : ["深睡占比", deep ? `${deep}%` : "--"],
  ];
  // The month gets the tighter axis, 70 to 95 against 60 to 100. These are only the least extent:
  // the chart widens it for scores outside.
  return (
    <Section variant="deepsleep" title="总览" subtitle={isMonth ? "本月睡眠评分" : "本周睡眠评分"}>
      <View style={styles.row}>
        {pills.map(([label, value]) => (
          <View key={label} style={styles.pill}>
            <AppText style={h5Styles.cardTitle}>{value}</AppText>
            <AppText style={styles.note}>{label}</AppText>
          </View>
        ))}
      </View>
      <ScoreTrendChart points={points} yMin={isMonth ? 70 : 60} yMax={isMonth ? 95 : 100} />
    </Section>
  );
}

function Vitals({ report }: { report: RadarReport }) {
  // The list may mix numbers and texts, so it is parsed before it is thinned out.
  const heart = downsampleSeries(parseNumericSeries(report.heartlist), MOST_VITALS);
  const resp = downsampleSeries(parseNumericSeries(report.resplist), MOST_VITALS);
  // One series is enough for the section; it is left out only when both are empty.
  if (!heart.length && !resp.length) return null;
  // The maker may send no times or something other than a list; the curves are then drawn without
  // clock labels.
  const times = Array.isArray(report.datelist) ? report.datelist : [];
  // The times are thinned to the length of the longer curve, so that labels and points are spread
  // alike: with 48 heart and 40 breath values the limit is 48.
  const categories = downsampleSeries(times, Math.max(heart.length, resp.length)).map((time) => clockOf(String(time)));
  return (
    <Section variant="moonlight" title="体征细分" subtitle="整夜心率 / 呼吸">
      <VitalDualChart heart={heart} resp={resp} categories={categories} />
    </Section>
  );
}

/**
 * The vendor's programs don't depend on the written reading: when that is null, they still appear
 * under the recommendations.
 */
function Reading({
  reading,
  programs,
  isReading,
}: {
  /**
   * Null while there is no reading and also after one has failed; the summary section is then left
   * out without a message.
   */
  reading: RadarReading | null;
  programs: string[];
  isReading: boolean;
}) {
  // While the reading is being made, the spinner replaces the whole block, the vendor's programs
  // included.
  if (isReading) return <ActivityIndicator aria-label="Velmo正在整理总结…" color={Colors.brand.primaryLight} />;
  return (
    <>
      {reading ? (
        <Section variant="aurora" title="AI 总结" subtitle="总览 · 各阶段趋势 · 收束">
          {reading.overview ? <AppText style={styles.text}>{reading.overview}</AppText> : null}
          {reading.stageInsights.map(({ key, text }) => (
            <View key={key}>
              <View style={styles.stage}>
                <View style={[styles.dot, { backgroundColor: STAGE_META[key].color }]} />
                <AppText style={styles.note}>{stageLabel(key)}</AppText>
              </View>
              <AppText style={styles.text}>{text}</AppText>
            </View>
          ))}
          {reading.conclusion ? <AppText style={styles.text}>{reading.conclusion}</AppText> : null}
        </Section>
      ) : null}
      {reading?.recommendations.length || programs.length ? (
        <Section variant="moonlight" title="推荐建议" subtitle="可执行的小行动">
          {reading?.recommendations.map((text) => (
            <AppText key={text} style={styles.text}>{`· ${text}`}</AppText>
          ))}
          {programs.length ? <AppText style={styles.note}>厂商参考</AppText> : null}
          {programs.map((text) => (
            <AppText key={text} style={styles.text}>{`· ${text}`}</AppText>
          ))}
        </Section>
      ) : null}
    </>
  );
}

interface Props {
  visible: boolean;
  /**
   * When it is empty, nothing is fetched and the sheet shows its card without data.
   */
  mac: string;
  onClose: () => void;
}

/** What the radar tells of a night, a week or a month: one score first, curves after. */
export function RadarSleepReportSheet({ visible, mac, onClose }: Props) {
  // The period lives here, not in the hook, so it stays chosen across reloads as long as this
  // component is mounted.
  const [period, setPeriod] = useState<RadarReportPeriod>("day");
  const { day, range, nights, hasData, isFailed, isLoading, reading, isReading, reload } = useRadarReport(
    mac,
    visible,
    period,
  );
  const isDay = period === "day";
  // Null tells `minutesOf` to use the single night. For a week or a month, it holds the averages.
  const stages = isDay && day ? null : averageStageMinutes(range);
  // `??` and not `||`, because an average of 0 minutes is a real value and must not fall through
  // to the day's report. The key type is borrowed from `stageMinutes`, so both accept the same
  // stages.
  const minutesOf = (key: Parameters<typeof stageMinutes>[1]) => stages?.[key] ?? (day ? stageMinutes(day, key) : 0);
  const periodLabel = `近${nights}晚`;

  // The order of the checks matters. Loading comes first, so a reload hides the earlier report
  // until it ends; then missing data; only then the report. A failure with earlier data still
  // shows that data, with a notice above it.
  function content() {
    if (isLoading) return <BusyRow text="加载报告中…" />;
    if (!hasData) {
      // Failing to read and having no reports look alike in the data, so `isFailed` picks the
      // text: one blames the connection, the other asks for a night of sleep.
      const text = isFailed
        ? `报告没有读到。${CLOUD_OUT_OF_REACH}。`
        : "暂无睡眠报告。让雷达整夜通电联网，第二天早上再来看。";
      return (
        <View style={styles.card}>
          <AppText style={styles.text}>{text}</AppText>
          <Button label="刷新报告" variant="secondary" onPress={reload} />
        </View>
      );
    }
    // The period is part of each trend's key, so choosing another period mounts the trends anew
    // and `defaultExpanded` counts again: deep sleep opens for a week or a month, and none opens
    // for a day. The programs and the report number come from the day's report in every period.
    return (
      <>
        {isFailed ? <LiveText style={styles.text}>{`${CLOUD_OUT_OF_REACH}。这是刚才读到的报告。`}</LiveText> : null}
        {isDay && day ? <DayOverview report={day} /> : <RangeOverview reports={range} nights={nights} />}
        <Section
          variant="moonlight"
          title="细分"
          subtitle={`${isDay ? "本晚睡眠结构" : `${periodLabel}睡眠结构均值`} · 各阶段趋势可展开`}
        >
          <SleepStructureCard
            title=""
            awakeMinutes={minutesOf("wake")}
            remMinutes={minutesOf("rem")}
            lightMinutes={minutesOf("light")}
            deepMinutes={minutesOf("deep")}
            legendSuffix={isDay ? "" : "/晚"}
          />
          {buildAllStageTrends(range, nights).map((trend) => (
            <ExpandableStageTrend
              key={`${period}${trend.key}`}
              trend={trend}
              periodLabel={periodLabel}
              defaultExpanded={!isDay && trend.key === "deep"}
            />
          ))}
        </Section>
        {isDay && day ? <Vitals report={day} /> : null}
        <Reading
          reading={reading}
          isReading={isReading}
          programs={pickAssessLabels(day?.assess_result, "program_name")}
        />
        {day?.sleep_id ? <AppText style={styles.note}>{`报告 ID: ${day.sleep_id}`}</AppText> : null}
      </>
    );
  }
  // The system's request to close, such as Android's back button, and the back arrow of the page
  // both end in `onClose`; the parent has to set `visible` to false for the sheet to go.
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="Velmo雷达睡眠报告">
      <PageFrame
        eyebrow="设备深度数据"
        title="Velmo雷达睡眠报告"
        onBack={onClose}
        trailing={<IconButton icon="refresh" accessibilityLabel="刷新报告" onPress={reload} />}
      >
        <View style={styles.content}>
          <H5ChipGroup options={PERIODS} value={period} onChange={setPeriod} />
          {content()}
        </View>
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  content: { gap: Spacing.md },
  card: { gap: Spacing.md },
  row: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: Spacing.lg },
  texts: { flex: 1, minWidth: 150, gap: 2 },
  pill: { flexGrow: 1, alignItems: "center" },
  stage: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  dot: { width: 8, height: 8, borderRadius: 4 },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
