/*
 * Draws the plan's section of the sleep report from the shared CBTI state. Whether the plan has
 * night facts decides nearly everything: the heading, the source of the night list, the label of
 * the button and whether the diary's weekly table and associations appear. The settlements follow
 * in both cases. Pressing a night hands its date to `onOpenDiary`, while the button calls it
 * without one.
 */
import { StyleSheet, View } from "react-native";
import {
  hasNightFacts,
  planDayLabel,
  planOn,
  weeklyAssociations,
  weeklyRows,
} from "@/features/mind/cbti/copy/builders";
import { CBTI_PLAN_NAME } from "@/features/mind/cbti/copy/options";
import { cbtiToday } from "@/features/mind/cbti/store/planStore";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { AppText, Button, Colors, h5Styles, Spacing, TextLink, useLive } from "@/ui";
import { ClipboardList } from "@/ui/lineIcons";
import { NightList } from "./NightList";
import { Settlements } from "./Settlements";
import { sectionStyles } from "./sectionStyles";
import { WeekTable } from "./WeekTable";

/**
 * The section opens nothing itself; its owner decides where both calls lead.
 */
interface Props {
  /** Last night when absent. */
  onOpenDiary: (nightDate?: string) => void;
  onOpenPlan: () => void;
}

/** The plan's own record in the sleep report: its nights, its weeks and what was settled. */
export function CbtiReportSection({ onOpenDiary, onOpenPlan }: Props) {
  // The hooks stand before the early return, since React needs them in the same order at each
  // render.
  const { current, diary, nightFacts, settlements } = useCbtiState();
  const { level } = usePlanMode();
  const today = useLive(cbtiToday);
  // Without a plan, or with the plan mode off, the report has no such section, not even an empty
  // heading.
  if (!current?.plan || level === "off") return null;
  const plan = planOn(current.plan, today);
  // Passed on as `facts` or null below, so that the list and the texts around it speak of the same
  // source.
  const byFacts = hasNightFacts(plan);
  // Associations are drawn from the diary, so they are left out where the facts count; the block
  // that shows them is hidden then as well.
  const associations = byFacts ? [] : weeklyAssociations(diary, today);
  return (
    <View style={styles.section}>
      <View style={styles.head}>
        <ClipboardList size={20} color={Colors.brand.primaryLight} />
        <AppText role="heading" style={h5Styles.sectionTitle}>
          {byFacts ? "计划睡眠记录" : "睡眠日记"}
        </AppText>
      </View>
      <TextLink label={`${CBTI_PLAN_NAME} · ${planDayLabel(plan)}`} onPress={onOpenPlan} />
      <NightList diary={diary} facts={byFacts ? nightFacts : null} onOpenDiary={onOpenDiary} />
      <Button
        variant="secondary"
        fullWidth
        label={byFacts ? "回顾昨晚" : "记昨晚"}
        onPress={() => onOpenDiary()}
        style={h5Styles.quietButton}
      />
      {byFacts ? null : (
        <View style={sectionStyles.block}>
          <AppText role="heading" style={sectionStyles.subtitle}>
            日记趋势
          </AppText>
          <AppText style={sectionStyles.quiet}>随当前日记更新</AppText>
          <WeekTable rows={weeklyRows(plan, diary)} />
          {associations.map((line) => (
            <AppText key={line} style={sectionStyles.text}>{`· ${line}`}</AppText>
          ))}
        </View>
      )}
      <Settlements settlements={settlements} plan={plan} />
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: Spacing.md, marginTop: Spacing.lg, alignItems: "stretch" },
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
});
