import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { CHAPTER7_BRAND } from "@/features/play/garden/rules/constants";
import { AppText, Colors, H5Lead, PageFrame, Spacing, Typography, useLive } from "@/ui";
import { Chapter7Guide } from "./Chapter7Guide";
import { cueForStep, headingOf, mayGoToBed, withoutHurry } from "./cues";

/** The three beats, up to the one that is under way. */
export const Beats = ({ beat }: { beat: number }) => (
  <View aria-hidden style={styles.beats}>
    {[1, 2, 3].map((number) => (
      <View key={number} style={[styles.beat, number <= beat && styles.reached]} />
    ))}
  </View>
);

/** Steps whose hint is the question; on the others something larger stands below. */
const ASKED = ["mood", "feel"];

interface Props {
  step: string;
  isShown: boolean;
  /** Nothing was smashed on the way. */
  skippedSmash: boolean;
  onClose: () => void;
  /** What leads on stays in sight. */
  footer?: ReactNode;
  children?: ReactNode;
}

/** One question, what Velmo says to it and the way on. */
export function RitualPage({ step, isShown, skippedSmash, onClose, footer, children }: Props) {
  const { beat, kicker, hint } = headingOf(step);
  const isAsked = ASKED.includes(step);
  const worded = useLive(mayGoToBed) ? (text: string) => text : withoutHurry;
  const cue = cueForStep(step);
  const text = worded(skippedSmash ? cue.text.replace("倒完了。", "") : cue.text);
  return (
    <PageFrame eyebrow={kicker} title={CHAPTER7_BRAND} close onBack={onClose} footer={footer}>
      <View style={styles.page}>
        <Beats beat={beat} />
        {isAsked && hint ? <H5Lead>{hint}</H5Lead> : null}
        {hint && !isAsked ? <AppText style={styles.hint}>{worded(hint)}</AppText> : null}
        <Chapter7Guide key={step} cue={{ ...cue, text }} autoSpeak={isShown} />
        {children}
      </View>
    </PageFrame>
  );
}

const styles = StyleSheet.create({
  page: { gap: Spacing.lg },
  beats: { flexDirection: "row", gap: 6 },
  beat: { flex: 1, height: 3, borderRadius: 2, backgroundColor: Colors.bg.card3 },
  reached: { backgroundColor: Colors.brand.primary },
  hint: { ...Typography.styles.secondary, marginBottom: -Spacing.sm, color: Colors.text.secondary },
});
