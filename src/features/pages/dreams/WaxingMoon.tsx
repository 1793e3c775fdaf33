/*
 * Draws a moon as an SVG, lit by a share from 0 to 1 that also strengthens the halo around it.
 */
import { useId } from "react";
import Svg, { Circle, Defs, G, Path, RadialGradient, Stop } from "react-native-svg";

const R = 30;

/** The lit part, from a thin sickle to the whole moon. */
function litPath(share: number): string {
  // The right edge is a half circle; this is the horizontal radius of the curve back. A share of
  // 0.1 gives 24, 0.5 gives 0 and so a straight line, and 1 gives 30, the full circle. Below half
  // the curve bends right and leaves a sickle, from half on it bends left.
  const bulge = Math.abs(1 - 2 * share) * R;
  return `M0-${R}A${R} ${R} 0 0 1 0 ${R}A${bulge} ${R} 0 0 ${share < 0.5 ? 0 : 1} 0-${R}Z`;
}

/** Each layer that is read shows more of it. */
export function WaxingMoon({ share, size = 104 }: { share: number; size?: number }) {
  // Keeps the gradient ids of several moons on one screen apart.
  const id = useId();
  return (
    <Svg width={size} height={size} viewBox="-52 -52 104 104" aria-hidden>
      <Defs>
        <RadialGradient id={`${id}halo`} cx="0.5" cy="0.5" r="0.5">
          <Stop offset="0.5" stopColor="#8FB4FF" stopOpacity={0.06 + 0.16 * share} />
          <Stop offset="1" stopColor="#8FB4FF" stopOpacity="0" />
        </RadialGradient>
        <RadialGradient id={`${id}moon`} cx="0.42" cy="0.32" r="0.8">
          <Stop offset="0" stopColor="#D5DFFA" />
          <Stop offset="1" stopColor="#7F8CCB" />
        </RadialGradient>
      </Defs>
      <Circle r={52} fill={`url(#${id}halo)`} />
      <Circle r={R} fill="#2A315F" />
      <G transform="rotate(-18)">
        <Path d={litPath(share)} fill={`url(#${id}moon)`} />
      </G>
    </Svg>
  );
}
