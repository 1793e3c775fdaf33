import { Circle, Ellipse, G, Path, Rect } from "react-native-svg";
import { Moon } from "./dayScenes";
import type { Brush } from "./palettes";

/** A door stands ajar, with light behind it. */
export const Chapter7 = ({ light, body, glow, accent, bottom }: Brush) => (
  <>
    <Ellipse cx={84} cy={58} rx={56} ry={50} fill={light} />
    <Path d="M56 82V32Q56 11 80 11T104 32V82Z" fill={body} />
    <Path d="M62 82V33Q62 17 80 17T98 33V82Z" fill={bottom} />
    <Path d="M74 82V18Q98 14 98 33V82Z" fill={glow} opacity={0.78} />
    <Path d="M74 82H98L126 92H66Z" fill={glow} opacity={0.34} />
    <G stroke={bottom} strokeWidth={1.2} strokeLinecap="round" opacity={0.4}>
      <Path d="M84 24 92 36M82 38 94 56M82 58 92 72" />
    </G>
    <Path d="M62 82V33Q62 20 72 18L80 27V89Z" fill={accent} />
    <Circle cx={75.5} cy={57} r={1.9} fill={bottom} />
    <Path d="M18 82H56M104 82H142" stroke={accent} strokeWidth={1.4} strokeLinecap="round" opacity={0.7} />
  </>
);

/** What weighed on the day bursts in a jar. */
export const Pressure = ({ light, body, tinted, glow, foreground, accent, bottom }: Brush) => (
  <>
    <Circle cx={80} cy={52} r={44} fill={light} />
    <Ellipse cx={80} cy={84} rx={34} ry={4} fill={bottom} opacity={0.8} />
    <Path d="M64 30H96V36Q108 42 108 54V74Q108 83 99 83H61Q52 83 52 74V54Q52 42 64 36Z" fill={body} opacity={0.42} />
    <Path d="M52 62Q66 56 80 62T108 61V74Q108 83 99 83H61Q52 83 52 74Z" fill={tinted} />
    <Rect x={61} y={24} width={38} height={8} rx={3} fill={foreground} opacity={0.9} />
    <Path d="M59 52Q59 45 66 42" stroke={foreground} strokeWidth={2} strokeLinecap="round" fill="none" opacity={0.8} />
    <Path d="M80 48 83 56 91 57 85 62 87 70 80 66 73 70 75 62 69 57 77 56Z" fill={glow} />
    <G stroke={accent} strokeWidth={2.2} strokeLinecap="round">
      <Path d="M40 34 31 27M120 34 129 27M38 56H27M122 56H133" />
    </G>
  </>
);

/** Sleep lets something grow. */
export const Garden = ({ light, body, glow, accent, bottom }: Brush) => (
  <>
    <Circle cx={80} cy={30} r={38} fill={light} />
    <Path d="M0 70Q34 58 74 68T160 64V92H0Z" fill={body} />
    <Path d="M0 82Q50 72 100 80T160 78V92H0Z" fill={bottom} opacity={0.7} />
    <Path
      d="M80 74Q76 54 80 30M79 58Q66 54 58 42M79 50Q94 48 102 36"
      stroke={accent}
      strokeWidth={2.2}
      strokeLinecap="round"
      fill="none"
    />
    <Path d="M58 42Q44 42 40 30 56 28 58 42Z" fill={accent} />
    <Path d="M102 36Q104 22 118 20 120 34 102 36Z" fill={accent} opacity={0.8} />
    <Path d="M80 33Q68 28 72 15 77 18 80 12 83 18 88 15 92 28 80 33Z" fill={glow} />
    <G fill={glow}>
      <Circle cx={30} cy={60} r={1.3} opacity={0.8} />
      <Circle cx={126} cy={54} r={1.5} opacity={0.7} />
      <Circle cx={112} cy={62} r={1} opacity={0.6} />
    </G>
  </>
);

/** Two look out of one mirror. */
export const Standin = ({ light, body, tinted, glow, foreground, accent, bottom }: Brush) => (
  <>
    <Ellipse cx={80} cy={46} rx={56} ry={46} fill={light} opacity={0.7} />
    <Ellipse cx={80} cy={46} rx={33} ry={41} fill={body} />
    <Ellipse cx={80} cy={46} rx={29} ry={37} fill={bottom} />
    <G opacity={0.5}>
      <Circle cx={91} cy={38} r={7.5} fill={glow} />
      <Path d="M77 74Q77 50 91 50T105 70Q98 80 86 82Z" fill={glow} />
    </G>
    <Circle cx={71} cy={40} r={8.5} fill={foreground} />
    <Path d="M55 70Q56 53 71 53T87 76Q84 83 76 83 62 81 55 70Z" fill={tinted} />
    <Path d="M58 24Q64 14 74 11" stroke={accent} strokeWidth={1.8} strokeLinecap="round" fill="none" opacity={0.8} />
  </>
);

/** Written down before it fades. */
export const DreamRecord = ({ light, body, tinted, glow, foreground, accent, bottom }: Brush) => (
  <>
    <Circle cx={106} cy={28} r={38} fill={light} />
    <Path
      d="M86 32Q84 22 95 22 100 12 111 18 122 15 124 25 134 26 131 34 128 38 120 37H94Q87 38 86 32Z"
      fill={glow}
      opacity={0.42}
    />
    <Ellipse cx={76} cy={84} rx={52} ry={4} fill={bottom} opacity={0.7} />
    <Path d="M74 48Q54 40 28 46L22 78Q52 73 74 82Z" fill={foreground} opacity={0.92} />
    <Path d="M74 48Q94 40 120 46L126 78Q96 73 74 82Z" fill={body} />
    <Path d="M74 48V82" stroke={accent} strokeWidth={1.4} />
    <Path
      d="M34 54Q40 49 45 54T56 55 66 57M32 63Q39 58 45 63T58 64M31 71Q37 67 43 71"
      stroke={accent}
      strokeWidth={1.5}
      strokeLinecap="round"
      fill="none"
    />
    <Path d="M92 68 118 42 123 47 97 73 90 75Z" fill={glow} />
    <Path d="M84 60H92" stroke={tinted} strokeWidth={1.5} strokeLinecap="round" />
  </>
);

/** A dream's pictures are joined like stars. */
export const DreamInterpret = ({ light, tinted, glow, foreground, accent, body }: Brush) => (
  <>
    <Circle cx={84} cy={44} r={46} fill={light} opacity={0.75} />
    <Path
      d="M30 66 52 38 78 54 104 24 132 44"
      stroke={accent}
      strokeWidth={1.3}
      strokeLinejoin="round"
      fill="none"
      opacity={0.8}
    />
    <Path d="M78 54 92 78 132 44" stroke={accent} strokeWidth={1} strokeLinejoin="round" fill="none" opacity={0.4} />
    <Circle cx={78} cy={54} r={15} fill={tinted} opacity={0.5} />
    <Moon x={80} y={53} r={8} fill={glow} />
    <G fill={foreground}>
      <Circle cx={30} cy={66} r={3} />
      <Circle cx={52} cy={38} r={4} />
      <Circle cx={104} cy={24} r={4.6} />
      <Circle cx={132} cy={44} r={3.4} />
      <Circle cx={92} cy={78} r={2.6} />
    </G>
    <Circle cx={104} cy={24} r={9} fill={body} opacity={0.3} />
  </>
);
