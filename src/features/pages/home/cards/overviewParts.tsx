/*
 * Supplies the frame, the row of metrics and the text styles that the overview cards share. The
 * shell puts hills behind its children and gives them a column at least as tall as the card, so
 * that auto margins can push parts downwards. Both components ask for the stacked layout: it
 * removes the house from the picture and turns the metric columns into lines.
 */
import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { AppText, Colors, Spacing, Typography, useStackedLayout } from "@/ui";
import { NightHills } from "../art/NightHills";
import { HomeCardAtmosphere } from "./HomeCardAtmosphere";
import type { Metric } from "./overviewTexts";

interface ShellProps {
  accessibilityLabel: string;
  contentStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
}

export const OverviewCardShell = ({ accessibilityLabel, contentStyle, children }: ShellProps) => (
  <HomeCardAtmosphere
    picture={<NightHills hasHouse={!useStackedLayout()} />}
    accessibilityLabel={accessibilityLabel}
    style={styles.shell}
    contentStyle={[styles.content, contentStyle]}
  >
    {children}
  </HomeCardAtmosphere>
);

/**
 * Labels serve as keys, so they must be unique within one list. In columns the value stands above
 * its label; in stacked lines the label comes first and the value moves to the far side, wrapping
 * below when both don't fit.
 */
export function OverviewMetrics({ metrics }: { metrics: readonly Metric[] }) {
  const isStacked = useStackedLayout();
  return (
    <View style={isStacked ? styles.lines : styles.columns}>
      {metrics.map(({ label, value }) =>
        isStacked ? (
          <View key={label} style={styles.line}>
            <AppText style={styles.label}>{label}</AppText>
            <AppText style={styles.value}>{value}</AppText>
          </View>
        ) : (
          <View key={label} style={styles.column}>
            <AppText style={styles.value}>{value}</AppText>
            <AppText style={styles.label}>{label}</AppText>
          </View>
        ),
      )}
    </View>
  );
}

const { body, bodyMedium, brandBold } = Typography.fontFamily;
export const overviewStyles = StyleSheet.create({
  eyebrow: { ...Typography.styles.secondaryAction, fontFamily: bodyMedium, color: "#C3C9F2" },
  title: { ...Typography.styles.sectionTitle, fontFamily: brandBold, color: Colors.text.primary },
  text: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.secondary },
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
});

/**
 * The content grows to fill the minimum height of 252. Without that growth a short card would
 * leave its free room below the content, and the auto top margins of the metrics would have
 * nothing to take up.
 */
const styles = StyleSheet.create({
  shell: { minHeight: 252, borderTopLeftRadius: 24, borderTopRightRadius: 24 },
  content: { flexGrow: 1, gap: Spacing.md, padding: Spacing.xl, paddingBottom: Spacing.sm },
  columns: { flexDirection: "row", gap: Spacing.lg, marginTop: "auto" },
  column: { flexGrow: 1, flexShrink: 1, gap: 2 },
  lines: { gap: Spacing.sm, marginTop: "auto" },
  line: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: Spacing.md },
  value: {
    ...Typography.styles.rowTitle,
    fontFamily: bodyMedium,
    color: Colors.text.primary,
    fontVariant: ["tabular-nums"],
  },
  label: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.secondary },
});
