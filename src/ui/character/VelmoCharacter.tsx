/*
 * Draws Velmo as vector shapes, without motion or state. The expression picks a set of eyes, a
 * mouth and perhaps some extras from one table, and these are laid over a body that is the same
 * for all of them. Coordinates are absolute on the 100 by 100 field, with y growing downwards, and
 * the view box scales the whole to the wanted size.
 */
import type { ReactNode } from "react";
import { type StyleProp, View, type ViewStyle } from "react-native";
import Svg, { Circle, Defs, Ellipse, G, LinearGradient, Path, RadialGradient, Stop } from "react-native-svg";
import { Colors } from "../theme";
import type { CharacterExpression } from "./expression";

const { primary, primaryLight, secondary } = Colors.brand;
const LID = { stroke: "#5A4F7A", fill: "none", strokeLinecap: "round" } as const;
const LIP = { stroke: "#7A6B9E", fill: "none", strokeLinecap: "round" } as const;

/**
 * The path fills a field of 8 by 8, hence the division: size 5.5 scales by 0.6875. Since the
 * translation comes first, x and y are the unscaled top left corner, not the centre. Giving an
 * opacity also changes the colour, from the secondary to the light primary one.
 */
const Star = ({ x, y, size, opacity }: { x: number; y: number; size: number; opacity?: number }) => (
  <Path
    transform={`translate(${x} ${y}) scale(${size / 8})`}
    d="M4 0 5 2.8 8 3.1 5.7 5 6.5 8 4 6.3 1.5 8 2.3 5 0 3.1 3 2.8Z"
    fill={opacity === undefined ? secondary : primaryLight}
    opacity={opacity}
  />
);

/**
 * The light sits right of the centre, by 2 in a large eye and by 1 in a small one: an eye at 38
 * with radius 5.5 has it at 40. Its height is absolute, so whoever moves an eye by y must move
 * lightY too.
 */
const Eye = ({ x, y = 44, r, light, lightY }: { x: number; y?: number; r: number; light: number; lightY: number }) => (
  <>
    <Circle cx={x} cy={y} r={r} fill="#2D2640" />
    <Circle cx={x + (r > 4 ? 2 : 1)} cy={lightY} r={light} fill="#FFFFFF" />
  </>
);

/**
 * A lid 12 wide whose middle matches an open eye: from 32 it runs to 44 around 38, and from 56 to
 * 68 around 62.
 */
const Arch = ({ from }: { from: number }) => (
  <Path d={`M${from} 46Q${from + 6} 42 ${from + 12} 46`} {...LID} strokeWidth={2.2} />
);

/**
 * The stars come after the eyes because later shapes cover earlier ones. Each is 8 wide, so x 34
 * centres it over the eye at 38.
 */
const OpenEyes = ({ sparkles = false }: { sparkles?: boolean }) => (
  <>
    <Eye x={38} r={5.5} light={2} lightY={42.5} />
    <Eye x={62} r={5.5} light={2} lightY={42.5} />
    {sparkles ? <Star x={34} y={36} size={8} /> : null}
    {sparkles ? <Star x={58} y={36} size={8} /> : null}
  </>
);

const ClosedEyes = () => (
  <>
    <Arch from={32} />
    <Arch from={56} />
  </>
);

/**
 * The left eye is open, and the right one is a lid a little flatter than the arches of sleep.
 */
const PeekingEyes = () => (
  <>
    <Eye x={38} r={5} light={1.8} lightY={42.5} />
    <Path d="M56 46Q62 43 68 46" {...LID} strokeWidth={2.2} />
  </>
);

/**
 * The brows drop from 42 at the outside to 44 near the nose, and the eyes are smaller and 2 lower
 * than usual.
 */
const TiredEyes = () => (
  <>
    <Path d="M31 42 45 44M55 44 69 42" {...LID} strokeWidth={2} />
    <Eye x={38} y={46} r={3.2} light={1.2} lightY={45.2} />
    <Eye x={62} y={46} r={3.2} light={1.2} lightY={45.2} />
  </>
);

/**
 * The control point at 62 lies below the ends at 54, which bends the line down into a smile. In
 * the frown it lies above them.
 */
