/*
 * Draws the analysis of a night as a short lead, with a button to the advice below it. The
 * calculation and its sources sit behind a toggle and are built only while it is open. The parent
 * supplies the insight, the trends and the callbacks; the card itself keeps nothing but whether
 * the basis is unfolded.
 */
import { useState } from "react";
import { View } from "react-native";
import type { ReportInsight } from "@/features/mind/ai/reportTypes";
import { getHomeAdviceEvidence } from "@/features/mind/insights/advice/evidence";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import type { ReportStageTrend } from "@/features/nights/sleepCharts/stageTrends";
import { openOrTell } from "@/platform/openOrTell";
import { AppText, BusyRow, Button, Colors, H5Lead, h5Styles, Pressable, TextLink } from "@/ui";
import { ChevronDown, ChevronUp } from "@/ui/lineIcons";
import { cardStyles as styles } from "./cardStyles";

interface Props {
  insight: ReportInsight | null;
  isLoading: boolean;
  trends: readonly ReportStageTrend[];
  emptyMessage: string;
  /** What can't wait until somebody opens the advice. */
  urgentAdvice: string | undefined;
  adviceLabel: string;
  /** Whether something else is to be done first. */
  isSecond: boolean;
  /**
   * Called from the button at the foot, which is there with or without an insight.
   */
  onOpenAdvice: () => void;
  /**
   * Called when the basis is unfolded, and not when it is folded again.
   */
  onOpenEvidence: () => void;
}

/**
 * With 2 earlier nights the text says that there is no personal baseline yet; from 3 on it names
 * the median and lists the dates that went into it.
 */
function baselineText({ baselineNights, baselineDates }: ReportStageTrend): string {
  if (baselineNights < 3) return `本夜之前有 ${baselineNights} 晚同源有效记录，个人基线暂不可用。`;
  const dates = baselineDates.map(formatNightDateLabel).join("、");
  return `个人基线采用本夜之前 ${baselineNights} 晚同源有效记录的中位数。纳入日期为 ${dates}。`;
}

function Basis({ insight, trends }: Pick<Props, "trends"> & { insight: ReportInsight }) {
  // The baseline is told only for the stage the insight focuses on. If no trend has that key, the
  // line is left out and the assessments and sources still follow.
  const trend = trends.find(({ key }) => key === insight.focusKey);
  return (
    <>
      {trend ? <AppText style={styles.quiet}>{baselineText(trend)}</AppText> : null}
      {insight.stageAssessments.map(({ key, label, assessment }) => (
        <View key={key} style={styles.divided}>
          <AppText style={styles.text}>{label}</AppText>
          <AppText style={styles.quiet}>{assessment}</AppText>
        </View>
      ))}
      {getHomeAdviceEvidence(insight.evidenceIds).map((source) => (
        <View key={source.id} style={styles.divided}>
          <AppText style={styles.text}>{source.title}</AppText>
          <AppText style={styles.note}>{[source.organization, source.year, source.population].join(" · ")}</AppText>
          <AppText style={styles.quiet}>{source.takeaway}</AppText>
          <AppText style={styles.quiet}>{source.limitation}</AppText>
          <TextLink label="查看文献原文" onPress={() => void openOrTell(source.url)} />
        </View>
      ))}
    </>
  );
}

/** What the night shows, first of all; how that is known stays folded. */
export function InsightCard(props: Props) {
  const { insight, isLoading, trends, emptyMessage, urgentAdvice, adviceLabel, isSecond } = props;
  const { onOpenAdvice, onOpenEvidence } = props;
  // Starts folded, and is lost when the card unmounts.
  const [isOpen, setOpen] = useState(false);
  const Chevron = isOpen ? ChevronUp : ChevronDown;

  function toggle() {
    // isOpen still holds the value from before the press, so this runs on the way to open.
    // Opening, closing and opening again calls it twice.
    if (!isOpen) onOpenEvidence();
    setOpen(!isOpen);
  }

  function content() {
    // An insight that is there wins over isLoading, so a reload doesn't replace the text with the
    // busy row. The empty message shows only when nothing is there and nothing is being loaded.
    if (!insight) {
      return isLoading ? (
        <BusyRow text="正在核对睡眠记录和来源…" />
      ) : (
        <AppText style={h5Styles.sectionTitle}>{emptyMessage}</AppText>
      );
    }
    return (
      <>
        <H5Lead>{insight.deltaTitle}</H5Lead>
        <AppText style={styles.quiet}>{insight.focusInsight}</AppText>
        {insight.vitalsGlance ? <AppText style={styles.note}>{insight.vitalsGlance}</AppText> : null}
        <Pressable role="button" aria-expanded={isOpen} onPress={toggle} style={styles.toggle}>
          <AppText style={styles.toggleLabel}>计算依据与参考资料</AppText>
          <Chevron size={16} color={Colors.brand.primaryLight} />
        </Pressable>
        {isOpen ? <Basis insight={insight} trends={trends} /> : null}
      </>
    );
  }
  // Urgent advice and the button stand outside content(), so they are shown while loading and when
  // the night has no insight.
  return (
    <View style={styles.card}>
      <AppText role="heading" style={h5Styles.kicker}>
        Velmo深度分析
      </AppText>
      {content()}
      {urgentAdvice ? <AppText style={styles.text}>{urgentAdvice}</AppText> : null}
      <Button label={adviceLabel} variant={isSecond ? "ghost" : "primary"} onPress={onOpenAdvice} fullWidth />
    </View>
  );
}
