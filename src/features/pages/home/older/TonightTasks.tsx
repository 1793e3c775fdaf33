/*
 * Draws what can be done this evening: the day's energy, the week's challenge, the evidence chain
 * and a card for each task. All of it comes from useTonight as one reading, so the parts change
 * together. A press is handed to pressTask or claimChain and changes nothing here directly; the
 * section redraws when the task engine reports a change and useTonight has read anew.
 */
import { StyleSheet, View } from "react-native";
import type { EvidenceChainUI, TaskUIState } from "@/features/play/tasks";
import type { DailyTask } from "@/features/user/energy/types";
import {
  AppText,
  Button,
  Colors,
  getIcon,
  H5Progress,
  H5Surface,
  Pressable,
  SectionHeader,
  Spacing,
  Typography,
} from "@/ui";
import { Check } from "@/ui/lineIcons";
import { claimChain, pressTask, useTonight } from "./useTonight";

/**
 * Has three forms: gone once the bonus is claimed, with a button while it can be claimed, and
 * otherwise with a hint that says what is still needed.
 */
function EvidenceChainStrip({ chain }: { chain: EvidenceChainUI }) {
  const { steps, completed, total, claimable, claimed, reward } = chain;
  if (claimed) return null;
  // Each step draws half of the line on either side of its dot, and a half is coloured only if the
  // steps at both its ends are done. With steps 1, 2 and 4 done, only the stretch between 1 and 2
  // is coloured. The outer halves of the first and last step have no neighbour and stay plain.
  return (
    <View style={styles.gap}>
      <AppText style={styles.title}>{`睡眠证据链 ${completed}/${total}`}</AppText>
      <View style={styles.row}>
        {steps.map(({ id, label, done }, index) => (
          <View key={id} style={styles.step}>
            <View style={styles.row}>
              <View style={[styles.line, index > 0 && done && steps[index - 1]?.done && styles.doneLine]} />
              <View style={[styles.dot, done && styles.doneDot]}>
                {done ? <Check size={10} color="#FFFFFF" strokeWidth={3} /> : null}
              </View>
              <View style={[styles.line, done && steps[index + 1]?.done && styles.doneLine]} />
            </View>
            <AppText style={[styles.note, done && styles.doneText]}>{label}</AppText>
          </View>
        ))}
      </View>
      {claimable ? (
        <Button size="sm" label={`领取整链奖励 +${reward}`} onPress={() => void claimChain()} />
      ) : (
        <AppText style={styles.note}>完成四步串联，额外获得梦能量</AppText>
      )}
    </View>
  );
}

/**
 * The claimable status is left out because its label carries the reward and is built in TaskCard.
 * Any further status needs an entry here, or the lookup there no longer passes the type check.
 */
const LABELS = { done: "已完成", in_progress: "进行中", pending: "去做" } as const;

/**
 * The status decides label, colour and whether the card can be pressed. A finished task is
 * disabled and dimmed; any other press goes to pressTask, which either claims or leads on.
 */
function TaskCard({ task, state }: { task: DailyTask; state: TaskUIState }) {
  const { status, hint, progressText } = state;
  const isDone = status === "done";
  const Icon = getIcon(task.icon);
  const label = status === "claimable" ? `领取 +${task.reward}` : LABELS[status];
  // Missing parts are filtered out before joining, so no separator is left dangling: a hint alone
  // stands alone. If both are missing the result is an empty string and the line isn't drawn.
  const subtitle = isDone ? "今日已完成" : [hint, progressText].filter(Boolean).join(" · ");
  return (
    <Pressable
      role="button"
      aria-label={`${task.name}，${label}`}
      disabled={isDone}
      onPress={() => void pressTask(task, state)}
      style={({ pressed }) => [styles.task, isDone && styles.dimmed, pressed && styles.pressed]}
    >
      <Icon size={26} color={isDone ? Colors.text.muted : Colors.brand.primary} active={!isDone} />
      <View style={styles.texts}>
        <AppText style={styles.title}>{task.name}</AppText>
        <AppText style={styles.reward}>{`✨ ${task.reward}`}</AppText>
        {subtitle ? (
          <AppText numberOfLines={2} style={styles.note}>
            {subtitle}
          </AppText>
        ) : null}
      </View>
      <AppText style={[styles.action, status === "claimable" && styles.claimable]}>{label}</AppText>
    </Pressable>
  );
}

/** What is worth doing this evening, and what it brings. */
export function TonightTasks() {
  const tonight = useTonight();
  // Until the first reading is there the whole section is absent, heading included.
  if (!tonight) return null;
  const { tasks, progress, challenge, chain } = tonight;
  // An estimate of 0 or less drops the second half of the subtitle, and without a product name the
  // line on what the balance buys is left out.
  const { earned, cap, nextRewardEstimate: next, affordableProductName: product } = progress;
  // The bar takes a percentage: 30 of 120 gives 25. A cap of 0 is answered with 0, since the
  // division would yield NaN or Infinity.
  return (
    <H5Surface style={styles.gap}>
      <SectionHeader
        title="今夜推荐"
        subtitle={`今日能量 ${earned}/${cap}${next > 0 ? ` · 再完成 1 项约 +${next}` : ""}`}
      />
      <H5Progress value={cap > 0 ? (earned / cap) * 100 : 0} />
      {product ? <AppText style={styles.note}>{`当前余额可兑换「${product}」`}</AppText> : null}
      {challenge && !challenge.done ? (
        <View style={styles.spread}>
          <AppText style={styles.title}>{`🎯 ${challenge.title} ${challenge.progress}/${challenge.target}`}</AppText>
          <AppText style={styles.reward}>{`+${challenge.reward}`}</AppText>
        </View>
      ) : null}
      <EvidenceChainStrip chain={chain} />
      {tasks.map(({ task, state }) => (
        <TaskCard key={task.id} task={task} state={state} />
      ))}
    </H5Surface>
  );
}

/**
 * Shared by note and reward, so that they differ in colour only.
 */
const small = Typography.styles.caption;
/**
 * The done, dimmed, pressed and claimable styles hold just what differs from their base. They must
 * come after it in a style array, because later entries win.
 */
const styles = StyleSheet.create({
  gap: { gap: Spacing.md },
  row: { flexDirection: "row", alignItems: "center" },
  spread: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: Spacing.md },
  step: { flex: 1, alignItems: "center", gap: Spacing.xs },
  line: { flex: 1, height: 2, backgroundColor: Colors.bg.card3 },
  doneLine: { backgroundColor: Colors.semantic.success },
  dot: {
    width: 16,
    height: 16,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 8,
    backgroundColor: Colors.bg.card3,
  },
  doneDot: { backgroundColor: Colors.semantic.success },
  doneText: { color: Colors.text.primary },
  task: {
    minHeight: 64,
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    paddingTop: Spacing.md,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: "rgba(255,255,255,0.12)",
  },
  dimmed: { opacity: 0.5 },
  pressed: { transform: [{ scale: 0.95 }] },
  texts: { flex: 1, minWidth: 0 },
  title: { ...Typography.styles.rowTitle, fontWeight: "600", color: Colors.text.primary },
  note: { ...small, color: Colors.text.secondary },
  reward: { ...small, color: Colors.brand.secondary },
  action: { ...Typography.styles.secondaryAction, color: Colors.brand.primaryLight },
  claimable: { color: Colors.brand.secondary, fontWeight: "700" },
});