const smile = <Path d="M42 54Q50 62 58 54" {...LIP} strokeWidth={2} />;
const frown = <Path d="M44 56Q50 54 56 56" {...LIP} strokeWidth={1.8} />;
const dreams = (
  <>
    <Star x={74} y={22} size={8} opacity={0.7} />
    <Star x={13} y={28} size={5.5} opacity={0.5} />
  </>
);
const joy = (
  <>
    <Circle cx={82} cy={30} r={2} fill={secondary} opacity={0.8} />
    <Circle cx={14} cy={36} r={1.5} fill={primaryLight} opacity={0.7} />
  </>
);

/**
 * The record type demands an entry for every expression, so a new one won't compile until it has a
 * face here. Entries without extras simply draw nothing more.
 */
const LOOKS: Record<CharacterExpression, { eyes: ReactNode; mouth: ReactNode; extras?: ReactNode }> = {
  awake: { eyes: <OpenEyes />, mouth: smile },
  happy: { eyes: <OpenEyes sparkles />, mouth: smile, extras: joy },
  sleeping: {
    eyes: <ClosedEyes />,
    mouth: <Ellipse cx={50} cy={56} rx={3} ry={2} fill="#C4B0E0" opacity={0.6} />,
    extras: dreams,
  },
  blink: { eyes: <ClosedEyes />, mouth: frown, extras: dreams },
  peeking: { eyes: <PeekingEyes />, mouth: <Path d="M46 55Q50 57 54 55" {...LIP} strokeWidth={1.8} /> },
  tired: { eyes: <TiredEyes />, mouth: frown },
};

/**
 * Drawn for the left side only. The second ear is the same shape under a matrix that turns x into
 * 100 - x, so the tip at 18 lands at 82. Its fill refers to a gradient by id and needs the
 * definitions of the same drawing.
 */
const Ear = () => (
  <>
    <Path d="M24 38 18 18Q28 24 34 34Z" fill="url(#ear)" stroke="#A898D8" strokeWidth={1} strokeLinejoin="round" />
    <Path d="M26 34 23 24Q28 27 30 32Z" fill="#E8D4FF" opacity={0.9} />
  </>
);

interface Props {
  expression?: CharacterExpression;
  size?: number;
  style?: StyleProp<ViewStyle>;
}

/** Velmo as a drawing that stands still, on a field of 100 by 100. */
export function VelmoCharacter({ expression = "awake", size = 100, style }: Props) {
  const { eyes, mouth, extras } = LOOKS[expression];
  // The order is the layering: glow, ears, body over the lower part of the ears, then the face.
  // The small circle at 53, 33 has the body's fill and bites into the mark on the forehead.
  return (
    <View style={[{ width: size, height: size }, style]}>
      <Svg width={size} height={size} viewBox="0 0 100 100">
        <Defs>
          <RadialGradient id="glow" cx="50%" cy="45%" r="50%">
            <Stop offset="0" stopColor={primary} stopOpacity={0.35} />
            <Stop offset="1" stopColor={primary} stopOpacity={0} />
          </RadialGradient>
          <LinearGradient id="ear" x1="0" y1="0" x2="0" y2="1">
            <Stop offset="0" stopColor="#EDE6FF" />
            <Stop offset="1" stopColor="#C5B8F5" />
          </LinearGradient>
          <LinearGradient id="body" x1="0" y1="0" x2="1" y2="1">
            <Stop offset="0" stopColor="#F4F0FF" />
            <Stop offset="0.45" stopColor="#DDE4FF" />
            <Stop offset="1" stopColor="#B8C8FF" />
          </LinearGradient>
        </Defs>
        <Circle cx={50} cy={52} r={46} fill="url(#glow)" />
        <Ear />
        <G transform="matrix(-1 0 0 1 100 0)">
          <Ear />
        </G>
        <Ellipse cx={50} cy={58} rx={34} ry={30} fill="url(#body)" />
        <Ellipse cx={50} cy={58} rx={34} ry={30} fill="none" stroke="#A898D8" strokeWidth={1.2} opacity={0.45} />
        <Path d="M46 34Q50 28 54 34Q50 38 46 34Z" fill={secondary} opacity={0.95} />
        <Circle cx={53} cy={33} r={2.5} fill="url(#body)" />
        <Ellipse cx={30} cy={52} rx={5} ry={3} fill="#FFB0C8" opacity={0.35} />
        <Ellipse cx={70} cy={52} rx={5} ry={3} fill="#FFB0C8" opacity={0.35} />
        {eyes}
        {mouth}
        {extras}
      </Svg>
    </View>
  );
}
