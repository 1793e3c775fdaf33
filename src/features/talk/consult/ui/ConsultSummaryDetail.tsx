import { StyleSheet, View } from "react-native";
import { AppText, H5Surface, Spacing } from "@/ui";
import { CONSULT_DISCLAIMER_TEXT } from "../consultCopy";
import type { ConsultSummary } from "../summaryStore";
import { CareAdvice, Mechanisms, PlanSteps } from "./ConsultAdvice";
import { consultStyles } from "./consultStyles";

export function ConsultSummaryDetail({ summary }: { summary: ConsultSummary }) {
  const { heardSummary, collectedSlots, mechanisms, planTonight, planThisWeek, whenToSeekCare } = summary;
  return (
    <View style={styles.sections}>
      <H5Surface style={styles.card}>
        <AppText style={consultStyles.label}>归纳</AppText>
        <AppText style={consultStyles.text}>{heardSummary}</AppText>
      </H5Surface>
      {collectedSlots.length ? (
        <H5Surface style={styles.card}>
          <AppText style={consultStyles.label}>记录要点</AppText>
          {collectedSlots.map(({ key, label, value }) => (
            <View key={key} style={styles.slot}>
              <AppText style={[consultStyles.muted, styles.slotLabel]}>{label}</AppText>
              <AppText style={[consultStyles.item, styles.slotValue]}>{value}</AppText>
            </View>
          ))}
        </H5Surface>
      ) : null}
      {mechanisms.length ? (
        <H5Surface style={styles.card}>
          <AppText style={consultStyles.label}>可能相关（非诊断）</AppText>
          <Mechanisms items={mechanisms} />
        </H5Surface>
      ) : null}
      {planTonight.length || planThisWeek.length ? (
        <H5Surface style={styles.card}>
          <PlanSteps tonight={planTonight} thisWeek={planThisWeek} />
        </H5Surface>
      ) : null}
      <CareAdvice care={whenToSeekCare} />
      <AppText style={consultStyles.caption}>{CONSULT_DISCLAIMER_TEXT}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  sections: { gap: Spacing.md },
  card: { gap: Spacing.sm },
  slot: { flexDirection: "row", gap: Spacing.md },
  slotLabel: { flexShrink: 1, flexBasis: "36%" },
  slotValue: { flex: 1, minWidth: 0 },
});
