/*
 * Renders a finished diagnosis card from top to bottom as pattern, bottleneck, lever and
 * tomorrow's check, with a badge for its state. The state is derived from the card unless the
 * caller passes a mode. Texts are shown as stored in the card, except the lever's instruction,
 * which follows the current plan when the sleep programme sets the bedtime.
 */
import { StyleSheet, View } from "react-native";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { AppText, Colors, h5Styles, Radius, Spacing, TextLink, Typography } from "@/ui";
import type { TrendDiagnosisCard } from "../trendTypes";
import { leverInstruction } from "./labels";

export type TrendCardMode = "draft" | "pending_activation" | "confirmed";

/**
 * Confirmation is asked first, so a card that is confirmed and still flagged as pending counts as
 * confirmed.
 */
export function trendCardMode({ userConfirmedAt, pendingActivation }: TrendDiagnosisCard): TrendCardMode {
  if (userConfirmedAt) return "confirmed";
  return pendingActivation ? "pending_activation" : "draft";
}

/**
 * The keys have to cover every TrendCardMode, as the view looks its badge up by mode; null means
 * no badge.
 */
const BADGES = {
  draft: null,
  pending_activation: { label: "待激活", color: Colors.semantic.warning, backgroundColor: Colors.semantic.warningGlow },
  confirmed: { label: "已收卡", color: Colors.semantic.success, backgroundColor: Colors.semantic.successGlow },
};

const Section = ({ label, value, detail }: { label: string; value: string; detail: string }) => (
  <View style={styles.section}>
    <AppText style={styles.label}>{label}</AppText>
    <AppText style={styles.value}>{value}</AppText>
    <AppText style={styles.detail}>{detail}</AppText>
  </View>
);

/**
 * Passing a mode overrides what the card says about itself; leaving out onOpenReport removes the
 * link to the report.
 */
interface Props {
  card: TrendDiagnosisCard;
  mode?: TrendCardMode;
  onOpenReport?: (() => void) | undefined;
}

/** What the week looks like, what drags it, and the one thing to change. */
export function TrendDiagnosisCardView({ card, mode = trendCardMode(card), onOpenReport }: Props) {
  const planMode = usePlanMode();
  const badge = BADGES[mode];
  // Under the programme a fixed bedtime is worded anew from planMode, while any other lever, or
  // the same one with the programme off, keeps the stored leverLabel. The rationale below it stays
  // as stored in both cases.
  const { lever, priorEpisodeCallbacks: callbacks } = card;
  // A card may be older than the sleep programme, or its hours.
  const isByPlan = lever === "fixed_bedtime" && planMode.level === "on";
  // The optional parts use ternaries that end in null: with &&, an empty callbacks list would put
  // a bare 0 into a View, which React Native refuses outside a text.
  return (
    <View style={styles.card}>
      <View style={styles.header}>
        <AppText role="heading" style={h5Styles.cardTitle}>
          趋势说明卡
        </AppText>
        {badge ? (
          <AppText style={[styles.badge, { color: badge.color, backgroundColor: badge.backgroundColor }]}>
            {badge.label}
          </AppText>
        ) : null}
      </View>
      <Section label="形 · 模式" value={card.patternLabel} detail={card.shapeOneLiner} />
      <Section label="因 · 拖后腿" value={card.bottleneckLabel} detail={card.bottleneckEvidence} />
      <Section
        label="杠杆 · 本周只改"
        value={isByPlan ? leverInstruction(lever, planMode) : card.leverLabel}
        detail={card.leverRationale}
      />
      <View style={styles.check}>
        <AppText style={styles.label}>明早验证</AppText>
        <AppText style={styles.value}>{card.verificationTarget}</AppText>
      </View>
      {callbacks.length ? <AppText style={styles.detail}>{`连载线索：${callbacks.join(" · ")}`}</AppText> : null}
      {onOpenReport ? (
        <View style={styles.link}>
          <TextLink label="去报告核对 ›" onPress={onOpenReport} />
        </View>
      ) : null}
    </View>
  );
}

/**
 * The badge needs overflow hidden because iOS does not clip a text's background to its rounded
 * corners otherwise.
 */
const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  header: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: Spacing.sm },
  badge: {
    ...Typography.styles.caption,
    paddingHorizontal: Spacing.sm,
    paddingVertical: 2,
    borderRadius: Radius.pill,
    overflow: "hidden",
  },
  section: { gap: 2 },
  label: { ...Typography.styles.caption, color: Colors.text.muted },
  value: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  detail: { ...Typography.styles.secondary, color: Colors.text.secondary },
  check: { gap: 2, padding: Spacing.md, borderRadius: Radius.input, backgroundColor: Colors.brand.primaryGlow },
  link: { alignItems: "center" },
});
