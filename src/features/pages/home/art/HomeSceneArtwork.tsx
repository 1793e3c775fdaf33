/*
 * Frames every tile picture in the same way and lets the scene supply only its subject. The scene
 * name picks a palette and a drawing; the palette becomes gradients, and the drawing receives them
 * as a brush. Sky, glow and stars come before the subject and a thin dark veil after it, so the
 * order of the elements matters.
 */
import Svg, { Circle, Defs, LinearGradient, Path, RadialGradient, Rect, Stop } from "react-native-svg";
import { type Brush, PALETTES, type Scene } from "./palettes";
import { SCENES } from "./scenes";

/**
 * Each entry is x, y and radius. The x also serves as React key, so no two stars may share one.
 */
const STARS = [
  [18, 15, 1.1],
  [52, 9, 0.8],
  [84, 20, 0.7],
  [33, 31, 0.6],
] as const;
/** The scene without stars: it is day there. */
const STARLESS: Scene = "morning_checkin";

/** A small picture of what the card leads to. */
export function HomeSceneArtwork({ scene }: { scene: Scene }) {
  const palette = PALETTES[scene];
  const { top, bottom, glow, foreground, accent } = palette;
  // The scene is part of the id because on the web url(#…) is looked up in the whole page, where
  // several pictures stand together. The light of "meditation" becomes home-meditation-light.
  const id = (part: string) => `home-${scene}-${part}`;
  const fill = (part: string) => `url(#${id(part)})`;
  // The three fills come after the spread, so they win over palette entries of the same name. Each
  // must have a gradient with the same part name in the Defs below.
  const brush: Brush = { ...palette, light: fill("light"), body: fill("body"), tinted: fill("tinted") };
  const Subject = SCENES[scene];
  return (
    <Svg width="100%" height="100%" viewBox="0 0 160 92" preserveAspectRatio="xMidYMid slice">
      <Defs>
        <LinearGradient id={id("sky")} x1="0" y1="0" x2="1" y2="1">
          <Stop offset={0} stopColor={top} />
          <Stop offset={1} stopColor={bottom} />
        </LinearGradient>
        <RadialGradient id={id("light")} cx="50%" cy="50%" r="50%">
          <Stop offset={0} stopColor={glow} stopOpacity={0.62} />
          <Stop offset={0.45} stopColor={glow} stopOpacity={0.2} />
          <Stop offset={1} stopColor={glow} stopOpacity={0} />
        </RadialGradient>
        <LinearGradient id={id("body")} x1="1" y1="0" x2="0.1" y2="1">
          <Stop offset={0} stopColor={foreground} />
          <Stop offset={1} stopColor={accent} stopOpacity={0.62} />
        </LinearGradient>
        <LinearGradient id={id("tinted")} x1="1" y1="0" x2="0.1" y2="1">
          <Stop offset={0} stopColor={accent} />
          <Stop offset={1} stopColor={accent} stopOpacity={0.28} />
        </LinearGradient>
      </Defs>
      <Rect width={160} height={92} fill={fill("sky")} />
      <Circle cx={140} cy={6} r={90} fill={fill("light")} opacity={0.2} />
      {scene === STARLESS
        ? null
        : STARS.map(([x, y, r]) => <Circle key={x} cx={x} cy={y} r={r} fill={accent} opacity={0.55} />)}
      <Subject {...brush} />
      <Path d="M0 0H160V92H0Z" fill="#0B0E1A" opacity={0.08} />
    </Svg>
  );
}
