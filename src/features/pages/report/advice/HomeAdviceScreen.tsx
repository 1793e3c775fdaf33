/*
 * Shows one advice in a modal and lets the user act on it, take it up as a trial or say whether it
 * fits. useHomeAdvice supplies the advice, its night and the trials; without a detail the body
 * falls back to an empty state. A trial starts in askToStart, which first asks for consent if
 * another one would end, and goes on to `start`, which saves it and tells the outcome. Both note
 * the insight scope beforehand and give up if it has changed since.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { canStartHomeAdviceExperiment } from "@/features/mind/insights/advice/adviceDetail";
import type { HomeAdviceDetail } from "@/features/mind/insights/advice/types";
import { logAdviceAnalytics } from "@/features/mind/insights/adviceAnalytics";
import { TrialQuestion } from "@/features/mind/insights/checkIn/TrialQuestion";
import { useTrialQuestion } from "@/features/mind/insights/checkIn/useTrialQuestion";
import { countsByItself } from "@/features/mind/insights/experiments/experimentQuestion";
import { startExperimentFromHomeAdvice } from "@/features/mind/insights/experiments/experimentStore";
import type { AdviceExperiment } from "@/features/mind/insights/experiments/types";
import { hasNightDevice } from "@/features/nights/devices/userDevices";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { getSleepNightsSync } from "@/features/nights/sleep/nightStore";
import type { NightDate } from "@/features/nights/sleep/types";
import { getSleepInsightScope, isSleepInsightScopeCurrent } from "@/features/user/account/insightScope";
import { alert } from "@/platform/alert";
import {
  AppModal,
  AppText,
  Button,
  H5Lead,
  h5Styles,
  LiveText,
  openPage,
  PageFrame,
  type PageProps,
  Spacing,
  useLive,
} from "@/ui";
import { cardStyles } from "../cards/cardStyles";
import { Reasons, Sources, Steps, Verification } from "./AdviceSections";
import { primaryLabel, runAdvice } from "./adviceActions";
import { useHomeAdvice } from "./useHomeAdvice";

/**
 * The value goes into the analytics event and the label onto the button, so wording can change
 * without touching what is logged.
 */
const FEEDBACK = [
  { value: "helpful", label: "有帮助" },
  { value: "already_doing", label: "我已在做" },
  { value: "not_today", label: "今天不方便" },
  { value: "not_suitable", label: "不适合我" },
] as const;

function Hero({ detail, isHistorical }: { detail: HomeAdviceDetail; isHistorical: boolean }) {
  const { action, title, reason, reasoning, confidenceLabel, limitations } = detail;
  // History is tested first: a past night's advice is headed as that night's basis even if it
  // called for an expert.
  const eyebrow = isHistorical ? "当晚建议依据" : action === "expert_consultation" ? "优先关注" : "适合先做的一件事";
  // The judgement is left out below when the reason already contains it word for word, so the same
  // sentence isn't read twice. Just the first limitation is shown here; the whole list is in the
  // sources section.
  const because = reasoning?.because ?? "";
  return (
    <View style={styles.hero}>
      <AppText style={h5Styles.kicker}>{`${eyebrow} · ${confidenceLabel}`}</AppText>
      <H5Lead>{title}</H5Lead>
      <AppText style={cardStyles.text}>{reason}</AppText>
      {because && !reason.includes(because) ? (
        <AppText style={cardStyles.quiet}>{`Velmo如何判断：${because}`}</AppText>
      ) : null}
      {limitations[0] ? <AppText style={cardStyles.note}>{limitations[0]}</AppText> : null}
    </View>
  );
}

function Feedback() {
  // Lives in this component and isn't stored, so a new mount asks again. The screen keys this
  // component by advice id, which gives a different advice its own question.
  const [isGiven, setGiven] = useState(false);
  if (isGiven) {
    return <LiveText style={cardStyles.quiet}>已记录你的反馈。</LiveText>;
  }
  // The chosen value travels as coarseState in an analytics event; nothing else in the advice
  // changes through it.
  function give(coarseState: string) {
    logAdviceAnalytics({ name: "advice_feedback_submitted", origin: "detail", coarseState });
    setGiven(true);
  }
  return (
    <View style={styles.gap}>
      <AppText style={cardStyles.text}>这条建议适合你吗</AppText>
      <View style={cardStyles.chips}>
        {FEEDBACK.map(({ value, label }) => (
          <Button
            key={value}
            label={label}
            size="sm"
            variant="secondary"
            onPress={() => give(value)}
            style={h5Styles.quietButton}
          />
        ))}
      </View>
    </View>
  );
}

