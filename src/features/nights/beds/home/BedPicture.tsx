import { useState } from "react";
import { Image, type ImageSourcePropType, type LayoutChangeEvent, StyleSheet, View } from "react-native";
import Svg, { Circle, Line } from "react-native-svg";
import { AppText, Borders, Colors, Radius, Spacing, Typography, useReadingWindow } from "@/ui";
import { LinkBox } from "./LinkBox";
import { PulseRings } from "./PulseRings";
import type { BedHomeProps, PhotoMarker, ReadingChip } from "./types";

/** How far the readings stand from the picture's edge. */
const CHIP_EDGE = 8;
const LINE_EDGE = 18;
export const CHIP_HEIGHT = 68;

export interface BoxSize {
  w: number;
  h: number;
}

interface Props extends Pick<BedHomeProps, "online" | "connecting" | "stale" | "firmware"> {
  picture: ImageSourcePropType;
  /** What the picture shows, for screen readers. */
  name: string;
  /** A fixed height, or the width's share of it. */
  shape: { height: number } | { aspectRatio: number };
  markers: readonly PhotoMarker[];
  chips: Readonly<Record<string, ReadingChip>>;
  /** The marker that matters now. */
  focus: string;
  rings: readonly { x: number; y: number; active: boolean }[];
  topsOf: (height: number) => ReadonlyMap<string, number>;
}

interface ChipProps {
  chip: ReadingChip;
  isFocused: boolean;
  online: boolean;
}

function ChipTexts({ chip: { label, value, note }, isFocused, online }: ChipProps) {
  return (
    <>
      <AppText style={styles.label}>{label}</AppText>
      <AppText style={[styles.value, !online && styles.old]}>{value}</AppText>
      {isFocused ? <AppText style={styles.note}>{note}</AppText> : null}
    </>
  );
}

/** The lines from each reading to the place that it is of. */
function Leaders({ markers, focus, size: { w, h } }: Pick<Props, "markers" | "focus"> & { size: BoxSize }) {
  return (
    <Svg width={w} height={h} style={styles.overlay}>
      {markers.map(({ id, x, y, side }) => {
        const isFocused = id === focus;
        return (
          <Line
            key={id}
            x1={x * w}
            y1={y * h}
            x2={side === "left" ? LINE_EDGE : w - LINE_EDGE}
            y2={y * h}
            stroke={isFocused ? Colors.brand.primaryLight : "rgba(255,255,255,0.28)"}
            strokeWidth={isFocused ? 1.2 : 0.7}
          />
        );
      })}
      {markers.map(({ id, x, y }) => {
        const isFocused = id === focus;
        const fill = isFocused ? Colors.brand.primaryLight : Colors.text.secondary;
        return <Circle key={id} cx={x * w} cy={y * h} r={isFocused ? 4.5 : 3.2} fill={fill} />;
      })}
    </Svg>
  );
}

/** The bed with its readings at their places; with large texts or on narrow phones they stand below it. */
export function BedPicture(props: Props) {
  const { picture, name, shape, markers, chips, focus, rings, topsOf, ...link } = props;
  const { width, readingScale } = useReadingWindow();
  const isStacked = readingScale >= 1.2 || width < 360;
  const [size, setSize] = useState<BoxSize>({ w: 0, h: "height" in shape ? shape.height : 0 });
  const online = link.online ?? false;
  const isPlaced = size.w > 0;
  const shown = markers.filter(({ id }) => chips[id]?.label);
  const tops = topsOf(size.h);

  function measure({ nativeEvent: { layout } }: LayoutChangeEvent) {
    if (layout.width > 0) setSize({ w: layout.width, h: layout.height });
  }
  return (
    <>
      <View style={[styles.box, shape]} onLayout={measure}>
        <Image source={picture} aria-label={name} resizeMode="cover" fadeDuration={0} style={styles.picture} />
        {isPlaced ? (
          <View aria-hidden style={styles.overlay}>
            {rings.map(({ x, y, active }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: each ring keeps its place
              <PulseRings key={index} left={x * size.w} top={y * size.h} active={active && online} />
            ))}
            <Leaders markers={markers} focus={focus} size={size} />
          </View>
        ) : null}
        {isStacked ? null : (
          <View style={styles.overlay}>
            <View style={[styles.glass, styles.link]}>
              <LinkBox {...link} />
            </View>
            {shown.map(({ id, side }) => (
              <View
                key={id}
                style={[
                  styles.glass,
                  styles.chip,
                  side === "left" ? styles.left : styles.right,
                  { top: tops.get(id) ?? CHIP_EDGE },
                  id === focus && styles.focused,
                ]}
              >
                <ChipTexts chip={chips[id]!} isFocused={id === focus} online={online} />
              </View>
            ))}
          </View>
        )}
      </View>
      {isStacked ? (
        <View style={styles.list}>
          <View style={styles.card}>
            <LinkBox {...link} />
          </View>
          {shown.map(({ id }) => (
            <View key={id} style={[styles.card, id === focus && styles.focused]}>
              <ChipTexts chip={chips[id]!} isFocused={id === focus} online={online} />
            </View>
          ))}
        </View>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  box: { width: "100%", overflow: "hidden", borderRadius: Radius.modal, backgroundColor: Colors.bg.deep },
  picture: { width: "100%", height: "100%" },
  overlay: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
  glass: {
    position: "absolute",
    paddingHorizontal: Spacing.sm,
    paddingVertical: 3,
    borderRadius: 10,
    backgroundColor: "rgba(16,20,36,0.84)",
    ...Borders.chip,
  },
  link: { top: 4, left: CHIP_EDGE, paddingLeft: 4 },
  chip: { maxWidth: "31%" },
  left: { left: CHIP_EDGE },
  right: { right: CHIP_EDGE, alignItems: "flex-end" },
  focused: { borderWidth: 1, borderColor: Colors.brand.primaryLight },
  label: { ...Typography.styles.caption, color: Colors.text.secondary },
  value: { ...Typography.styles.secondaryAction, color: Colors.text.primary, fontVariant: ["tabular-nums"] },
  old: { color: Colors.text.muted },
  note: { ...Typography.styles.caption, color: Colors.brand.primaryLight },
  list: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  card: {
    flexGrow: 1,
    minWidth: "45%",
    padding: Spacing.md,
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.card,
    ...Borders.card,
  },
});
