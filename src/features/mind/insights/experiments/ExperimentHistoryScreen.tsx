/*
 * Shows the trials of the account as a list and, once one is chosen, its review in the same modal.
 * The history is read when the page is shown and again whenever the store reports a change, so an
 * open review follows its trial. The selected id alone decides between list and review, and going
 * back clears it before it closes the page.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  AppModal,
  AppText,
  BusyRow,
  Button,
  Colors,
  EmptyState,
  H5Lead,
  h5Styles,
  PageFrame,
  type PageProps,
  Pressable,
  Spacing,
  settingsStyles,
  Typography,
} from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";
import { logAdviceAnalytics } from "../adviceAnalytics";
import { countsByItself, getExperimentProgress } from "./experimentQuestion";
import { loadSleepExperimentHistory, subscribeSleepExperiments } from "./experimentStore";
import type { AdviceExperiment } from "./types";

/**
 * Looked up by the status of a trial, so a new status needs a label here too.
 */
const STATUS_LABELS = {
  completed: "已完成",
  awaiting_data: "等待睡眠数据",
  paused_by_plan: "因当前计划暂停",
  abandoned: "已结束观察",
  active: "进行中",
} as const;

/** Follows the store while the page is open; null until it is read, "failed" when it can't be. */
function useHistory(isShown: boolean) {
  const [history, setHistory] = useState<AdviceExperiment[] | "failed" | null>(null);
  const load = useEffectEvent(() => {
    loadSleepExperimentHistory().then(setHistory, () => setHistory("failed"));
  });
  // A hidden page neither reads nor listens. The function that subscribing returns is the effect's
  // cleanup, so listening ends when the page is hidden or goes away.
  useEffect(() => {
    if (!isShown) return;
    load();
    return subscribeSleepExperiments(() => load());
  }, [isShown]);
  // The old state stays until the new read ends, so after a failure its message remains in view
  // during the retry.
  return { history, reload: () => void loadSleepExperimentHistory().then(setHistory, () => setHistory("failed")) };
}

/**
 * Trials that are counted from the nights themselves speak of nights recorded, the others of
 * answers given, as in "3 / 7".
 */
function feedback(experiment: AdviceExperiment): string {
  const count = `${getExperimentProgress(experiment).tracked} / ${experiment.targetDays}`;
  return countsByItself(experiment) ? `已记录 ${count} 晚` : `已反馈 ${count} 次`;
}

function Review({ experiment }: { experiment: AdviceExperiment }) {
  const { id, status, title, resultSummary, verificationTarget } = experiment;
  // Only a finished trial is logged. The effect runs again when the id or the status changes, so a
  // trial that is completed while its review is open is logged then, and a later rewording of its
  // result is not.
  const log = useEffectEvent(() => {
    if (status === "completed") {
      logAdviceAnalytics({ name: "experiment_result_viewed", origin: "history", coarseState: "completed" });
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: seen anew when its result comes
  useEffect(() => log(), [id, status]);
  // The text is the result if there is one, else the target, else a general hint, so a trial
  // without a result is not left blank.
  return (
    <View style={styles.card}>
      <AppText style={h5Styles.kicker}>{STATUS_LABELS[status]}</AppText>
      <H5Lead>{title}</H5Lead>
      <AppText style={styles.text}>
        {resultSummary || verificationTarget || "可以记录执行情况，观察完成后会在这里显示结果。"}
      </AppText>
      <AppText style={styles.note}>{feedback(experiment)}</AppText>
    </View>
  );
}

/** What the user has tried, and what came of it. */
export default function ExperimentHistoryScreen({ visible, onClose, experimentId }: PageProps<"sleepExperiments">) {
  const { history, reload } = useHistory(visible);
  const [selected, setSelected] = useState<string>();
  const [isOpen, setOpen] = useState(false);
  // State is set while rendering, and the comparison ends the repeat. Opening takes the trial that
  // was asked for, or the list when there is none. Closing leaves the selection alone, so the
  // review doesn't turn into the list while the page slides out.
  if (isOpen !== visible) {
    setOpen(visible);
    if (visible) setSelected(experimentId);
  }
  const back = () => (selected ? setSelected(undefined) : onClose());

  function content() {
    // This must come first: "failed" is a truthy string, so it would pass the check for null below
    // and reach find, which a string doesn't have.
    if (history === "failed") {
      return (
        <View style={styles.card}>
          <AppText style={styles.text}>暂时无法读取尝试记录。</AppText>
          <Button label="重试" variant="secondary" onPress={reload} />
        </View>
      );
    }
    if (!history) return <BusyRow text="正在读取尝试记录…" />;
    const experiment = history.find(({ id }) => id === selected);
    if (experiment) return <Review experiment={experiment} />;
    // Asked before the check for an empty list, so that someone who comes for one certain trial
    // learns that it isn't here, even when there are no others.
    if (selected) return <AppText style={styles.text}>当前账号没有这条尝试记录。返回可查看其余尝试。</AppText>;
    if (!history.length) {
      return <EmptyState icon="lab" title="还没有尝试" subtitle="开始一次尝试后，可在这里查看进度和结果。" />;
    }
    return history.map((entry) => (
      <Pressable
        key={entry.id}
        role="button"
        onPress={() => setSelected(entry.id)}
        style={({ pressed }) => [h5Styles.hubRow, pressed && h5Styles.pressed]}
      >
        <View style={h5Styles.hubTexts}>
          <AppText style={h5Styles.hubTitle}>{entry.title}</AppText>
          <AppText style={h5Styles.hubCaption}>{`${STATUS_LABELS[entry.status]} · ${feedback(entry)}`}</AppText>
        </View>
        <ChevronRight size={16} color={Colors.text.muted} />
      </Pressable>
    ));
  }

  const title = selected ? "尝试回顾" : "我的尝试";
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={back} aria-label={title}>
      <PageFrame title={title} onBack={back}>
        <View style={settingsStyles.stack}>{content()}</View>
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.sm, minHeight: 48 },
  text: { ...Typography.styles.body, color: Colors.text.primary },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
