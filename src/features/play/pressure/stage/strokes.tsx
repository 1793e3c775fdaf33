/*
 * Draws strokes out of stacked lines, for use inside an Svg. SVG paints later elements over
 * earlier ones, so each stack runs from the widest line to the narrowest. A blade is light
 * throughout, while a scar has a dark line under its white one. The trail under the finger is a
 * blade with a growing white line, a glowing tip and sparks on top. Nothing here keeps state: the
 * same points give the same picture.
 */
import { Circle, G, Polyline } from "react-native-svg";
import { type Point, type SlashScar, sparkPositions } from "./trail";

const WHITE = "#ffffff";

interface LineProps {
  points: readonly Point[];
  width: number;
  color: string;
  opacity: number;
}

/**
 * One decimal keeps the string short and is finer than the eye can tell. Round caps and joins hide
 * the corners between touch points.
 */
const Line = ({ points, width, color, opacity }: LineProps) => (
  <Polyline
    points={points.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(" ")}
    fill="none"
    stroke={color}
    strokeWidth={width}
    strokeOpacity={opacity}
    strokeLinecap="round"
    strokeLinejoin="round"
  />
);

interface BladeProps {
  points: readonly Point[];
  intensity?: number;
  core?: number;
}

/** A blade of light. */
export function BladeStroke({ points, intensity = 1, core = 3.2 }: BladeProps) {
  // Held between 0.15 and 1, so a blade never vanishes and no opacity exceeds its range.
  const light = Math.min(1, Math.max(0.15, intensity));
  return (
    <>
      <Line points={points} width={7.2 * core} color="#78beff" opacity={0.22 * light} />
      <Line points={points} width={4.2 * core} color="#aadcff" opacity={0.38 * light} />
      <Line points={points} width={1.85 * core} color={WHITE} opacity={0.92 * light} />
      <Line points={points} width={0.75 * core} color={WHITE} opacity={light} />
    </>
  );
}

/** What a cut leaves behind. */
function ScarStroke({ points, fade }: { points: readonly Point[]; fade: number }) {
  return (
    <G>
      <Line points={points} width={11} color="#5a8cdc" opacity={0.28 * fade} />
      <Line points={points} width={5.5} color="#141828" opacity={0.72 * fade} />
      <Line points={points} width={2.4} color={WHITE} opacity={0.9 * fade} />
      <Line points={points} width={1.1} color="#c8e6ff" opacity={0.55 * fade} />
      {sparkPositions(points, 3).map(({ x, y }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a scar never changes
        <Circle key={index} cx={x} cy={y} r={index === 1 ? 2.6 : 1.6} fill={WHITE} fillOpacity={0.55 * fade} />
      ))}
    </G>
  );
}

/** Oldest first; they pale with age. */
export const Scars = ({ scars }: { scars: readonly SlashScar[] }) =>
  scars.map(({ id, points }, index) => (
    <ScarStroke key={id} points={points} fade={Math.max(0.42, 1 - (scars.length - 1 - index) * 0.028)} />
  ));

/** The stroke under the finger: its newest part is the widest and brightest. */
export function LiveTrail({ points }: { points: readonly Point[] }) {
  const tip = points.at(-1);
  // A single point has no direction and no segment, so a mere touch shows nothing yet.
  if (!tip || points.length < 2) return null;
  return (
    <>
      <BladeStroke points={points} intensity={0.85} core={3.6} />
      {points.slice(1).map((point, index) => {
        // Of eleven points, the ten segments get 0.1 to 1. The first four stay below 0.45 and are
        // left out, the fifth is 4.25 wide, the last 6.5.
        const nearness = (index + 1) / (points.length - 1);
        // The index counts from the second point, so in the full list it names the one before.
        const segment = [points[index] as Point, point];
        return nearness < 0.45 ? null : (
          <Line
            // biome-ignore lint/suspicious/noArrayIndexKey: points have no other name
            key={index}
            points={segment}
            width={2 + 4.5 * nearness}
            color={WHITE}
            opacity={0.35 + 0.55 * nearness}
          />
        );
      })}
      <Circle cx={tip.x} cy={tip.y} r={7} fill="#b4dcff" fillOpacity={0.35} />
      <Circle cx={tip.x} cy={tip.y} r={3.2} fill={WHITE} fillOpacity={0.95} />
      {sparkPositions(points.slice(-8), 5).map(({ x, y }, index) => (
        <Circle
          // biome-ignore lint/suspicious/noArrayIndexKey: sparks have no other name
          key={index}
          cx={x}
          cy={y}
          r={1.2 + (index % 3) * 0.6}
          fill="#dcf0ff"
          fillOpacity={0.45 + (index % 3) * 0.15}
        />
      ))}
    </>
  );
}
