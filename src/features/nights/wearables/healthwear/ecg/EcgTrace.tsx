/*
 * Draws the ECG line over a fixed grid, with a title and a count of samples above it. The samples
 * live in a `WaveStore` outside React, and each component subscribes to just the part it needs, so
 * a packet redraws the line and the count but not the grid. While live, the line also glides on
 * between packets, frame by frame.
 */
import { useEffect, useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { G, Line, Path } from "react-native-svg";
import { AppText, Colors, Radius, Spacing, Typography } from "@/ui";
import { TEAL } from "./looks";
import { HEIGHT, lineOf, shiftAt, type WaveStore, WIDTH } from "./wave";

const [ROWS, COLUMNS] = [8, 12];

/**
 * Shared by the grid and the line, so both use the same coordinates. Without a kept aspect ratio
 * the drawing stretches to the full width.
 */
const surface = {
  width: "100%",
  height: HEIGHT,
  viewBox: `0 0 ${WIDTH} ${HEIGHT}`,
  preserveAspectRatio: "none",
} as const;
/**
 * Gives both edges as well, so 8 rows make 9 lines; the fifth falls exactly on HEIGHT / 2 and is
 * drawn thicker.
 */
const steps = (count: number, length: number) => Array.from({ length: count + 1 }, (_, k) => (k * length) / count);

/** The grid lies under the line, which alone is drawn anew. */
const Grid = () => (
  <Svg {...surface} style={StyleSheet.absoluteFill}>
    {steps(ROWS, HEIGHT).map((y) => (
      <Line key={y} x1={0} x2={WIDTH} y1={y} y2={y} stroke={`${TEAL}33`} strokeWidth={y === HEIGHT / 2 ? 0.9 : 0.55} />
    ))}
    {steps(COLUMNS, WIDTH).map((x) => (
      <Line key={x} x1={x} x2={x} y1={0} y2={HEIGHT} stroke={`${TEAL}33`} strokeWidth={0.55} />
    ))}
  </Svg>
);

interface Props {
  wave: WaveStore;
  /** Packets are coming. */
  isLive: boolean;
}

/** A packet makes a new line; between two of them the same one moves on with each frame. */
function Trace({ wave: store, isLive }: Props) {
  // `store.get` has to return the same object until the samples change, or React would render
  // without end.
  const wave = useSyncExternalStore(store.subscribe, store.get, store.get);
  const [now, setNow] = useState(0);
  useEffect(() => {
    // A finished wave needs no frames: it stands still, with a shift of 0.
    if (!isLive) return;
    let frame = 0;
    const move = () => {
      setNow(Date.now());
      frame = requestAnimationFrame(move);
    };
    frame = requestAnimationFrame(move);
    // `frame` holds the latest request, so this stops the loop when the view goes or the packets
    // end.
    return () => cancelAnimationFrame(frame);
  }, [isLive]);
  return (
    <Svg {...surface}>
      <G transform={[1, 0, 0, 1, isLive ? shiftAt(wave, now) : 0, 0]}>
        <Path d={lineOf(wave)} stroke={TEAL} strokeWidth={1.5} strokeLinejoin="round" fill="none" />
      </G>
    </Svg>
  );
}

/**
 * A component of its own, so that a new count doesn't render the header and the grid again.
 */
function SampleCount({ wave: store }: Pick<Props, "wave">) {
  const { samples } = useSyncExternalStore(store.subscribe, store.get, store.get);
  return <AppText style={styles.count}>{samples.length ? `${samples.length} 显示点` : "等待采样"}</AppText>;
}

/** The heart's own line. Nothing for a report that has none. */
export function EcgTrace({ wave, isLive, hasReport }: Props & { hasReport: boolean }) {
  // The snapshot is a mere boolean, so this component renders again when samples first appear or
  // vanish, not with each packet.
  const hasSamples = useSyncExternalStore(wave.subscribe, () => wave.get().samples.length > 0);
  if (hasReport && !hasSamples) return null;
  const title = isLive ? "实时波形" : hasSamples ? "心电波形" : "波形预览";
  return (
    <View>
      <View style={styles.header}>
        <AppText style={styles.title}>{title}</AppText>
        <SampleCount wave={wave} />
      </View>
      <View style={styles.surface} role="img" aria-label={title}>
        <Grid />
        {hasSamples ? (
          <Trace wave={wave} isLive={isLive} />
        ) : (
          <AppText style={styles.empty}>{isLive ? "等待波形数据…" : "点击下方开始测量"}</AppText>
        )}
      </View>
    </View>
  );
}

/**
 * `overflow` cuts off the line where its shift carries it past the edge.
 */
const styles = StyleSheet.create({
  header: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: Spacing.md },
  title: { ...Typography.styles.secondary, color: Colors.text.secondary },
  count: { ...Typography.styles.secondary, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  surface: {
    height: HEIGHT,
    marginTop: Spacing.xs,
    justifyContent: "center",
    borderRadius: Radius.tag,
    overflow: "hidden",
    backgroundColor: Colors.bg.deep,
  },
  empty: { ...Typography.styles.body, color: Colors.text.muted, textAlign: "center" },
});
