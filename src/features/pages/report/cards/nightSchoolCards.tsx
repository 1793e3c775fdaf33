/*
 * Shows in the report what the evening class has found out. NightSchoolCards sets off the reveal
 * of due experiments from an effect and reads the lab's store; an experiment that has a result
 * there goes on to ExperimentRevealCard. The trend card comes from a second store and follows
 * below it, whether or not an experiment was revealed. The cards subscribe to these stores, so
 * they follow later changes without being handed anything new.
 */
import { useEffect } from "react";
import { View } from "react-native";
import { useStored } from "@/core/useStored";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { nightName } from "@/features/nights/sleepWording/nightName";
import {
  formatExperimentResultLine,
  nightOfExperiment,
  revealDueNightLabExperiments,
} from "@/features/play/nightSchool/lab/reveal";
import { nightLabState } from "@/features/play/nightSchool/lab/store";
import type { NightLabExperiment } from "@/features/play/nightSchool/labTypes";
import { nightSchoolState } from "@/features/play/nightSchool/store/state";
import { getLatestDiagnosisCard } from "@/features/play/nightSchool/trend/cards";
import { TrendDiagnosisCardView } from "@/features/play/nightSchool/trend/TrendDiagnosisCardView";
import { planBlocks } from "@/features/user/planMode/planPolicy";
import { AppText, H5SectionHeader, useLive } from "@/ui";
import { cardStyles as styles } from "./cardStyles";

const TITLES = { hit: "命中", partial: "部分命中", miss: "未命中", insufficient_data: "数据不足" } as const;

/** What the night said to the experiment of its evening. */
export function ExperimentRevealCard({ experiment }: { experiment: NightLabExperiment }) {
  const lastNight = useLive(() => getLastNightDate());
  const { result } = experiment;
  // An experiment that still waits for its result draws nothing. The check stands after useLive
  // because React needs the same hooks in the same order on each render.
  if (!result) return null;
  const { bucket, metricLabel, beforeText, afterText } = result;
  return (
    <View style={styles.card}>
      <AppText style={styles.note}>{`${nightName(nightOfExperiment(experiment), lastNight, "昨晚")}实验开奖`}</AppText>
      <AppText style={styles.title}>{TITLES[bucket]}</AppText>
      <AppText style={styles.text}>{formatExperimentResultLine(experiment, lastNight)}</AppText>
      {beforeText || afterText ? (
        <AppText style={styles.quiet}>{`${metricLabel}：${beforeText || "—"} → ${afterText || "—"}`}</AppText>
      ) : null}
    </View>
  );
}

/** The trend card that the user took home from the evening class. */
export function NightSchoolDiagnosisReportCard() {
  const card = useStored(nightSchoolState, ({ diagnosisCards }) => getLatestDiagnosisCard(diagnosisCards));
  const planMode = usePlanMode();
  // Short nights are meant in the sleep programme.
  const isShortage = card?.bottleneckDimension === "duration" && planBlocks("durationAdviceCopy", planMode);
  // Nothing is drawn, not even the header, when no card was kept or when its bottleneck is
  // "duration" and the plan blocks advice on duration. Both hooks have to run before this return.
  if (!card || isShortage) return null;
  return (
    <View>
      <H5SectionHeader title="夜校 · 趋势说明卡" />
      <View style={styles.card}>
        <AppText style={styles.note}>第 6 集收卡 · 与报告同一数据源</AppText>
        <TrendDiagnosisCardView card={card} />
      </View>
    </View>
  );
}

/** What the evening class has to say to the nights. Its records are read when the report is looked at, not before. */
export function NightSchoolCards({ records }: { records: readonly SleepRecord[] }) {
  // With void the effect returns undefined; React would take a returned value for its cleanup
  // function. The effect runs again when the array itself is another one, so records should keep
  // its identity between renders.
  useEffect(() => void revealDueNightLabExperiments(records), [records]);
  // Takes the last experiment in stored order that has a result, not the one with the latest date.
  // Those without a result are passed over, and with none left the card is missing.
  const revealed = useStored(nightLabState, ({ experiments }) => experiments.findLast(({ result }) => result));
  return (
    <>
      {revealed ? <ExperimentRevealCard experiment={revealed} /> : null}
      <NightSchoolDiagnosisReportCard />
    </>
  );
}
