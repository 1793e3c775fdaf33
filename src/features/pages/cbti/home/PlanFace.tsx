import { useState } from "react";
import { StyleSheet, View } from "react-native";
import {
  buildHomeCard,
  careLine,
  hasNightFacts,
  isPlanOver,
  isPlanRunning,
  settlementText,
  unreadSettlement,
} from "@/features/mind/cbti/copy/builders";
import { warnOfShortNight } from "@/features/mind/cbti/copy/shortNights";
import { cbtiToday, updateCbtiUi } from "@/features/mind/cbti/store/planStore";
import type { CbtiPlan } from "@/features/mind/cbti/types";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { isInNightWindow, usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { AppText, Button, Colors, H5Lead, h5Styles, IconButton, Spacing, TextLink, Typography, useLive } from "@/ui";
import { MoonStar } from "@/ui/lineIcons";
import { usePlanScope } from "../usePlanScope";
import { missingNights, refusedNights } from "./planNotes";
import { useNightWorries } from "./useNightWorries";

interface Props {
  plan: CbtiPlan;
  onOpenDiary: () => void;
  onOpenQuestionnaire: () => void;
  onOpenManage: () => void;
}

/** The running plan: what tonight asks, and the next step. */
export function PlanFace({ plan, onOpenDiary, onOpenQuestionnaire, onOpenManage }: Props) {
  const { current, diary, nightFacts, outbox, ui } = useCbtiState();
  const mode = usePlanMode();
  const today = useLive(cbtiToday);
  const lastNightDate = useLive(() => getLastNightDate());
  const isNight = useLive(() => isInNightWindow(mode));
  const scope = usePlanScope();
  // A null scope at night means that no worries are loaded or shown; once the night window ends,
  // the scope returns and the hook loads them.
  const { worries, review } = useNightWorries(isNight ? null : scope);
  // Holds the scope for which the list was opened instead of a plain flag, so a change of scope
  // folds it again without an effect.
  const [openedFor, setOpenedFor] = useState<string | null>(null);
  const isOpen = openedFor !== null && openedFor === scope;

  const card = buildHomeCard({ plan, mode, diary, nightFacts, lastNightDate, today });
  const byFacts = hasNightFacts(plan);
  const warning = warnOfShortNight({ diary, nightFacts }, lastNightDate, isPlanRunning(plan));
  // The warning of a short night goes first. Without one, a plan with night facts shows no care
  // line, and only the others fall back to careLine.
  const care = warning ? `昨晚${warning}` : byFacts ? null : careLine(plan, diary, today);
  const unseen = unreadSettlement(current, ui.seenSettlementDay);
  const waitsFor = missingNights(plan, { diary, nightFacts }, today);
  // Entries that failed for good are left out, so that the promise to sync once online isn't made
  // for them; the count below covers the recent diary nights among them.
  const waiting = outbox.filter(({ permanentFailure }) => !permanentFailure).length;
  // Counts from two days before the last night: with that on the 10th, refused entries of the 8th,
  // 9th and 10th are reported.
  const refused = refusedNights({ outbox }, lastNightDate);
  const asksForDiary = byFacts || refused > 0 || card.todos.includes("diary");

  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <MoonStar size={20} color={Colors.brand.primaryLight} />
        <AppText role="heading" style={[h5Styles.kicker, styles.headline]}>
          {card.headline}
        </AppText>
        <IconButton icon="settings" accessibilityLabel="计划管理" onPress={onOpenManage} style={styles.corner} />
      </View>
      {card.tonight ? <H5Lead>{card.tonight}</H5Lead> : null}
      <AppText style={styles.text}>{waitsFor ?? card.explanation}</AppText>
      {waitsFor && plan.status === "baseline" ? <TextLink label="去计划管理" onPress={onOpenManage} /> : null}
      {card.solTrend ? <AppText style={styles.muted}>{card.solTrend}</AppText> : null}
      {care ? <AppText style={styles.care}>{care}</AppText> : null}
      {unseen ? (
        <View style={styles.box}>
          <AppText style={styles.text}>{settlementText(unseen, plan)}</AppText>
          <TextLink label="知道了" onPress={() => updateCbtiUi({ seenSettlementDay: unseen.planDay })} />
        </View>
      ) : null}
      {worries.length ? (
        <View style={styles.box}>
          <AppText style={styles.text}>昨晚记下的担心，要不要现在看看？</AppText>
          {isOpen ? worries.map(({ id, text }) => <AppText key={id} style={styles.text}>{`· ${text}`}</AppText>) : null}
          <TextLink
            label={isOpen ? "看过了" : "看看"}
            onPress={() => {
              setOpenedFor(isOpen ? null : scope);
              // isOpen still has this render's value after the setter above, so the first tap only
              // unfolds the list, and the second folds it and marks the worries as reviewed.
              if (isOpen) void review();
            }}
          />
        </View>
      ) : null}
      {waiting ? <AppText style={styles.muted}>{`有 ${waiting} 条记录等联网后同步`}</AppText> : null}
      {refused ? (
        <AppText style={styles.muted}>{`有 ${refused} 条记录未能同步，请核对记录后重新保存。`}</AppText>
      ) : null}
      {asksForDiary || card.todos.length ? (
        <View style={styles.actions}>
          {asksForDiary ? (
            <Button size="sm" label={byFacts ? "回顾昨晚" : "记昨晚"} onPress={onOpenDiary} style={styles.next} />
          ) : null}
          {card.todos.includes("questionnaire") ? (
            <Button
              size="sm"
              variant="secondary"
              label={isPlanOver(plan) ? "做最后一次问卷" : "做问卷"}
              onPress={onOpenQuestionnaire}
            />
          ) : null}
          {card.todos.includes("resume") ? (
            <Button size="sm" variant="secondary" label="计划管理" onPress={onOpenManage} />
          ) : null}
        </View>
      ) : null}
    </View>
  );
}

const small = { ...Typography.styles.secondary, fontFamily: Typography.fontFamily.body };
const styles = StyleSheet.create({
  card: { gap: Spacing.sm },
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  headline: { flex: 1 },
  corner: { margin: -10 },
  text: { ...small, color: Colors.text.secondary },
  muted: { ...small, color: Colors.text.muted },
  care: { ...small, color: Colors.brand.primaryLight },
  box: {
    alignItems: "flex-start",
    gap: Spacing.sm,
    padding: Spacing.md,
    borderRadius: 14,
    backgroundColor: Colors.bg.card2,
  },
  next: { minWidth: 112 },
  actions: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm, marginTop: Spacing.sm },
});
