import { Circle, Ellipse, G, Path, Rect } from "react-native-svg";
import type { Brush } from "./palettes";

/** A sickle that opens to the left. */
export const Moon = ({ x, y, r, fill }: { x: number; y: number; r: number; fill: string }) => (
  <Path
    d={`M${x} ${y - r}a${r} ${r} 0 1 1 ${-r} ${r * 1.5}a${r * 0.92} ${r * 0.92} 0 0 0 ${r} ${-r * 1.5}Z`}
    fill={fill}
  />
);

/** The moon above a sea that murmurs. */
export const WhiteNoise = ({ light, body, tinted, glow, accent, bottom }: Brush) => (
  <>
    <Circle cx={122} cy={26} r={34} fill={light} />
    <Circle cx={122} cy={26} r={10} fill={glow} opacity={0.9} />
    <Path d="M0 56Q20 48 40 55T80 54 120 55 160 51V92H0Z" fill={tinted} opacity={0.5} />
    <Path d="M0 66Q22 57 44 65T88 64 132 65 160 62V92H0Z" fill={body} opacity={0.9} />
    <Path d="M0 78Q26 70 50 77T104 77 160 73V92H0Z" fill={bottom} opacity={0.75} />
    <Path d="M108 58H136M112 63H132M116 68H128" stroke={glow} strokeWidth={1.4} strokeLinecap="round" opacity={0.55} />
    <G stroke={accent} strokeWidth={1.6} strokeLinecap="round" fill="none">
      <Path d="M14 42Q21 34 28 42T42 42 56 42 70 42 84 42" opacity={0.85} />
      <Path d="M26 32Q32 26 38 32T50 32 62 32 74 32" opacity={0.42} />
    </G>
  </>
);

/** A bed with its pillow, under the moon. */
export const SleepShop = ({ light, body, tinted, glow, foreground, accent, bottom }: Brush) => (
  <>
    <Circle cx={126} cy={24} r={30} fill={light} />
    <Moon x={128} y={24} r={10} fill={glow} />
    <Ellipse cx={80} cy={83} rx={66} ry={5} fill={bottom} opacity={0.7} />
    <Path d="M20 60Q20 55 25 55H135Q140 55 140 60V74Q140 79 135 79H25Q20 79 20 74Z" fill={body} />
    <Path d="M20 67H140" stroke={accent} strokeWidth={1} opacity={0.55} />
    <Path d="M26 79H134L130 83H30Z" fill={accent} opacity={0.7} />
    <Path d="M28 55Q26 40 40 42 52 39 62 42 74 41 72 55Z" fill={foreground} />
    <Path d="M34 51Q48 47 66 51" stroke={accent} strokeWidth={1} strokeLinecap="round" fill="none" opacity={0.6} />
    <Path d="M78 55Q92 45 112 49T140 58V64Q112 54 78 60Z" fill={tinted} />
  </>
);

/** Somebody who sits and breathes. */
export const Meditation = ({ light, body, tinted, glow, foreground, accent }: Brush) => (
  <>
    <Circle cx={80} cy={44} r={44} fill={light} />
    <Circle cx={80} cy={44} r={31} fill="none" stroke={glow} strokeWidth={0.8} opacity={0.45} />
    <Circle cx={80} cy={44} r={38} fill="none" stroke={glow} strokeWidth={0.6} opacity={0.22} />
    <Ellipse cx={80} cy={85} rx={46} ry={4} fill={glow} opacity={0.2} />
    <Path d="M76 28H84V38H76Z" fill={accent} />
    <Circle cx={80} cy={22} r={8.4} fill={foreground} />
    <Path d="M80 33Q100 33 102 50L98 72H62L58 50Q60 33 80 33Z" fill={body} />
    <Path
      d="M61 44Q46 60 50 74M99 44Q114 60 110 74"
      stroke={foreground}
      strokeWidth={6}
      strokeLinecap="round"
      fill="none"
    />
    <Path d="M38 79Q44 68 80 73 116 68 122 79 112 87 80 83 48 87 38 79Z" fill={foreground} />
    <Path d="M56 80Q80 73 104 80" stroke={accent} strokeWidth={1.4} strokeLinecap="round" fill="none" />
    <Path d="M70 40Q80 47 90 40" stroke={tinted} strokeWidth={1.4} strokeLinecap="round" fill="none" />
  </>
);

/** The sun comes up, and the night is ticked off. */
export const MorningCheckIn = ({ light, body, glow, accent, bottom }: Brush) => (
  <>
    <Circle cx={116} cy={42} r={52} fill={light} />
    <Circle cx={116} cy={42} r={17} fill={glow} />
    <Path d="M0 62Q30 46 66 57T128 54 160 58V92H0Z" fill={body} />
    <Path d="M0 76Q40 62 84 73T160 70V92H0Z" fill={bottom} opacity={0.85} />
    <Rect x={22} y={26} width={58} height={40} rx={8} fill={bottom} opacity={0.92} />
    <Rect x={22} y={26} width={58} height={40} rx={8} fill="none" stroke={accent} strokeWidth={0.8} opacity={0.4} />
    <Path d="M46 40H70M46 51H62" stroke={accent} strokeWidth={3} strokeLinecap="round" opacity={0.75} />
    <Path
      d="M30 40 33.5 43.5 39 37"
      stroke={glow}
      strokeWidth={2.4}
      strokeLinecap="round"
      strokeLinejoin="round"
      fill="none"
    />
    <Circle cx={34.5} cy={51} r={3} fill="none" stroke={glow} strokeWidth={1.4} opacity={0.7} />
  </>
);

