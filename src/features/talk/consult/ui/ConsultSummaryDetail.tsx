/*
 * Draws one saved summary in full. The summary text and the disclaimer are shown every time, while
 * slots, mechanisms and plan depend on their lists. Mechanisms, plan steps and care advice come
 * from the same components as in the reply bubble, so a change to those shows in both places.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Spacing } from "@/ui";
import { CONSULT_DISCLAIMER_TEXT } from "../consultCopy";
import type { ConsultSummary } from "../summaryStore";
import { CareAdvice, Mechanisms, PlanSteps } from "./ConsultAdvice";
import { consultStyles } from "./consultStyles";

/**
 * Each heading stands inside its condition, so an empty list leaves no title behind. One filled
 * list is enough for the plan, and PlanSteps then gets both. CareAdvice is rendered without a
 * check, though a summary may come without whenToSeekCare.
 */
export function ConsultSummaryDetail({ summary }: { summary: ConsultSummary }) {
  const { heardSummary, collectedSlots, mechanisms, planTonight, planThisWeek, whenToSeekCare } = summary;
  return (
    <View style={styles.sections}>
      <View style={consultStyles.part}>
        <AppText style={consultStyles.label}>归纳</AppText>
        <AppText style={consultStyles.lead}>{heardSummary}</AppText>
      </View>
      {collectedSlots.length ? (
        <View style={styles.part}>
          <AppText style={consultStyles.label}>记录要点</AppText>
          {collectedSlots.map(({ key, label, value }) => (
            <View key={key} style={styles.slot}>
              <AppText style={[consultStyles.muted, styles.slotLabel]}>{label}</AppText>
              <AppText style={[consultStyles.item, styles.slotValue]}>{value}</AppText>
            </View>
          ))}
        </View>
      ) : null}
      {mechanisms.length ? (
        <View style={styles.part}>
          <AppText style={consultStyles.label}>可能相关（非诊断）</AppText>
          <Mechanisms items={mechanisms} />
        </View>
      ) : null}
      {planTonight.length || planThisWeek.length ? (
        <View style={styles.part}>
          <PlanSteps tonight={planTonight} thisWeek={planThisWeek} />
        </View>
      ) : null}
      <CareAdvice care={whenToSeekCare} />
      <AppText style={consultStyles.caption}>{CONSULT_DISCLAIMER_TEXT}</AppText>
    </View>
  );
}

/**
 * The label starts at 36% of the row and the value takes the rest. minWidth 0 lets a long value
 * wrap on the web, where a flex item otherwise won't shrink below its content.
 */
const styles = StyleSheet.create({
  sections: { gap: Spacing["2xl"] },
  part: { gap: Spacing.sm },
  slot: { flexDirection: "row", gap: Spacing.md },
  slotLabel: { flexShrink: 1, flexBasis: "36%" },
  slotValue: { flex: 1, minWidth: 0 },
});
