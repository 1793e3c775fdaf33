/*
 * Draws the weekly diary averages as a table with one head row and one row for each week. `cells`
 * turns the numbers into text, and `Row` lays out both kinds of row.
 */
import { StyleSheet, View } from "react-native";
import type { CbtiWeeklyRow } from "@/features/mind/cbti/copy/builders";
import { AppText, Borders, Spacing } from "@/ui";
import { sectionStyles } from "./sectionStyles";

/**
 * Same order and number as the array from `cells`. The heads also serve as keys of the columns, so
 * they must differ from each other.
 */
const HEADS = ["", "在床", "睡着", "效率", "入睡"];
/**
 * Only null becomes a dash; a measured 0 is written.
 */
const shown = (value: number | null, write: (value: number) => string) => (value === null ? "—" : write(value));
/**
 * Minutes in, hours out: 450 gives "7.5h".
 */
const hours = (value: number) => `${(value / 60).toFixed(1)}h`;

const cells = ({ week, tibMin, tstMin, sePct, solMin }: CbtiWeeklyRow) => [
  `第 ${week} 周`,
  shown(tibMin, hours),
  shown(tstMin, hours),
  shown(sePct, (value) => `${value}%`),
  shown(solMin, (value) => `${value}分`),
];

/**
 * Column 0 holds the week: it is wider, muted and left without the right alignment of the numbers.
 */
const Row = ({ values, isHead }: { values: string[]; isHead?: boolean }) => (
  <View role="row" style={styles.row}>
    {values.map((value, column) => (
      <View key={HEADS[column]} role={isHead ? "columnheader" : "cell"} style={column ? styles.cell : styles.week}>
        <AppText style={[isHead || !column ? sectionStyles.quiet : sectionStyles.text, column > 0 && styles.end]}>
          {value}
        </AppText>
      </View>
    ))}
  </View>
);

export const WeekTable = ({ rows }: { rows: CbtiWeeklyRow[] }) => (
  <View role="table" aria-label="日记趋势">
    <Row values={HEADS} isHead />
    {rows.map((row) => (
      <Row key={row.week} values={cells(row)} />
    ))}
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: "row", paddingVertical: Spacing.sm, ...Borders.dividerBottom },
  week: { flex: 1.3 },
  cell: { flex: 1 },
  end: { textAlign: "right", fontVariant: ["tabular-nums"] },
});
