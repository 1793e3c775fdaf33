import { ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import { AppText, BorderColor, Colors, Spacing, Typography, useReadingPreferences } from "@/ui";
import { readingLayoutScale } from "@/ui/reading/readingRules";

interface Props {
  columns: string[];
  rows: string[][];
}

const NARROWEST = 56;
const WIDEST = 180;

/** In Chinese characters; others take little more than half the room of one. */
const lengthOf = (text = ""): number =>
  [...text].reduce((length, character) => length + (character > "\u2E7F" ? 1 : 0.62), 0);

function widthOf(texts: (string | undefined)[], scale: number): number {
  const text = Math.max(...texts.map(lengthOf)) * Typography.size.bodySm * scale;
  return Math.min(WIDEST * scale, Math.max(NARROWEST, Math.ceil(text) + Spacing.md));
}

const Cells = ({ texts, widths, isHead }: { texts: string[]; widths: number[]; isHead?: boolean }) => (
  <View style={[styles.row, !isHead && styles.line]} role="row">
    {texts.map((text, column) => (
      <AppText
        // biome-ignore lint/suspicious/noArrayIndexKey: cells have no other identity
        key={column}
        style={[styles.cell, { width: widths[column] }, isHead && styles.head]}
        role={isHead ? "columnheader" : "cell"}
      >
        {text}
      </AppText>
    ))}
  </View>
);

export function AgentTable({ columns, rows }: Props) {
  const scale = readingLayoutScale(useWindowDimensions().fontScale, useReadingPreferences());
  const widths = columns.map((head, column) => widthOf([head, ...rows.map((row) => row[column])], scale));
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false}>
      <View role="table">
        <Cells texts={columns} widths={widths} isHead />
        {rows.map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two nights may read the same
          <Cells key={index} texts={row} widths={widths} />
        ))}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", paddingVertical: Spacing.sm },
  line: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: BorderColor.interactive },
  cell: {
    ...Typography.styles.secondary,
    minWidth: NARROWEST,
    paddingRight: Spacing.md,
    color: Colors.text.primary,
  },
  head: { ...Typography.styles.caption, fontWeight: "600", color: Colors.text.muted },
});
