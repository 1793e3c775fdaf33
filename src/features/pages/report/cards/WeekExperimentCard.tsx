/*
 * Shows a trial with its instruction, a dot per opportunity, a progress bar and a summary once
 * there is one. Trials come in two kinds: those that count recorded nights by themselves, and
 * those whose opportunities are answered by hand. The kind decides the progress text, the dots and
 * the hint. An active trial can be ended here after a question.
 */
import { StyleSheet, View } from "react-native";
import { countsByItself, getExperimentProgress } from "@/features/mind/insights/experiments/experimentQuestion";
import { abandonActiveExperiment } from "@/features/mind/insights/experiments/experimentStore";
import type { AdviceExperiment, ExperimentOpportunity } from "@/features/mind/insights/experiments/types";
import { alert } from "@/platform/alert";
import { AppText, Colors, H5Progress, H5SectionHeader, Radius, TextLink, Typography } from "@/ui";
import { cardStyles as styles } from "./cardStyles";

const STATUS_LABELS = {
  active: "进行中",
  completed: "已完成",
  abandoned: "已结束",
  awaiting_data: "等待有效数据",
  paused_by_plan: "与当前计划冲突，已暂停",
} as const;

/**
 * A done opportunity shows a tick, one with any other response a "·", and one without a response
 * its number, counted from 1.
 */
function Dot({ response, index }: Pick<ExperimentOpportunity, "response"> & { index: number }) {
  const isDone = response === "done";
  return (
    <View style={[own.dot, isDone && { backgroundColor: Colors.semantic.successGlow }]}>
      <AppText style={[own.dotText, isDone && { color: Colors.semantic.success }]}>
        {isDone ? "✓" : response ? "·" : index + 1}
      </AppText>
    </View>
  );
}

/** Nothing brings an ended trial back. */
function askToEnd(): void {
  // Only the second button changes anything. The ending runs on without being awaited, so the
  // dialog doesn't wait for it.
  alert("结束这次实验？", "已经记录的执行情况会保留在「我的尝试」里。", [
    { text: "继续实验", style: "cancel" },
    { text: "结束实验", style: "destructive", onPress: () => void abandonActiveExperiment() },
  ]);
}

export function WeekExperimentCard({ experiment }: { experiment: AdviceExperiment | null }) {
  if (!experiment) return null;
  // A trial may come without opportunities; then no dots are drawn and the rest of the card stays.
  const { instruction, opportunities = [], status, resultSummary } = experiment;
  const { tracked, target, done } = getExperimentProgress(experiment);
  const isCounted = countsByItself(experiment);
  // A trial that counts by itself has one figure, as in 2/3 nights. The other kind tells answers
  // and deeds apart: 3 answers of which 2 were done read as 3 recorded and 2 carried out.
  const progress = isCounted ? `已记录 ${done}/${target} 晚` : `已记录 ${tracked}/${target} 次 · 执行 ${done} 次`;
  // When nights count by themselves, the first `done` dots are ticked from the left, whatever
  // their dates. The bar follows tracked, not done: 2 of 3 fill about 67 percent, and the floor of
  // 1 avoids dividing by a target of zero. A summary takes the place of the hint, also while the
  // trial is active.
  return (
    <View>
      <H5SectionHeader title="本周实验" />
      <View style={styles.card}>
        <AppText style={styles.text}>{instruction}</AppText>
        <View style={styles.chips}>
          {opportunities.map((opportunity, index) => (
            <Dot
              key={opportunity.actionDate}
              response={isCounted && index < done ? "done" : opportunity.response}
              index={index}
            />
          ))}
        </View>
        <AppText style={styles.quiet}>{`${STATUS_LABELS[status]} · ${progress}`}</AppText>
        <H5Progress value={(tracked / Math.max(1, target)) * 100} />
        {resultSummary ? (
          <View style={styles.box}>
            <AppText style={styles.text}>实验小结</AppText>
            <AppText style={styles.quiet}>{resultSummary}</AppText>
          </View>
        ) : status === "active" ? (
          <AppText style={styles.note}>
            {isCounted ? "有记录的夜晚会自动计入，不用另外填写。" : "行动结束后可在晨间打卡里单独记录。"}
          </AppText>
        ) : null}
        {status === "active" ? <TextLink label="结束实验" onPress={askToEnd} /> : null}
      </View>
    </View>
  );
}

const own = StyleSheet.create({
  dot: {
    minWidth: 32,
    minHeight: 32,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: Radius.pill,
    backgroundColor: Colors.bg.card3,
  },
  dotText: { ...Typography.styles.caption, color: Colors.text.secondary },
});