/** One asks, the other answers. */
export const Expert = ({ light, body, tinted, glow, foreground, accent }: Brush) => (
  <>
    <Circle cx={80} cy={34} r={40} fill={light} opacity={0.7} />
    <Circle cx={50} cy={46} r={10.5} fill={accent} />
    <Path d="M26 92Q26 62 50 62T74 92Z" fill={tinted} />
    <Circle cx={108} cy={42} r={11.5} fill={foreground} />
    <Path d="M80 92Q80 59 108 59T136 92Z" fill={body} />
    <Path
      d="M100 60 108 72 116 60"
      stroke={accent}
      strokeWidth={1.6}
      strokeLinecap="round"
      strokeLinejoin="round"
      fill="none"
    />
    <Path
      d="M62 34Q78 18 94 30"
      stroke={glow}
      strokeWidth={2}
      strokeLinecap="round"
      fill="none"
      strokeDasharray="0.1 5"
    />
    <Circle cx={78} cy={15} r={2.6} fill={glow} />
  </>
);

/** A book whose tale is last night's. */
export const SleepStory = ({ light, body, tinted, glow, foreground, accent, bottom }: Brush) => (
  <>
    <Circle cx={80} cy={30} r={42} fill={light} />
    <Moon x={82} y={25} r={9} fill={glow} />
    <Ellipse cx={80} cy={84} rx={58} ry={4} fill={bottom} opacity={0.7} />
    <Path d="M80 52Q58 40 28 46V78Q58 73 80 84Z" fill={foreground} opacity={0.92} />
    <Path d="M80 52Q102 40 132 46V78Q102 73 80 84Z" fill={body} />
    <Path d="M80 52V84" stroke={accent} strokeWidth={1.6} />
    <G stroke={accent} strokeWidth={1.5} strokeLinecap="round" fill="none" opacity={0.75}>
      <Path d="M37 53Q55 51 71 58M37 60Q55 58 71 65M37 67Q48 66 60 69" />
    </G>
    <Path d="M90 70Q104 54 124 60 112 62 108 70 98 68 90 70Z" fill={tinted} />
  </>
);

/** Phone and ring have found each other. */
export const Device = ({ light, body, glow, foreground, accent, bottom }: Brush) => (
  <>
    <Circle cx={112} cy={48} r={42} fill={light} />
    <Rect x={27} y={16} width={38} height={66} rx={8} fill={body} />
    <Rect x={31} y={21} width={30} height={52} rx={4} fill={bottom} />
    <Path
      d="M35 54 40 54 43 46 47 60 50 54H57"
      stroke={glow}
      strokeWidth={1.6}
      strokeLinecap="round"
      strokeLinejoin="round"
      fill="none"
    />
    <Path d="M36 31H50M36 37H45" stroke={foreground} strokeWidth={2} strokeLinecap="round" opacity={0.5} />
    <Circle cx={46} cy={77.5} r={1.8} fill={foreground} />
    <Ellipse cx={114} cy={50} rx={20} ry={23} fill="none" stroke={accent} strokeWidth={9} />
    <Path
      d="M127 32Q137 42 134 58"
      stroke={foreground}
      strokeWidth={2}
      strokeLinecap="round"
      fill="none"
      opacity={0.75}
    />
    <Circle cx={114} cy={50} r={4} fill={glow} opacity={0.85} />
    <Path d="M74 40Q80 49 74 58M81 34Q90 49 81 64" stroke={glow} strokeWidth={1.8} strokeLinecap="round" fill="none" />
  </>
);

/** The phone beside the pillow listens to the night. */
export const Monitor = ({ light, body, tinted, glow, foreground, accent, bottom }: Brush) => (
  <>
    <Circle cx={118} cy={28} r={36} fill={light} opacity={0.8} />
    <Path
      d="M10 38H42L49 24 58 52 66 32 71 38H86L92 30 98 38H150"
      stroke={glow}
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
      fill="none"
    />
    <Path d="M10 38H42" stroke={accent} strokeWidth={2} strokeLinecap="round" opacity={0.5} />
    <Path d="M18 78Q16 60 34 62 48 59 58 63 66 66 62 78Z" fill={foreground} />
    <Path d="M50 78Q70 60 100 66T150 78Z" fill={tinted} />
    <Path d="M0 77H160V92H0Z" fill={body} opacity={0.5} />
    <Path d="M0 84H160V92H0Z" fill={bottom} opacity={0.8} />
  </>
);
