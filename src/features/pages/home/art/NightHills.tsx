/*
 * Paints a night landscape in layers from back to front: sky, glow, stars, far hills, near hills,
 * perhaps the house, and the dark foreground. The house stands on the near hills and takes its
 * lamp from the gradients of the surrounding Svg, so it cannot be drawn outside it. The picture
 * holds to its bottom edge: a wide, low box loses sky and keeps the hills.
 */
import Svg, { Circle, Defs, LinearGradient, Path, RadialGradient, Rect, Stop } from "react-native-svg";

/**
 * Each entry is x, y and radius, with x as the React key, so it must not repeat. In a box of 390
 * by 200 only y 80 to 280 stays visible, which leaves just the star at 88. Stars are painted
 * before the hills, so one placed below the skyline would be covered.
 */
const STARS = [
  [30, 34, 1],
  [96, 18, 0.8],
  [142, 62, 0.7],
  [206, 26, 1.1],
  [248, 74, 0.7],
  [300, 20, 0.8],
  [352, 52, 1],
  [64, 88, 0.7],
] as const;

/** One window with its light still on. */
const House = () => (
  <>
    <Circle cx={272} cy={194} r={18} fill="url(#home-hills-lamp)" />
    <Path d="M264 204V194L272 187L280 194V203Z" fill="#141A3A" />
    <Rect x={269.5} y={194} width={5} height={5} rx={0.8} fill="#F3AE62" />
  </>
);

/** Hills before the moon comes up. Large print needs the place of the house. */
export const NightHills = ({ hasHouse }: { hasHouse: boolean }) => (
  <Svg width="100%" height="100%" viewBox="0 0 390 280" preserveAspectRatio="xMidYMax slice">
    <Defs>
      <LinearGradient id="home-hills-sky" x1="0" y1="0" x2="0" y2="1">
        <Stop offset={0} stopColor="#0F1533" />
        <Stop offset={0.45} stopColor="#1B2655" />
        <Stop offset={0.72} stopColor="#364482" />
      </LinearGradient>
      <RadialGradient id="home-hills-light" cx="50%" cy="50%" r="50%">
        <Stop offset={0} stopColor="#7D8CD8" stopOpacity={0.42} />
        <Stop offset={1} stopColor="#5566A4" stopOpacity={0} />
      </RadialGradient>
      <LinearGradient id="home-hills-far" x1="0" y1="0" x2="0" y2="1">
        <Stop offset={0} stopColor="#2B3770" />
        <Stop offset={1} stopColor="#1C2550" />
      </LinearGradient>
      <LinearGradient id="home-hills-near" x1="0" y1="0" x2="0" y2="1">
        <Stop offset={0} stopColor="#1A2249" />
        <Stop offset={1} stopColor="#0E132B" />
      </LinearGradient>
      <RadialGradient id="home-hills-lamp" cx="50%" cy="50%" r="50%">
        <Stop offset={0} stopColor="#F3AE62" stopOpacity={0.5} />
        <Stop offset={1} stopColor="#F3AE62" stopOpacity={0} />
      </RadialGradient>
    </Defs>
    <Rect width={390} height={280} fill="url(#home-hills-sky)" />
    <Circle cx={90} cy={176} r={150} fill="url(#home-hills-light)" />
    {STARS.map(([x, y, r]) => (
      <Circle key={x} cx={x} cy={y} r={r} fill="#D5DFFA" opacity={0.55} />
    ))}
    <Path d="M0 176C50 150 96 148 150 166S262 186 306 164 366 150 390 158V280H0Z" fill="url(#home-hills-far)" />
    <Path d="M0 206C66 184 120 196 186 204S300 196 390 178V280H0Z" fill="url(#home-hills-near)" />
    {hasHouse ? <House /> : null}
    <Path d="M0 236C80 214 150 226 230 232S340 222 390 214V280H0Z" fill="#0B0F22" />
  </Svg>
);
