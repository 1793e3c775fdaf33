import { useState } from "react";
import { ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import { AppText, BorderColor, Colors, Spacing, Typography, useReadingPreferences } from "@/ui";
import { readingLayoutScale } from "@/ui/reading/readingRules";

interface Props {
  columns: string[];
  rows: string[][];
}

const NARROWEST = 56;
const WIDEST = 180;

/** A text's length in Chinese characters; others take two thirds of the room of one. */
const lengthOf = (text = ""): number =>
  [...text].reduce((length, character) => length + (character > "\u2E7F" ? 1 : 0.7), 0);

function widthOf(texts: (string | undefined)[], scale: number): number {
  const text = Math.max(...texts.map(lengthOf)) * Typography.size.bodySm * scale;
  return Math.min(WIDEST * scale, Math.max(NARROWEST, Math.ceil(text) + Spacing.md));
}

/** The widest column takes more lines before another one goes out of sight; one of a few words a line is too narrow to read. */
const LEAST_OF_WIDEST = 84;
function fitInto(room: number, widths: readonly number[], scale: number): number[] {
  const widest = Math.max(...widths);
  const left = widest - (widths.reduce((sum, width) => sum + width, 0) - room);
  if (left >= widest || left < LEAST_OF_WIDEST * scale) return [...widths];
  const at = widths.indexOf(widest);
  return widths.map((width, column) => (column === at ? left : width));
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

/** One row alone needs no table: each figure stands below its name, and none is out of sight. */
const Figures = ({ columns, row }: { columns: string[]; row: string[] }) => (
  <View style={styles.figures}>
    {columns.map((name, column) => (
      <View key={name}>
        <AppText style={styles.name}>{name}</AppText>
        <AppText style={styles.figure}>{row[column]}</AppText>
      </View>
    ))}
  </View>
);

export function AgentTable({ columns, rows }: Props) {
  const scale = readingLayoutScale(useWindowDimensions().fontScale, useReadingPreferences());
  const [room, setRoom] = useState(Number.POSITIVE_INFINITY);
  const [first] = rows;
  if (first && rows.length === 1) return <Figures columns={columns} row={first} />;
  const wanted = columns.map((head, column) => widthOf([head, ...rows.map((row) => row[column])], scale));
  const widths = fitInto(room, wanted, scale);
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}
    >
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
  figures: { flexDirection: "row", flexWrap: "wrap", columnGap: Spacing.lg, rowGap: Spacing.sm },
  name: { ...Typography.styles.caption, color: Colors.text.muted },
  figure: { ...Typography.styles.secondary, color: Colors.text.primary, fontVariant: ["tabular-nums"] },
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
