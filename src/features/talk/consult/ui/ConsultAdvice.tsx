/*
 * Draws the advice part of a consultation card: possible mechanisms with a badge for their
 * likelihood, steps for tonight and the week, and when to see a doctor. The pieces keep no state
 * and render straight from the payload's values. Empty parts give null, so a caller can pass on
 * what a reply holds without checking it first.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Radius, Spacing, Typography } from "@/ui";
import type { ConsultCareAdvice, ConsultMechanism } from "../payload/payloadTypes";
import { hasRenderableCare } from "../renderable";
import { consultStyles } from "./consultStyles";

function Mechanism({ title, detail, confidence }: ConsultMechanism) {
  // Any confidence other than "likely" gets the cautious badge "待确认", so an unknown value never
  // looks more certain than it is.
  const isLikely = confidence === "likely";
  return (
    <View style={styles.mechanism}>
      <View style={[styles.badge, isLikely && styles.likely]}>
        <AppText style={[consultStyles.caption, isLikely && styles.likelyText]}>
          {isLikely ? "较可能" : "待确认"}
        </AppText>
      </View>
      <View style={styles.texts}>
        {title ? <AppText style={styles.title}>{title}</AppText> : null}
        {detail ? <AppText style={consultStyles.muted}>{detail}</AppText> : null}
      </View>
    </View>
  );
}

/**
 * Title and detail together form the key, so two mechanisms may share a title; entries equal in
 * both would clash.
 */
export const Mechanisms = ({ items }: { items: readonly ConsultMechanism[] }) =>
  items.map((item) => <Mechanism key={item.title + item.detail} {...item} />);

function Steps({ label, items }: { label: string; items: readonly string[] }) {
  // Without this an empty list would leave its label standing alone.
  if (!items.length) return null;
  return (
    <View style={styles.steps}>
      <AppText style={consultStyles.label}>{label}</AppText>
      {items.map((item) => (
        <AppText key={item} style={consultStyles.item}>
          · {item}
        </AppText>
      ))}
    </View>
  );
}

/**
 * Each list drops out by itself: with steps for tonight only, "本周观察" doesn't appear.
 */
export const PlanSteps = ({ tonight, thisWeek }: { tonight: readonly string[]; thisWeek: readonly string[] }) => (
  <>
    <Steps label="今晚" items={tonight} />
    <Steps label="本周观察" items={thisWeek} />
  </>
);

export function CareAdvice({ care }: { care: ConsultCareAdvice | undefined }) {
  // The first test covers a reply without care and narrows the type for the second, which decides
  // whether the content is worth a box.
  if (!care || !hasRenderableCare(care)) return null;
  return (
    <View style={styles.care}>
      <AppText style={styles.careTitle}>何时就医</AppText>
      <AppText style={consultStyles.item}>
        {care.department} · {care.when}
      </AppText>
    </View>
  );
}

/**
 * May stand below the components, as they read it only when rendering, after the module has
 * loaded.
 */
const styles = StyleSheet.create({
  mechanism: { flexDirection: "row", alignItems: "flex-start", gap: Spacing.sm },
  badge: {
    marginTop: 2,
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: Radius.tag,
    backgroundColor: Colors.bg.card3,
  },
  likely: { backgroundColor: Colors.brand.primaryGlowStrong },
  likelyText: { color: Colors.brand.primaryLight },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...Typography.styles.secondary, fontWeight: "600", color: Colors.text.primary },
  steps: { gap: Spacing.xs },
  care: {
    gap: Spacing.xs,
    padding: Spacing.md,
    borderRadius: Radius.input,
    backgroundColor: Colors.brand.secondaryGlow,
  },
  careTitle: { ...Typography.styles.secondary, fontWeight: "600", color: Colors.brand.secondary },
});