/**
 * Covers three cases: still loading, a past night with too little data, and a current night
 * without advice. The button is kept for the last, where syncing or a check-in can still add data;
 * the hint is held back until loading is done.
 */
function Empty({ isReady, isHistorical, onFind }: { isReady: boolean; isHistorical: boolean; onFind: () => void }) {
  const hint = isHistorical ? "这晚的有效数据不足。" : "设备同步或补充日记后，可在这里查看建议。";
  return (
    <View style={styles.hero}>
      <AppText style={h5Styles.longLead}>{isReady ? "当前没有可用的个性化建议" : "正在核对可用记录"}</AppText>
      <AppText style={cardStyles.quiet}>{isReady ? hint : "可返回当前页面，记录齐备后再查看。"}</AppText>
      {isReady && !isHistorical ? <Button label="查看记录与同步" onPress={onFind} /> : null}
    </View>
  );
}

interface TrialProps {
  experiment: AdviceExperiment;
  nightDate: NightDate;
  isShown: boolean;
}

/** A trial's question about one night: the next night's begins without an answer. */
function RunningTrial({ experiment, nightDate, isShown }: TrialProps) {
  const trial = useTrialQuestion(nightDate, isShown);
  // While there is no question to ask, the text tells why: some trials count recorded nights by
  // themselves, and the others wait for the time of the action.
  if (trial.asked) return <TrialQuestion trial={trial} />;
  return (
    <AppText style={cardStyles.quiet}>
      {countsByItself(experiment) ? "有记录的夜晚会自动计入，不用另外填写。" : "行动时段到了以后，可以在这里记录。"}
    </AppText>
  );
}

