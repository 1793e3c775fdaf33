/*
 * Draws the report's sections for one night and for the week's trends. ScoreBlock,
 * StructureSection and BreathingSection take their texts and values from a ReportView that was
 * worked out beforehand and only decide which of them to show and how. TrendsSection gets its
 * series separately and leads on to the sleep history. Missing data is met in different ways:
 * breathing leaves out its whole section, whereas structure and trends keep their header and put a
 * sentence in place of the chart.
 */
import { StyleSheet, View } from "react-native";
import type { SleepNight } from "@/features/nights/sleep/types";
import { ScoreRing } from "@/features/nights/sleepCharts/ScoreRing";
import { SleepStageTrendChart } from "@/features/nights/sleepCharts/SleepStageTrendChart";
import { SleepStructureCard } from "@/features/nights/sleepCharts/SleepStructureCard";
import type { ReportStageTrend } from "@/features/nights/sleepCharts/stageTrends";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { AppText, Colors, H5SectionHeader, openPage, Spacing, Typography, useLive, useStackedLayout } from "@/ui";
import { cardStyles } from "./cards/cardStyles";
import { SubjectiveFeelCard } from "./cards/observationCards";
import { Stats } from "./cards/Stats";
import type { ReportView } from "./reportView";

/** One figure first. In the programme it is sleep that counts, not a score. */
export function ScoreBlock({ view }: { view: ReportView }) {
  const isStacked = useStackedLayout();
  // Read live, so the block changes its form when the plan does.
  const isScoreHidden = useLive(() => planBlocksNow("sleepScorePrimary"));
  const { score, scoreShare, feeling, scoreLabel, measures } = view;
  // A feeling, where the view has one, takes the place of the score in the ring.
  const figure = feeling ?? score;
  const stats = [
    { label: "时长", value: measures.duration },
    { label: "效率", value: measures.efficiency },
    { label: "清醒", value: measures.awake },
  ];
  // With the score hidden there is no ring. The score stays as a small note if it has a share to
  // draw, and slice(2) keeps only the time awake from the list above, so efficiency is not shown
  // here.
  if (isScoreHidden) {
    return (
      <View style={cardStyles.card}>
        {scoreShare ? (
          <AppText style={cardStyles.note}>{`睡眠评分估计 · ${score}（计划进展以入睡用时和执行情况为主）`}</AppText>
        ) : null}
        <Stats stats={[{ label: "睡眠时长", value: measures.duration }, ...stats.slice(2)]} />
      </View>
    );
  }
  // A figure of more than three characters gets the smaller style to fit into the ring; "100"
  // still has the large one. In the stacked layout there is no ring, and so no need to shrink.
  const told = (
    <>
      <AppText style={figure.length > 3 && !isStacked ? styles.longFigure : styles.figure}>{figure}</AppText>
      <AppText style={cardStyles.note}>{scoreLabel}</AppText>
    </>
  );
  return (
    <View style={[styles.score, isStacked && styles.stacked]}>
      {isStacked ? <View>{told}</View> : <ScoreRing share={scoreShare}>{told}</ScoreRing>}
      <View style={!isStacked && styles.stats}>
        <Stats stats={stats} inLines />
      </View>
    </View>
  );
}

/**
 * Without stages the view's own sentence explains why. A stage that is missing among the others
 * goes to the chart as 0, and the note on partly measured nights tells the reader that the chart
 * isn't complete. The feeling is added only if there is a night and the mode isn't "zero".
 */
export function StructureSection({ view, night }: { view: ReportView; night: SleepNight | null }) {
  const { stages, isPartlyMeasured, noStages, mode } = view;
  return (
    <View>
      <H5SectionHeader title="睡眠结构" />
      <View style={cardStyles.card}>
        {stages ? (
          <SleepStructureCard
            title=""
            awakeMinutes={stages.wake ?? 0}
            remMinutes={stages.rem ?? 0}
            lightMinutes={stages.light ?? 0}
            deepMinutes={stages.deep ?? 0}
          />
        ) : (
          <AppText style={cardStyles.quiet}>{noStages}</AppText>
        )}
        {isPartlyMeasured ? <AppText style={cardStyles.note}>图表仅展示已测得的阶段。</AppText> : null}
        {night && mode !== "zero" ? <SubjectiveFeelCard night={night} /> : null}
      </View>
    </View>
  );
}

/**
 * The sentence above the charts promises only what can be seen in them, while a series with a
 * single point is still drawn.
 */
export function TrendsSection({ trends, isEmpty }: { trends: readonly ReportStageTrend[]; isEmpty: boolean }) {
  const measured = trends.filter(({ points }) => points.length > 0);
  // A line needs two points. With one point for the score and three for the duration, the text
  // speaks of the duration alone; with fewer than two for both, it asks for more nights.
  const hasLine = (wanted: string) => trends.some(({ key, points }) => key === wanted && points.length > 1);
  // A diary never has a score, however long it is kept.
  const told = hasLine("score") ? "评分、总时长与各阶段" : hasLine("duration") ? "总时长" : null;
  return (
    <View>
      <H5SectionHeader title="近 7 晚趋势" action="睡眠历史" onAction={() => openPage("sleepHistory")} />
      <View style={cardStyles.card}>
        {isEmpty || !measured.length ? (
          <AppText style={cardStyles.quiet}>有可用的记录后，可以按日期比较同一来源的指标。</AppText>
        ) : (
          <>
            <AppText style={cardStyles.note}>{told ? `近 7 晚${told}走势` : "再记几晚，各维度折线会更清晰"}</AppText>
            {measured.map((series) => (
              <SleepStageTrendChart key={series.key} series={series} />
            ))}
          </>
        )}
      </View>
    </View>
  );
}

/**
 * The number of events is written whenever there is a breathing record, but the snoring time only
 * if it has a text. The phone is named as the source only when the snoring came from it.
 */
export function BreathingSection({ breathing }: Pick<ReportView, "breathing">) {
  if (!breathing) return null;
  const { snore, events, isFromPhone } = breathing;
  return (
    <View>
      <H5SectionHeader title="呼吸与鼾声记录" />
      <View style={cardStyles.card}>
        {isFromPhone ? <AppText style={cardStyles.note}>鼾声来源 · 手机麦克风</AppText> : null}
        {snore ? <AppText style={cardStyles.text}>{`鼾声时长 ${snore}`}</AppText> : null}
        <AppText style={cardStyles.text}>{`可疑呼吸事件 ${events}`}</AppText>
        <AppText style={cardStyles.note}>这是设备观测，供记录时对照。</AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  score: { flexDirection: "row", alignItems: "center", gap: Spacing["2xl"] },
  stacked: { flexDirection: "column", alignItems: "stretch" },
  figure: { ...Typography.styles.displaySecondary, color: Colors.text.primary },
  longFigure: { ...Typography.styles.metric, color: Colors.text.primary },
  stats: { flex: 1 },
});
