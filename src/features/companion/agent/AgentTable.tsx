/*
 * Draws a small text table that scrolls sideways when it is wider than the screen. `AgentTable`
 * sends the column titles and then the rows through the same `Cells`, so head and body share one
 * layout. Columns line up because all cells have the same fixed width, whatever their text.
 */
import { ScrollView, StyleSheet, View } from "react-native";
import { AppText, BorderColor, Colors, Spacing, Typography } from "@/ui";

interface Props {
  columns: string[];
  rows: string[][];
}

/**
 * The separator is the top border of a body row, so the head has none and nothing closes the table
 * below its last row.
 */
const Cells = ({ texts, isHead }: { texts: string[]; isHead?: boolean }) => (
  <View style={[styles.row, !isHead && styles.line]} role="row">
    {texts.map((text, column) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: cells have no other identity
      <AppText key={column} style={[styles.cell, isHead && styles.head]} role={isHead ? "columnheader" : "cell"}>
        {text}
      </AppText>
    ))}
  </View>
);

export const AgentTable = ({ columns, rows }: Props) => (
  <ScrollView horizontal showsHorizontalScrollIndicator={false}>
    <View role="table">
      <Cells texts={columns} isHead />
      {rows.map((row, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two nights may read the same
        <Cells key={index} texts={row} />
      ))}
    </View>
  </ScrollView>
);

/**
 * With cells 68 wide, three columns take 204 units.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", paddingVertical: Spacing.sm },
  line: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: BorderColor.interactive },
  cell: {
    ...Typography.styles.secondary,
    width: 68,
    minWidth: 56,
    paddingRight: Spacing.sm,
    color: Colors.text.primary,
  },
  head: { ...Typography.styles.caption, fontWeight: "600", color: Colors.text.muted },
});
