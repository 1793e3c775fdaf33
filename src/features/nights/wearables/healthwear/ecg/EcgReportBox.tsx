/*
 * Lays out one ECG report: time, conclusion, any error, care advice, analysis and figures.
 * `hasReportMetrics` decides most of it: without metrics the conclusion, the analysis, the figures
 * and the note on storage all drop out. The error, the advice and the sample count don't depend on
 * it and can stand alone.
 */
import { StyleSheet, View } from "react-native";
import {
  type EcgReportView,
  ecgAnalysis,
  ecgCare,
  ecgConclusion,
  ecgMetrics,
  hasReportMetrics,
} from "@/features/nights/health/ecgReport";
import { AppText, Borders, Colors, Radius, Spacing, Typography } from "@/ui";
import { TEAL } from "./looks";

/** Without enough samples there is no conclusion, only what was measured. */
function resultOf(report: EcgReportView) {
  // The conclusion comes first. If there is none, a heart rate of 72 gives "测量完成" with "心率 72
  // bpm"; if that is missing or 0 too, the result is null and its block is left out.
  const { heartRate } = report;
  return ecgConclusion(report) ?? (heartRate ? { title: "测量完成", detail: `心率 ${heartRate} bpm` } : null);
}

function Metric({ label, value }: { label: string; value: string }) {
  return (
    <View style={styles.metric}>
      <AppText style={styles.quiet}>{label}</AppText>
      <AppText style={styles.value}>{value}</AppText>
    </View>
  );
}

interface Props {
  report: EcgReportView;
  /**
   * The phone has kept this report; only then does the note say where to find it again.
   */
  isStored: boolean;
}

/** What was found, what to do, and the figures last. */
export function EcgReportBox({ report, isStored }: Props) {
  // `insufficient` silences the hint to measure longer, which otherwise stands in for the missing
  // analysis.
  const { errorMessage, insufficient, measuredAt, sampleCount } = report;
  const hasMetrics = hasReportMetrics(report);
  const result = hasMetrics ? resultOf(report) : null;
  // Asked for even without metrics, so advice can appear beside an error alone.
  const care = ecgCare(report);
  return (
    <View style={styles.box}>
      <View>
        <AppText role="heading" style={styles.heading}>
          测量报告
        </AppText>
        <AppText style={styles.quiet}>{new Date(measuredAt).toLocaleString("zh-CN")}</AppText>
      </View>
      {result ? (
        <View>
          <AppText style={styles.result}>{result.title}</AppText>
          <AppText style={styles.text}>{result.detail}</AppText>
        </View>
      ) : null}
      {errorMessage ? <AppText style={styles.warning}>{errorMessage}</AppText> : null}
      {care ? <AppText style={styles.text}>{care}</AppText> : null}
      {hasMetrics ? (
        <View style={styles.analysis}>
          <AppText style={styles.heading}>AI 分析</AppText>
          <AppText style={styles.text}>{ecgAnalysis(report)}</AppText>
        </View>
      ) : insufficient ? null : (
        <AppText style={styles.quiet}>暂无可用指标，请延长测量后重试</AppText>
      )}
      <View style={styles.metrics}>
        {hasMetrics ? ecgMetrics(report).map((metric) => <Metric key={metric.label} {...metric} />) : null}
        {sampleCount > 0 ? <Metric label="原始采样点" value={String(sampleCount)} /> : null}
      </View>
      {hasMetrics && isStored ? (
        <AppText style={styles.quiet}>
          本机已保存本次报告（退出可回看）；点下方「本机历史」。手环固件也会保留测量。
        </AppText>
      ) : null}
    </View>
  );
}

/**
 * At a `minWidth` of 28% three figures share a row: they take 84% and leave the rest for the gaps,
 * while a fourth would need 112% and wraps. `flexGrow` then fills the row.
 */
const styles = StyleSheet.create({
  box: {
    gap: Spacing.md,
    padding: Spacing.md,
    borderRadius: Radius.card,
    ...Borders.card,
    backgroundColor: Colors.bg.card2,
  },
  heading: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  result: { ...Typography.styles.screenTitle, color: TEAL },
  text: { ...Typography.styles.body, color: Colors.text.primary },
  warning: { ...Typography.styles.body, color: Colors.semantic.warning },
  analysis: { gap: Spacing.xs },
  metrics: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.md },
  metric: { flexGrow: 1, minWidth: "28%" },
  value: { ...Typography.styles.metric, color: Colors.text.primary },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
});
