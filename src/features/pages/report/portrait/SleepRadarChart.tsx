/*
 * Draws up to six values as a radar chart in SVG. A single function, place, turns an axis and a
 * distance into a point, and the spokes, the names, the dots and the outline all use it, so they
 * stay in line with each other. Later elements cover earlier ones, which is why the grid comes
 * first and the text in the middle last.
 */
import Svg, { Circle, Defs, Line, LinearGradient, Path, Stop, Text } from "react-native-svg";
import { SLEEP_RADAR_LABELS } from "@/features/nights/sleepWording/sleepRadar";
import { Colors, Figure, Typography } from "@/ui";

/**
 * The lengths below are meant for this size and grow with it: at a size of 110 the scale is 0.5
 * and the radius 40. Letters and strokes keep their own size.
 */
const BASE = 220;
const RADIUS = 80;
const LABEL_OFFSET = 18;
/** What is written beside the ring stays clear of it. */
const ASIDE = 4;
/**
 * Shares of the radius; the last ring is the edge, where a value of 1 lies.
 */
const RINGS = [0.33, 0.66, 1];

interface Props {
  /** From 0 to 1, in the order of the labels; null has no point. */
  values: readonly (number | null)[];
  centerLabel?: string;
  size?: number;
}

export function SleepRadarChart({ values, centerLabel = "睡眠画像", size = BASE }: Props) {
  const scale = size / BASE;
  const [center, radius] = [size / 2, RADIUS * scale];
  // Axis 0 points straight up, because -90 degrees is the top where y grows downwards, and the
  // others follow clockwise: axis 1 lies at -30 degrees, to the upper right. The step of 60
  // degrees closes the circle with six labels only.
  const place = (axis: number, distance: number) => {
    const angle = ((60 * axis - 90) * Math.PI) / 180;
    return { x: center + distance * Math.cos(angle), y: center + distance * Math.sin(angle) };
  };
  // Values are matched to labels by position, so a list of another length can't be assigned and no
  // point is drawn from it. The grid and the names remain, and the figure is then described by its
  // middle label.
  const isWhole = values.length === SLEEP_RADAR_LABELS.length;
  const measured = SLEEP_RADAR_LABELS.flatMap((label, axis) => {
    const value = isWhole ? (values[axis] ?? null) : null;
    // Held between 0 and 1 to keep the point inside the outer ring: 1.4 is drawn on the edge and
    // -0.2 in the middle.
    return value === null ? [] : [{ label, value, ...place(axis, Math.max(0, Math.min(1, value)) * radius) }];
  });
  // The first point moves the pen and the rest draw lines. An axis without a value is skipped, so
  // its neighbours are joined directly. With no point at all the string is empty and the path is
  // left out.
  const outline = measured.map(({ x, y }, index) => `${index ? "L" : "M"}${x} ${y}`).join(" ");
  const told = measured.map(({ label, value }) => `${label} ${Math.round(value * 100)}%`);
  // Shared by two copies of the same text: a thick stroke in the card's colour clears the ground,
  // and the letters are drawn over it.
  const middle = { x: center, y: center + 4, textAnchor: "middle", fontSize: 12, fontWeight: "600" } as const;
  return (
    <Figure label={isWhole ? told.join("，") : centerLabel}>
      <Svg width={size} height={size}>
        <Defs>
          <LinearGradient id="radar" x1="0" y1="0" x2="0" y2="1">
            <Stop offset="0" stopColor={Colors.brand.primary} stopOpacity={0.28} />
            <Stop offset="1" stopColor={Colors.brand.primary} stopOpacity={0.06} />
          </LinearGradient>
        </Defs>
        {RINGS.map((ring) => (
          <Circle key={ring} cx={center} cy={center} r={ring * radius} stroke="#fff" strokeOpacity={0.08} fill="none" />
        ))}
        {SLEEP_RADAR_LABELS.map((label, axis) => {
          // Names on the right move 4 further right and those on the left 4 further left. Rounding
          // first keeps a tiny remainder of the cosine from counting as a side, so the names at
          // the top and bottom stay centred.
          const [end, text] = [place(axis, radius), place(axis, radius + LABEL_OFFSET * scale)];
          return [
            <Line key={label} x1={center} y1={center} x2={end.x} y2={end.y} stroke="#fff" strokeOpacity={0.08} />,
            <Text
              key={`${label} name`}
              x={text.x + ASIDE * Math.sign(Math.round(text.x - center))}
              y={text.y + 4}
              textAnchor="middle"
              fontSize={10}
              fontFamily={Typography.fontFamily.body}
              fill={Colors.text.muted}
            >
              {label}
            </Text>,
          ];
        })}
        {outline ? (
          <Path
            d={`${outline} Z`}
            fill="url(#radar)"
            stroke={Colors.brand.primary}
            strokeOpacity={0.65}
            strokeWidth={1.5}
          />
        ) : null}
        {measured.map(({ label, x, y }) => (
          <Circle key={label} cx={x} cy={y} r={3} fill={Colors.brand.primaryLight} opacity={0.85} />
        ))}
        {/* An axis without a value lets the outline run through the middle. */}
        <Text {...middle} stroke={Colors.bg.card} strokeWidth={6} strokeLinejoin="round">
          {centerLabel}
        </Text>
        <Text {...middle} fill={Colors.text.muted}>
          {centerLabel}
        </Text>
      </Svg>
    </Figure>
  );
}
