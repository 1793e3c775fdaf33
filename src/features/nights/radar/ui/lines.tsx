import { StyleSheet, View } from "react-native";
import { Circle } from "react-native-svg";
import { CHART_WIDTH, level, place, type Scale } from "@/features/nights/sleepCharts/Drawing";
import { AppText, Colors, Typography } from "@/ui";
import type { TrendPoint } from "../report/reportTrends";

/** A curve that lies level at every point, and breaks off where there is no value. */
export function curve(values: readonly number[], scale: Scale): string {
  const at = (index: number) => [place(index, values.length), level(values[index] ?? 0, scale)] as const;
  return values
    .flatMap((value, index) => {
      if (Number.isNaN(value)) return [];
      const [x, y] = at(index);
      if (!index || Number.isNaN(values[index - 1])) return [`M${x} ${y}`];
      const [x0, y0] = at(index - 1);
      const middle = (x0 + x) / 2;
      return [`C${(x0 + middle) / 2} ${y0} ${(x + middle) / 2} ${y} ${x} ${y}`];
    })
    .join(" ");
}

interface DotsProps {
  values: readonly number[];
  scale: Scale;
  color: string;
  radius: number;
}

/** A night each; half as large where many stand close. */
export const Dots = ({ values, scale, color, radius }: DotsProps) =>
  values.map((value, index) => (
    <Circle
      // biome-ignore lint/suspicious/noArrayIndexKey: a row of nights
      key={index}
      cx={place(index, values.length)}
      cy={level(value, scale)}
      r={values.length > 14 ? radius / 2 : radius}
      fill={Colors.bg.card}
      stroke={color}
      strokeWidth={radius / 2}
    />
  ));

/** A drawn measurement of 0 is none. */
export const measured = (values: readonly number[]): number[] =>
  values.map((value) => (value > 0 ? value : Number.NaN));

const LABEL_WIDTH = 52;

/** Each below its point; at most `most`, or they run into each other. */
export function Labels({ labels, most = 7 }: { labels: readonly string[]; most?: number }) {
  const step = Math.max(1, Math.ceil(labels.length / most));
  return (
    <View aria-hidden>
      {/* Holds the row open at any text size. */}
      <AppText style={styles.label}> </AppText>
      {labels.map((label, index) =>
        index % step ? null : (
          <AppText
            // biome-ignore lint/suspicious/noArrayIndexKey: a row of points
            key={index}
            style={[styles.label, styles.placed, { left: `${(100 * place(index, labels.length)) / CHART_WIDTH}%` }]}
          >
            {label}
          </AppText>
        ),
      )}
    </View>
  );
}

export const told = (points: readonly TrendPoint[]): string =>
  points.map(({ label, value }) => `${label} ${value || "无"}`).join("，");

const styles = StyleSheet.create({
  label: { ...Typography.styles.caption, color: Colors.text.muted },
  placed: { position: "absolute", width: LABEL_WIDTH, marginLeft: -LABEL_WIDTH / 2, textAlign: "center" },
});