/** One advice: tonight's step first, everything behind it folded. */
export default function HomeAdviceScreen({ visible, onClose, nightDate }: PageProps<"homeAdvice">) {
  const { isHistorical, isReady, detail, night, experiment, otherTrial, sleep } = useHomeAdvice(visible, nightDate);
  const [isStarting, setStarting] = useState(false);
  // TypeScript follows this constant back to `experiment`, so the JSX can use the trial without
  // another null check.
  const isRunning = experiment?.status === "active";
  // The null test has to come first, since the status is read right after it. A trial in any
  // status besides active and these two counts as neither running nor over, and the start button
  // may then be offered.
  const isOver = experiment !== null && ["awaiting_data", "completed"].includes(experiment.status);
  // The running trial asks about this night, not about the night the advice was made for.
  const lastNight = useLive(() => getLastNightDate());
  // Advice for a past night gets no main button, as there is nothing left to do about that night.
  // The button is also left out when primaryLabel gives no text.
  const label = detail && !isHistorical ? primaryLabel(detail) : undefined;

  // The effect depends on the id and not on the detail object, so a detail rebuilt with the same
  // id isn't logged as another opening. Closing and reopening the page does log again.
  const adviceId = detail?.adviceId;
  const noteOpening = useEffectEvent(() =>
    logAdviceAnalytics({
      name: "advice_detail_open",
      origin: "detail",
      coarseState: isHistorical ? "history" : "ready",
    }),
  );
  useEffect(() => {
    if (visible && adviceId) noteOpening();
  }, [visible, adviceId]);

  /** Leaves for another page, which takes the place of this one. */
  function leaveFor(next: () => void) {
    // `next` runs after the close, so whatever it opens isn't shut along with this page.
    onClose();
    next();
  }

  // Saves the trial and reports the result in an alert. A rejected save and an empty result are
  // treated alike: both become null and lead to the retry message.
  async function start(chosen: HomeAdviceDetail) {
    // Taken before the save, because the session may change while it runs.
    const scope = getSleepInsightScope();
    setStarting(true);
    const started = await startExperimentFromHomeAdvice(chosen, sleep.recentRecords, getSleepNightsSync()).catch(
      () => null,
    );
    // Released before the scope check, or a changed session would leave the button disabled.
    setStarting(false);
    // The outcome belongs to the session that started the trial; in another one it is not
    // announced.
    if (!isSleepInsightScopeCurrent(scope)) return;
    if (!started) return alert("暂时无法加入", "请稍后重试，当前建议仍可正常查看。");
    // The wording follows the kind of trial. With targetDays at 7, a trial that counts by itself
    // speaks of 7 nights recorded as usual, the other kind of 7 actions to be noted by the user.
    alert(
      "已加入尝试",
      countsByItself(started)
        ? `接下来 ${started.targetDays} 晚照常记录睡眠就好，有记录的夜晚会自动计入。`
        : `本轮安排 ${started.targetDays} 次行动。你可以在建议或晨间打卡后记录执行情况。`,
    );
  }

  // Starts at once when no other trial is in the way. Otherwise the user has to agree first,
  // because the new trial ends the other one, which is kept in the history.
  function askToStart(chosen: HomeAdviceDetail) {
    if (!otherTrial) return void start(chosen);
    // The dialog can stay open for long, so its button checks the scope again before starting.
    // `start` then takes a scope of its own for the time of the save.
    const scope = getSleepInsightScope();
    alert("已有一项尝试进行中", `开启新的尝试后，「${otherTrial.title}」会结束观察并保留在历史里。`, [
      { text: "继续当前尝试", style: "cancel" },
      { text: "开始新的尝试", onPress: () => void (isSleepInsightScopeCurrent(scope) && start(chosen)) },
    ]);
  }

  // Names the night the advice belongs to, with a mark for history; before a night is known a
  // general line stands in.
  const subtitle = night
    ? `${formatNightDateLabel(night)}起床归属${isHistorical ? " · 历史依据" : ""}`
    : "根据可用记录给出建议";
  // The start button appears when the night is current, no trial is running or over, and the
  // advice allows one; it is disabled while saving, which keeps a second tap from starting
  // another. A finished trial offers its review instead and hands its summary to the verification
  // section. The running trial is keyed by last night's date, so a new night mounts it afresh.
  // Feedback is not asked for on past nights or during a running trial.
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="Velmo建议">
      <PageFrame eyebrow={subtitle} title="Velmo建议" onBack={onClose}>
        <View style={styles.sections}>
          {detail ? (
            <>
              <Hero detail={detail} isHistorical={isHistorical} />
              {label ? (
                <Button
                  label={label}
                  fullWidth
                  onPress={() => leaveFor(() => runAdvice(detail, sleep.lastNight?.nightDate))}
                />
              ) : null}
              {isRunning ? (
                <RunningTrial key={lastNight} experiment={experiment} nightDate={lastNight} isShown={visible} />
              ) : null}
              <Steps steps={detail.steps} />
              {isHistorical || isRunning || isOver || !canStartHomeAdviceExperiment(detail) ? null : (
                <Button
                  label={isStarting ? "正在保存…" : `加入 ${detail.experimentDesign?.windowNights} 次尝试`}
                  variant="secondary"
                  fullWidth
                  disabled={isStarting}
                  style={h5Styles.quietButton}
                  onPress={() => askToStart(detail)}
                />
              )}
              {isOver ? (
                <Button
                  label="查看本轮回顾"
                  variant="secondary"
                  fullWidth
                  onPress={() => openPage("sleepExperiments", { experimentId: experiment.id })}
                  style={h5Styles.quietButton}
                />
              ) : null}
              <Verification detail={detail} result={isOver ? experiment.resultSummary : undefined} />
              <Reasons detail={detail} />
              <Sources evidence={detail.evidence} limitations={detail.limitations} />
              {isHistorical || isRunning ? null : <Feedback key={detail.adviceId} />}
            </>
          ) : (
            <Empty
              isReady={isReady}
              isHistorical={isHistorical}
              onFind={() => leaveFor(() => (hasNightDevice() ? openPage("devices") : openPage("checkIn")))}
            />
          )}
          <Button label="我的尝试" variant="ghost" fullWidth onPress={() => openPage("sleepExperiments")} />
        </View>
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  sections: { gap: Spacing.lg },
  hero: { gap: Spacing.md },
  gap: { gap: Spacing.md },
});
