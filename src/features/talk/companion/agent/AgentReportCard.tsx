/*
 * Turns a report, given as a title and a list of typed sections, into one card. AgentReportCard
 * keeps the order of the sections and hands each to Section, which picks the drawing by its type;
 * tables go on to AgentTable.
 */
import type { ReactElement } from "react";
import { StyleSheet, View } from "react-native";
import type { ReportSection } from "@/features/talk/agent/agentTypes";
import { AppText, Colors, Radius, Spacing, Typography } from "@/ui";
import { AgentTable } from "./AgentTable";
import { cardStyles } from "./cardStyles";

/** Says what it answers, so that the compiler names a type of section which isn't drawn. */
function Section({ section }: { section: ReportSection }): ReactElement | ReactElement[] {
  switch (section.type) {
    case "heading":
      return (
        <AppText role="heading" style={cardStyles.heading}>
          {section.text}
        </AppText>
      );
    case "paragraph":
      return <AppText style={cardStyles.body}>{section.text}</AppText>;
    case "bullets":
      // Returns a bare array, so each bullet is a direct child of the card like any paragraph. The
      // text is the key, so bullets within one section should differ; the same holds for the
      // labels of metrics.
      return section.items.map((item) => (
        <AppText key={item} style={cardStyles.body}>
          · {item}
        </AppText>
      ));
    case "metrics":
      return (
        <View style={styles.grid}>
          {section.items.map(({ label, value }) => (
            <View key={label} style={styles.metric}>
              <AppText style={styles.value}>{value}</AppText>
              <AppText style={cardStyles.caption}>{label}</AppText>
            </View>
          ))}
        </View>
      );
    case "table":
      // A missing or empty title leaves no blank caption above the table.
      return (
        <View>
          {section.title ? <AppText style={cardStyles.caption}>{section.title}</AppText> : null}
          <AgentTable columns={section.columns} rows={section.rows} />
        </View>
      );
  }
}

export const AgentReportCard = ({ title, sections }: { title: string; sections: ReportSection[] }) => (
  <View style={cardStyles.card}>
    <AppText style={cardStyles.title}>{title}</AppText>
    {sections.map((section, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a report's sections never move
      <Section key={index} section={section} />
    ))}
  </View>
);

/**
 * With a basis of 45% two metrics fit in a row and a third wraps; flexGrow then lets a lone last
 * one fill its row.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  metric: {
    flexGrow: 1,
    flexBasis: "45%",
    padding: Spacing.md,
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.card2,
  },
  value: { ...Typography.styles.metric, color: Colors.text.primary },
});
