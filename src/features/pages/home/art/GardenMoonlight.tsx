/*
 * Paints a moonlit garden of two hills and three flowers. Shapes are painted in the order they are
 * written: sky, moon, rear hill, flowers, front hill, and last a dark veil of 45% that dims them
 * all. The drawing fills its parent and "slice" crops what does not fit, so the parent sets the
 * size.
 */
import Svg, { Circle, Defs, Ellipse, G, LinearGradient, Path, RadialGradient, Rect, Stop } from "react-native-svg";

/**
 * Scaling happens about the flower's own origin, which then lands on x, y. The stem reaches 40
 * units down, so size 1.15 at y 46 ends at 46 + 46 = 92 and size 0.9 at y 54 ends at 90. Change y
 * along with size to keep the foot on the ground.
 */
const Flower = ({ x, y, size }: { x: number; y: number; size: number }) => (
  <G transform={`translate(${x} ${y}) scale(${size})`}>
    <Path d="M0 0Q-3 18 0 40M0 24Q-10 22 -15 12M0 18Q9 15 13 6" stroke="#7CC7A4" strokeWidth={2} fill="none" />
    <Path d="M0 2Q-13 -4 -8 -18 -3 -14 0 -21 3 -14 8 -18 13 -4 0 2Z" fill="#CFC2FF" />
    <Path d="M-15 12Q-26 10 -28 1 -16 0 -15 12ZM13 6Q13 -5 24 -7 26 4 13 6Z" fill="#5FAE8C" />
  </G>
);

/** The garden at night: the banner of all that is played here. */
export const GardenMoonlight = () => (
  <Svg width="100%" height="100%" viewBox="0 0 358 118" preserveAspectRatio="xMidYMid slice">
    <Defs>
      <LinearGradient id="home-garden-sky" x1="0" y1="0" x2="1" y2="1">
        <Stop offset={0} stopColor="#232A5C" />
        <Stop offset={1} stopColor="#123A3F" />
      </LinearGradient>
      <RadialGradient id="home-garden-moon" cx="50%" cy="50%" r="50%">
        <Stop offset={0} stopColor="#E9E4FF" stopOpacity={0.75} />
        <Stop offset={1} stopColor="#8B9DFF" stopOpacity={0} />
      </RadialGradient>
    </Defs>
    <Rect width={358} height={118} fill="url(#home-garden-sky)" />
    <Circle cx={250} cy={34} r={70} fill="url(#home-garden-moon)" />
    <Circle cx={250} cy={34} r={15} fill="#EDE8FF" />
    <Path d="M0 84Q80 62 170 78T358 72V118H0Z" fill="#245C50" />
    <Flower x={206} y={54} size={0.9} />
    <Flower x={288} y={46} size={1.15} />
    <Flower x={326} y={62} size={0.75} />
    <Path d="M0 104Q110 84 220 100T358 94V118H0Z" fill="#143A38" />
    <Ellipse cx={250} cy={104} rx={40} ry={4} fill="#B7E6D0" opacity={0.18} />
    <Rect width={358} height={118} fill="#0B0E1A" opacity={0.45} />
  </Svg>
);
