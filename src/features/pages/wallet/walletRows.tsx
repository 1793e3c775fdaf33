/*
 * Draws the rows of the wallet page: tasks with a button, achievements, and records of energy
 * gained or spent. The three exported items share one private layout, Row: each turns its data
 * into an icon name, a title and a caption, and hands over what stands at the row's end as
 * children. Nothing is stored here. Icons, labels and actions come mostly from walletRules, and a
 * press goes back to the parent with the task's id.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import type { Achievement, EnergyTransaction } from "@/features/user/energy/types";
import { AppText, Button, Colors, EnergyAmount, h5Styles, Spacing, Typography, useStackedLayout } from "@/ui";
import type { WalletTask } from "./useWallet";
import { WalletStrokeIcon } from "./WalletStrokeIcon";
import { walletAchievementIcon, walletActionFromStatus, walletActionLabel, walletEntryLook } from "./walletRules";

interface RowProps {
  icon: string;
  dimmed?: boolean;
  title: string;
  /**
   * Kept apart from dimmed, because a record of a loss dims its icon while its title keeps the
   * full colour.
   */
  mutedTitle?: boolean;
  caption: string;
  /** Stands after the caption. */
  progress?: string;
  /**
   * A further line in the caption's style; when it is missing or empty, no line is drawn for it.
   */
  note?: string;
  children: ReactNode;
  /** The children go under the texts where letters are large. */
  isWide?: boolean;
}

/**
 * Beside the children, the icon and texts take the width that is left, and minWidth 0 lets long
 * texts wrap instead of pushing the children out. Stacked, that flex is dropped, since in a column
 * it would act on the height.
 */
function Row({ icon, dimmed, title, mutedTitle, caption, progress, note, children, isWide }: RowProps) {
  // The hook stands first so that it runs on every render. With isWide in front, the && could skip
  // it, and React needs the same hooks in the same order each time.
  const isStacked = useStackedLayout() && isWide;
  return (
    <View style={[styles.row, isStacked && styles.stacked]}>
      <View style={[styles.main, !isStacked && styles.beside]}>
        <WalletStrokeIcon name={icon} dimmed={dimmed} />
        <View style={styles.texts}>
          <AppText style={[styles.title, mutedTitle && { color: Colors.text.muted }]}>{title}</AppText>
          <AppText style={styles.caption}>
            <AppText keepsClauses>{caption}</AppText>
            {progress ? <AppText keepsClauses>{` ·\u00A0${progress}`}</AppText> : null}
          </AppText>
          {note ? <AppText style={styles.caption}>{note}</AppText> : null}
        </View>
      </View>
      <View style={isStacked ? styles.under : styles.end}>{children}</View>
    </View>
  );
}

interface TaskProps {
  task: WalletTask;
  isBusy: boolean;
  onPress: (taskId: string) => void;
}

/**
 * Each action needs an entry here, or the lookup by action in TaskItem no longer compiles; as
 * const keeps the values as exact variant names.
 */
const LOOKS = { claim: "primary", continue: "secondary", go: "secondary", done: "ghost" } as const;

export function TaskItem({ task, isBusy, onPress }: TaskProps) {
  const { id, name, icon, description, reward, completedCount, dailyLimit, state } = task;
  // A task without state gets the action go, and its progress falls back to the counts:
  // completedCount 1 with dailyLimit 3 reads 1/3. A progressText from the state goes before both
  // the counts and the word for a claimable task.
  const action = walletActionFromStatus(state?.status);
  // Several rows can show the same word on their buttons, so the accessibility label joins it with
  // the task's name.
  const label = walletActionLabel(action);
  // What is only counted once it is claimed must not look undone until then.
  const progress = state?.progressText ?? (action === "claim" ? "已完成" : `${completedCount}/${dailyLimit}`);
  return (
    <Row isWide icon={icon} dimmed={action === "done"} title={name} caption={description} progress={progress}>
      <EnergyAmount amount={`+${reward}`} />
      <Button
        size="sm"
        label={label}
        accessibilityLabel={`${label}：${name}`}
        variant={LOOKS[action]}
        disabled={action === "done"}
        loading={isBusy}
        onPress={() => onPress(id)}
        style={h5Styles.quietButton}
      />
    </Row>
  );
}

/** An achievement; `isClosed`: nobody can reach it yet. */
export const AchievementItem = ({ achievement, isClosed }: { achievement: Achievement; isClosed?: boolean }) => {
  // unlocked and isClosed are tested apart: a closed achievement that was unlocked still shows its
  // badge, only without the reward.
  const { id, name, description, reward, unlocked } = achievement;
  return (
    <Row icon={walletAchievementIcon(id)} dimmed={!unlocked} title={name} mutedTitle={!unlocked} caption={description}>
      {isClosed ? null : <EnergyAmount amount={reward} />}
      {unlocked ? <AppText style={styles.badge}>已解锁</AppText> : null}
    </Row>
  );
};

export const EntryItem = ({ entry }: { entry: EnergyTransaction }) => {
  // The note is the second line of the witness; an entry without a witness has no note.
  const { type, description, amount, witness } = entry;
  // The sign and the colour follow the entry's type, not its amount, so amount is taken as
  // unsigned: a spend of 20 reads -20, an earn of 20 reads +20.
  const { icon, label, isGain } = walletEntryLook(type);
  return (
    <Row icon={icon} dimmed={!isGain} title={description} caption={label} note={witness?.lines[1]}>
      <AppText style={[styles.amount, { color: isGain ? Colors.semantic.success : Colors.semantic.error }]}>
        {`${isGain ? "+" : "-"}${amount}`}
      </AppText>
    </Row>
  );
};

const { body, bodyMedium, bodySemibold } = Typography.fontFamily;
/**
 * Where a Typography style is spread, fontFamily and color come after it so that they win. The
 * margin in under includes the same Spacing.sm that main puts between icon and texts; change the
 * two together.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.md, marginBottom: Spacing.xl },
  stacked: { flexDirection: "column", alignItems: "stretch" },
  main: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  beside: { flex: 1, minWidth: 0 },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...Typography.styles.rowTitle, fontFamily: bodyMedium, color: Colors.text.primary },
  caption: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted },
  end: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  under: {
    marginLeft: 32 + Spacing.sm,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: Spacing.md,
  },
  amount: { ...Typography.styles.rowTitle, fontFamily: bodySemibold },
  badge: { ...Typography.styles.caption, fontFamily: bodyMedium, color: Colors.brand.primaryLight },
});
