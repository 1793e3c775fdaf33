/*
 * Small building blocks that the radar's live, status and report views put together: a link
 * banner, an alarm line, a titled card, tiles of readings and the text of a rate. They hold no
 * state and fetch nothing; each draws what it is handed. Missing values are settled here, so
 * callers can pass null on: an alarm without text draws nothing, and a rate without a value turns
 * into "--".
 */
import type { ComponentProps, ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, Colors, GradientCard, h5Styles, LiveText, Radius, Spacing, Typography } from "@/ui";

/** The first line of a radar's page: is it there? */
export function LinkBanner({ isUp, title, detail }: { isUp: boolean; title: string; detail: string }) {
  // The suffix 1F below is an alpha byte, 31 of 255 or about 12%, so both colours have to be
  // six-digit hex strings.
  const color = isUp ? Colors.semantic.success : Colors.semantic.warning;
  return (
    <View style={[styles.banner, { backgroundColor: `${color}1F` }]}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <View style={styles.texts}>
        <LiveText standing style={styles.text}>
          {title}
        </LiveText>
        <AppText style={styles.note}>{detail}</AppText>
      </View>
    </View>
  );
}

export function Alarm({ text }: { text: string | null }) {
  // Null and an empty text both leave no box behind, so the result of a label lookup can be passed
  // straight in.
  if (!text) return null;
  return (
    <View style={[styles.banner, { backgroundColor: Colors.semantic.warningGlow }]}>
      <LiveText urgent style={[styles.text, styles.alarm]}>
        {text}
      </LiveText>
    </View>
  );
}

interface SectionProps {
  /** The colour tells what it is about. */
  variant: ComponentProps<typeof GradientCard>["variant"];
  title: string;
  /**
   * When it is left out or empty, no line is drawn for it.
   */
  subtitle?: string;
  children: ReactNode;
}

/** One part of a night's report. */
export const Section = ({ variant, title, subtitle, children }: SectionProps) => (
  <GradientCard variant={variant} style={styles.section}>
    <View>
      <AppText role="heading" style={h5Styles.cardTitle}>
        {title}
      </AppText>
      {subtitle ? <AppText style={styles.note}>{subtitle}</AppText> : null}
    </View>
    {children}
  </GradientCard>
);

/**
 * The label doubles as the React key, so the labels of one call have to differ.
 */
export function Readings({ readings }: { readings: readonly { label: string; value: string }[] }) {
  return (
    <View style={styles.readings}>
      {readings.map(({ label, value }) => (
        <GradientCard key={label} variant="moonlight" style={styles.reading}>
          <AppText style={styles.note}>{label}</AppText>
          <AppText style={styles.value}>{value}</AppText>
        </GradientCard>
      ))}
    </View>
  );
}

/**
 * Zero counts as no measurement, like null and undefined: 61.6 gives "62 bpm", 0 gives "--".
 */
export const rateText = (rate: number | null | undefined, unit: string) =>
  rate ? `${Math.round(rate)} ${unit}` : "--";

/**
 * A reading tile starts at 130 wide, grows to share its row, and wraps to the next row when there
 * is no room.
 */
const styles = StyleSheet.create({
  banner: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    padding: Spacing.md,
    borderRadius: Radius.card,
  },
  section: { gap: Spacing.md },
  dot: { width: 10, height: 10, borderRadius: 5 },
  texts: { flex: 1 },
  text: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  alarm: { color: Colors.semantic.warning },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
  readings: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.md },
  reading: { flexGrow: 1, flexBasis: 130, gap: Spacing.xs },
  value: { ...Typography.styles.metric, color: Colors.text.primary },
});
