/*
 * Puts the wallet together from one snapshot of account, entries, achievements and tasks, which
 * useWallet renews while the page is visible. Tasks to claim stand above the tabs; the chosen tab
 * decides what is drawn below them. A tap on a task goes through press, which lets one task
 * through at a time, to act, which either claims the reward or leads to where the task is done.
 * Redeeming runs in useRedeem, and its result appears in the sheet at the end whatever tab is
 * open.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { ResultSheet } from "@/features/pages/shop/ResultSheet";
import { claimTask, getTaskUIState, hydrateTaskEngine, markTaskInProgress } from "@/features/play/tasks";
import { isReachable } from "@/features/user/energy/defaultAchievements";
import type { Achievement } from "@/features/user/energy/types";
import {
  AppModal,
  AppText,
  Colors,
  H5ChipGroup,
  H5SectionHeader,
  h5Styles,
  PageFrame,
  type PageProps,
  Spacing,
  showToast,
  Typography,
} from "@/ui";
import { BalanceCard } from "./BalanceCard";
import { Overview } from "./Overview";
import { taskWay } from "./taskWay";
import { useRedeem } from "./useRedeem";
import { refreshEntries, useWallet, type WalletTask } from "./useWallet";
import { WalletStrokeIcon } from "./WalletStrokeIcon";
import { AchievementItem, EntryItem, TaskItem } from "./walletRows";

const TABS = [
  { value: "overview", label: "总览" },
  { value: "tasks", label: "任务" },
  { value: "achievements", label: "成就" },
  { value: "records", label: "记录" },
] as const;
type Tab = (typeof TABS)[number]["value"];

const NoEntries = () => (
  <View style={styles.empty}>
    <WalletStrokeIcon name="note" dimmed large />
    <AppText style={h5Styles.cardTitle}>暂无收支记录</AppText>
    <AppText style={styles.note}>完成任务或领取奖励后，记录会出现在这里</AppText>
  </View>
);

/**
 * An unlocked achievement counts as open even if it can't be reached any more, so what the user
 * has earned doesn't slip into the closed section.
 */
const isOpen = ({ id, unlocked }: Achievement) => unlocked || isReachable(id);
/**
 * Before the first read a task has no state and counts as not claimable.
 */
const isClaimable = ({ state }: WalletTask) => state?.status === "claimable";

/** What the user has earned by caring for his sleep, and what of it waits to be claimed. */
export default function EnergyWalletScreen({ visible, onClose }: PageProps<"energyWallet">) {
  const { account, entries, achievements, tasks } = useWallet(visible);
  const { redeem, isRedeeming, told, dismiss } = useRedeem();
  const [tab, setTab] = useState<Tab>("overview");
  // The id of the task being handled, or an empty text for none. Only that row is drawn busy,
  // though press turns away taps on all of them.
  const [busyTask, setBusyTask] = useState("");

  async function act(taskId: string) {
    // The task may have been proved since its row was drawn.
    await hydrateTaskEngine();
    // The status is asked anew and not taken from the tapped row. A row still drawn as "to do" can
    // therefore be claimed with this very tap, and one that is done by now does nothing.
    const { status } = await getTaskUIState(taskId);
    if (status === "done") return;
    if (status === "claimable") {
      const { success, earned, message } = await claimTask(taskId);
      if (success) void refreshEntries();
      return showToast(success ? `获得 ${earned} 能量` : (message ?? "请先完成对应功能再领取"));
    }
    // The mark is awaited before the page is left, so the task counts as begun by the time its
    // place opens. The wallet closes first and the destination opens after it; a task without a
    // way just closes the wallet.
    await markTaskInProgress(taskId);
    onClose();
    taskWay(taskId)?.();
  }

  // The id is cleared in finally, so a claim that fails doesn't leave the rows blocked.
  function press(taskId: string) {
    if (busyTask) return;
    setBusyTask(taskId);
    void act(taskId).finally(() => setBusyTask(""));
  }

  const toRow = (task: WalletTask) => (
    <TaskItem key={task.id} task={task} isBusy={task.id === busyTask} onPress={press} />
  );
  // The two lists split the tasks between them, so none is drawn twice. Claimable ones show on
  // every tab, the others under the tasks tab only.
  const claimable = tasks.filter(isClaimable);
  const others = tasks.filter((task) => !isClaimable(task));
  // Done tasks stay in the list but not in the count. Of five tasks with one claimable and two
  // done, four are listed and two counted. A task without a state counts as still to do.
  const open = others.filter(({ state }) => state?.status !== "done").length;

  // A tab's content is mounted only while its tab is chosen, so state kept inside it, such as the
  // open shop sheet of Overview, is lost on switching.
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="能量钱包">
      <PageFrame eyebrow="ENERGY WALLET" title="能量钱包" onBack={onClose}>
        <BalanceCard account={account} />
        {claimable.length ? (
          <View style={styles.claimable}>
            <H5SectionHeader title="现在可以领取" />
            {claimable.map(toRow)}
          </View>
        ) : null}
        <H5ChipGroup options={TABS} value={tab} onChange={setTab} />
        {tab === "overview" ? (
          <Overview
            visible={visible}
            entries={entries}
            isRedeeming={isRedeeming}
            onRedeem={redeem}
            onTasks={() => setTab("tasks")}
            onLeave={onClose}
          />
        ) : null}
        {tab === "tasks" ? (
          <View>
            <H5SectionHeader title="今日任务" />
            <AppText style={styles.note}>先去对应功能完成，回来后点「领取」。奖励不会因为点按钮直接到账。</AppText>
            <AppText style={styles.note}>{open ? `今日还可完成 ${open} 项` : "今天的任务都完成了"}</AppText>
            {others.map(toRow)}
          </View>
        ) : null}
        {tab === "achievements" ? (
          <View>
            <H5SectionHeader title="我的成就" />
            {achievements.filter(isOpen).map((achievement) => (
              <AchievementItem key={achievement.id} achievement={achievement} />
            ))}
            <H5SectionHeader title="还没有开放" />
            {achievements
              .filter((achievement) => !isOpen(achievement))
              .map((achievement) => (
                <AchievementItem key={achievement.id} achievement={achievement} isClosed />
              ))}
          </View>
        ) : null}
        {tab === "records" ? (
          <View>
            <H5SectionHeader title="全部记录" />
            {entries.length ? (
              entries.map((entry) => <EntryItem key={entry.id + entry.description} entry={entry} />)
            ) : (
              <NoEntries />
            )}
          </View>
        ) : null}
        <ResultSheet told={told} onConfirm={dismiss} onClose={dismiss} />
      </PageFrame>
    </AppModal>
  );
}

const { body } = Typography.fontFamily;
const styles = StyleSheet.create({
  claimable: { marginBottom: Spacing.sm },
  note: { ...Typography.styles.secondary, fontFamily: body, marginBottom: Spacing.sm, color: Colors.text.muted },
  empty: { alignItems: "center", paddingVertical: Spacing.xl },
});
