/*
 * Draws a row of nights as circles holding their scores, each with its day and, if given, its
 * weekday. The score picks the colour, which other code can reuse through scoreColor. Nights
 * without a record are dashed and muted.
 */
import { StyleSheet, View } from "react-native";
import { AppText, BorderColor, Colors, Figure, Radius, Spacing, Typography } from "@/ui";

/**
 * The date is the React key of the cell, so it may occur only once in a row.
 */
export interface WeekCell {
  /** MM-DD */
  date: string;
  weekday?: string;
  score?: number;
  /**
   * Kept apart from the score: a night can have a record but no score, and then shows "·" where a
   * night without a record shows "—". A score of 0 is shown as 0.
   */
  hasData: boolean;
}

/** Only a measured score is judged by its colour. */
export function scoreColor(score: number | undefined): string {
  if (score === undefined) return Colors.brand.primaryLight;
  // So 80 is a success, 79 and 65 get the plain brand colour, and 64 is a warning.
  if (score >= 80) return Colors.semantic.success;
  return score >= 65 ? Colors.brand.primaryLight : Colors.semantic.warning;
}

/** Seven nights side by side. */
export function WeekCells({ cells }: { cells: readonly WeekCell[] }) {
  return (
    <View style={styles.row}>
      {cells.map(({ date, weekday, score, hasData }) => {
        const color = scoreColor(score);
        // The added 33 is the alpha part of an eight-digit hex colour, about 20 percent. It works
        // only as long as the colours are written as six-digit hex.
        const filled = { borderColor: color, backgroundColor: `${color}33` };
        return (
          <Figure
            key={date}
            label={`${Number(date.slice(-2))}日${hasData ? (score ?? "没有评分") : "没有记录"}`}
            style={styles.cell}
          >
            <View style={[styles.circle, hasData ? filled : styles.empty]}>
              <AppText style={[styles.score, { color: hasData ? color : Colors.text.muted }]}>
                {hasData ? (score ?? "·") : "—"}
              </AppText>
            </View>
            {weekday ? <AppText style={styles.day}>{weekday}</AppText> : null}
            <AppText style={styles.day}>{Number(date.slice(-2))}日</AppText>
          </Figure>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", flexWrap: "wrap", rowGap: Spacing.sm },
  cell: { flexGrow: 1, minWidth: 38, alignItems: "center", gap: 2 },
  circle: {
    minWidth: 32,
    minHeight: 32,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1.5,
    borderRadius: Radius.pill,
  },
  empty: { borderStyle: "dashed", borderColor: BorderColor.interactive },
  score: { ...Typography.styles.caption, fontWeight: "600" },
  day: { ...Typography.styles.caption, color: Colors.text.muted },
});
