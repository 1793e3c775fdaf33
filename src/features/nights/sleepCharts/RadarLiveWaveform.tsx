/*
 * Draws live sensor samples as one line in a fixed range of values, with their spread beside the
 * title. Samples are spread evenly over the width by their index, not by time. With fewer than two
 * of them a waiting text takes the place of the drawing.
 */
import { StyleSheet, View } from "react-native";
import { Polyline } from "react-native-svg";
import { AppText, Colors, Spacing, Typography } from "@/ui";
import { Drawing, level, place } from "./Drawing";

interface WaveProps {
  title: string;
  samples: readonly number[];
  color: string;
  hint?: string;
  yMin?: number;
  yMax?: number;
}

/** What a sensor feels just now. */
export function RadarLiveWaveform({ title, samples, color, hint, yMin = 0, yMax = 255 }: WaveProps) {
  const scale = { low: yMin, high: yMax, height: 80 };
  // Taken from the raw samples, before they are clamped. For no samples it is -Infinity, which
  // stays hidden because the text needs two.
  const spread = Math.max(...samples) - Math.min(...samples);
  const line = samples
    .map((sample, index) => {
      // Keeps outliers inside the drawing: by default 300 becomes 255, at y 12.
      const value = Math.max(yMin, Math.min(yMax, sample));
      return `${place(index, samples.length)},${level(value, scale)}`;
    })
    .join(" ");
  return (
    <View style={styles.gap}>
      <View style={styles.head}>
        <AppText style={[styles.note, { color }]}>{title}</AppText>
        {samples.length > 1 ? <AppText style={styles.note}>{`波动 ${Math.round(spread)}`}</AppText> : null}
      </View>
      {hint ? <AppText style={styles.note}>{hint}</AppText> : null}
      {samples.length > 1 ? (
        <Drawing height={scale.height} label={`${title}波形`}>
          <Polyline points={line} stroke={color} strokeWidth={1.5} fill="none" />
        </Drawing>
      ) : (
        <AppText style={styles.note}>等待波形数据…</AppText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  gap: { gap: Spacing.xs },
  head: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: Spacing.sm },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
