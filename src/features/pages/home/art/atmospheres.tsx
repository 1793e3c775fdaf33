/*
 * Paints two backdrops, hills and a room, that take no props and fill their parent. Each begins
 * with an opaque rectangle over its whole area, so any fading has to be done by whoever places it.
 * The strong contrast is meant for that: at a tenth, the full span of 255 steps from black to
 * white shrinks to about 25. Both are cropped evenly around the middle, so what matters should not
 * sit at an edge.
 */
import Svg, { Circle, Defs, LinearGradient, Path, RadialGradient, Rect, Stop } from "react-native-svg";

/**
 * Each entry is x, y and radius, and x is the React key, so it must stay unique. A box of 390 by
 * 130 shows only y 65 to 195, which cuts off the stars at 20, 30 and 34. The hills are painted
 * later and hide whatever lies below their line.
 */
const STARS = [
  [24, 34, 1.8],
  [96, 20, 1.4],
  [150, 66, 1.2],
  [204, 30, 1.7],
  [232, 84, 1.2],
  [58, 92, 1.3],
  [372, 104, 1.5],
] as const;

/** Hills before the moon comes up. Glaring by itself: the cards let a tenth of it through, and greys would turn to mud. */
export const NightHills = () => (
  <Svg width="100%" height="100%" viewBox="0 0 390 260" preserveAspectRatio="xMidYMid slice">
    <Defs>
      <LinearGradient id="home-hills-sky" x1="0" y1="0" x2="0.3" y2="1">
        <Stop offset={0} stopColor="#1A1FD0" />
        <Stop offset={1} stopColor="#4A5CFF" />
      </LinearGradient>
      <RadialGradient id="home-hills-light" cx="50%" cy="50%" r="50%">
        <Stop offset={0} stopColor="#6E74FF" />
        <Stop offset={1} stopColor="#5A6CFF" stopOpacity={0} />
      </RadialGradient>
    </Defs>
    <Rect width={390} height={260} fill="url(#home-hills-sky)" />
    <Circle cx={322} cy={40} r={170} fill="url(#home-hills-light)" />
    {STARS.map(([x, y, r]) => (
      <Circle key={x} cx={x} cy={y} r={r} fill="#FFFFFF" />
    ))}
    <Path d="M0 132Q70 80 150 118T300 104 390 128V260H0Z" fill="#1B22A0" />
    <Path d="M0 180Q90 126 190 164T390 152V260H0Z" fill="#060A50" />
    <Path d="M0 222Q120 182 230 208T390 204V260H0Z" fill="#000010" />
  </Svg>
);

/** A bed at the window, in the last light. Glaring like the hills, and for the same reason. */
export const QuietRoom = () => (
  <Svg width="100%" height="100%" viewBox="0 0 390 220" preserveAspectRatio="xMidYMid slice">
    <Defs>
      <LinearGradient id="home-room-wall" x1="0" y1="0" x2="1" y2="1">
        <Stop offset={0} stopColor="#2A1490" />
        <Stop offset={1} stopColor="#6A2CE0" />
      </LinearGradient>
      <RadialGradient id="home-room-light" cx="50%" cy="50%" r="50%">
        <Stop offset={0} stopColor="#E08CFF" />
        <Stop offset={1} stopColor="#A050FF" stopOpacity={0} />
      </RadialGradient>
    </Defs>
    <Rect width={390} height={220} fill="url(#home-room-wall)" />
    <Circle cx={320} cy={50} r={160} fill="url(#home-room-light)" />
    <Path d="M278 96V42Q278 8 316 8T354 42V96Z" fill="#F0B8FF" opacity={0.75} />
    <Path d="M316 8V96M278 54H354" stroke="#2A1490" strokeWidth={4} />
    <Path d="M0 150Q90 112 200 134T390 122V220H0Z" fill="#2C1390" />
    <Path d="M0 186Q130 156 250 176T390 168V220H0Z" fill="#0A0030" />
  </Svg>
);
