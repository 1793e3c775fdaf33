/*
 * Paints one plant kind at one of five stages and returns the finished picture as a string. A
 * recipe gives silhouette, leaf, hue, light and head; the stage adds how open, lit and large the
 * plant is, and both are joined in a look for the head. A sprout takes its own short path. Later
 * stages get soil first, then either a stemmed plant built from a posture or, for heaps and
 * ribbons, just the head set on the soil. A withered plant is drawn through a colour filter and
 * gets a fresh shoot.
 */
import { createRandom } from "../soundArt/canvas";
import { type Brush, createBrush, type Lamp } from "./brush";
import { LEAVES, LIGHTS, mix, type Tones, tones } from "./colour";
import type { Look } from "./heads/look";
import { dew, greenShoot, soil } from "./parts";
import { POSTURES } from "./postures";
import { type Recipe, recipes } from "./recipes";

export const STAGES = ["sprout", "half", "ready", "harvested", "wither"] as const;
type Stage = (typeof STAGES)[number];
type Grown = Exclude<Stage, "sprout">;

/**
 * Light does two jobs: it scales the lamp's strength, and above 0.5 it switches on the glow, which
 * of these stages only ready reaches.
 */
const GROWTH: Record<Grown, { open: number; light: number; size: number }> = {
  half: { open: 0.2, light: 0.3, size: 0.82 },
  ready: { open: 1, light: 1, size: 1 },
  harvested: { open: 0.8, light: 0.2, size: 0.97 },
  wither: { open: 0.1, light: 0, size: 0.86 },
};
const SOIL = 432;
/**
 * Stems and leaves start 8 units above the soil's centre line, so that they root in the clod.
 */
const FOOT = 424;
/** Colours fade half way to a tired mauve, while light and shadow keep their places. */
const TIRED =
  '<filter id="tired" color-interpolation-filters="sRGB"><feColorMatrix values="0.56 0.26 0.05 0 0.03 0.13 0.68 0.05 0 0.02 0.14 0.28 0.55 0 0.05 0 0 0 1 0"/></filter>';

function sprout(b: Brush, { silhouette }: Recipe, leaf: Tones, hue: Tones) {
  const foot = 462;
  soil(b, foot - 8, 140, tones("#6E9A86"));
  const isLow = silhouette === "heap";
  const top = isLow ? 250 : 176;
  const lamp: Lamp = { x: 258, y: top, reach: 210, color: hue.base, strength: 0.3 };
  const grow = (x: number, y: number, long: number, wide: number, turn: number, bend: number) =>
    b.leaf([x, y], { long, wide, turn, bend, fat: isLow ? 0.68 : 0.8 }, leaf, lamp);
  if (isLow) {
    grow(256, 440, 216, 144, -172, 62);
    grow(258, 440, 206, 140, -8, -62);
  } else if (silhouette === "cup" || silhouette === "ribbons") {
    grow(254, foot - 14, 300, 80, -124, 28);
    grow(258, foot - 14, 246, 80, -46, -36);
  } else if (silhouette === "house" || silhouette === "wings") {
    grow(252, 420, 190, 96, -150, -30);
    grow(256, 392, 214, 88, -34, 34);
  } else {
    // What is left for this branch is bell and disc.
    grow(252, 396, 214, 92, 190, 62);
    grow(252, 350, 204, 88, -14, -48);
  }
  b.stem(
    [
      [256, foot],
      [246, 400],
      [250, top + 140],
      [260, top + 40],
    ],
    30,
    18,
    leaf,
    lamp,
  );
  // The bud reaches about 60 below its origin and so covers the stem's end at top + 40.
  b.at(262, top, () => {
    b.body("M6 -86C56 -28 56 50 0 56C-56 50 -50 -24 6 -86Z", b.lit(hue.glow, hue.light, hue.base, hue.mid), 10);
    b.body("M0 60C-48 56 -56 24 -48 -4C-26 16 -10 30 0 60C10 30 30 16 50 -2C56 28 46 56 0 60Z", leaf, 4);
  });
}

/** What stands on a stem: soil, leaves, stem and head, from back to front. */
function stemmed(b: Brush, { head, silhouette }: Recipe, look: Look, size: number, vary: () => number) {
  // The cast holds because paintPlant keeps heap and ribbons away from here; they have no posture,
  // and the next reads would throw.
  const posture = POSTURES[silhouette as keyof typeof POSTURES];
  const { isTired, leaf, light } = look;
  const isBell = silhouette === "bell";
  // Lowers the head of a smaller plant so that it is shorter too. A half grown disc has size 0.82
  // and sinks by 0.18 * 190, about 34; at full size the drop is 0.
  const drop = (1 - size) * (isBell ? 130 : silhouette === "disc" ? 190 : 24);
  const [x, y] = isTired ? posture.tired : ([posture.head[0], posture.head[1] + drop] as const);
  const scale = posture.scale * size;
  const middle = y + posture.light * scale;
  if (light > 0.5) {
    // Keeps the glow inside the 512 picture. For a ripe bell, x is 322 and the right edge allows
    // 186, which wins over 210.
    const reach = Math.min(210, x - 4, 508 - x, middle - 4);
    b.glow(x, middle, reach, mix(look.lamp, "#FFFFFF", 0.2), 0.62);
  }
  // With light 0 there is no lamp at all; at 0.3 its strength is 0.165.
  const lamp: Lamp | undefined = light
    ? { x, y: middle, reach: 270, color: look.lamp, strength: 0.55 * light }
    : undefined;
  b.bounce(
    `M140 ${FOOT + 10}A116 26 0 1 1 372 ${FOOT + 10}A116 26 0 1 1 140 ${FOOT + 10}Z`,
    lamp,
    `filter="${b.blur(8)}"`,
  );
  // The tips are kept for the dew further down. Both random values are taken before the tired case
  // is decided, so a withered plant uses up as many as an upright one.
  const tips = posture.leaves.map(([dx, long, wide, turn, bend], index) => {
    const [more, turned] = [0.9 + vary() * 0.16, vary() * 14 - 7];
    const lying = index ? { turn: 2, bend: 26 } : { turn: -176, bend: -34 };
    return b.leaf(
      [256 + dx, FOOT],
      { long: long * size * more, wide, ...(isTired ? lying : { turn: turn + turned, bend }) },
      leaf,
      lamp,
    );
  });
  if (isTired)
    b.stem(
      [
        [256, FOOT],
        [230, 270],
        [244, 140],
        [x - 2, y],
      ],
      26,
      13,
      leaf,
    );
  else if (isBell)
    b.stem(
      [
        [256, FOOT],
        [190, 290],
        [168, 36 + drop * 1.4],
        [x, y - 8],
      ],
      25,
      11,
      leaf,
      lamp,
    );
  else
    b.stem(
      [
        [256, FOOT],
        [242, 380],
        [262, y + 40],
        [x, y - 4],
      ],
      27,
      17,
      leaf,
      lamp,
    );
  if (isBell) {
    b.leaf(
      isTired ? [242, 300] : [214, 262],
      { long: 112 * size, wide: 50, turn: isTired ? 118 : -176, bend: isTired ? -20 : 54 },
      leaf,
      lamp,
    );
    if (!isTired) {
      b.stem(
        [
          [210, 190 + drop],
          [180, 150 + drop],
          [140, 150 + drop],
          [128, 176 + drop],
        ],
        9,
        5,
        leaf,
      );
      // Hangs on the side shoot and shares its drop, so bud and shoot stay joined at any size.
      b.at(128, 200 + drop, () =>
        b.body("M0 -28C24 -18 22 16 0 24C-22 16 -24 -18 0 -28Z", b.lit(look.hue.glow, look.hue.light, look.hue.mid), 5),
      );
    }
  }
  // Follows the stem, so the head covers the joint.
  b.at(x, y, () => head(b, look), { turn: isTired ? posture.turn : 0, scale });
  if (!isBell && !isTired) b.leaf([262, FOOT + 6], { long: 116 * size, wide: 54, turn: -62, bend: 44 }, leaf, lamp);
  if (!look.isRipe) return;
  for (const [index, [tipX, tipY]] of tips.entries())
    dew(b, tipX + (index ? -2 : 3), tipY + 28, 19 - index, true, Math.min(66, tipX - 2, 510 - tipX));
  // A fixed height is enough, since a ripe plant has drop 0 and its side bud then ends at 224,
  // where this drop begins.
  if (isBell) dew(b, 128, 250, 16);
}

export function paintPlant(kind: string, stage: Stage): string {
  const recipe = recipes[kind]!;
  const b = createBrush(`${kind}-${stage}`, 512);
  const [leaf, hue] = [LEAVES[recipe.leaf], tones(recipe.hue)];
  // Must return before GROWTH is read, which has no entry for a sprout.
  if (stage === "sprout") {
    sprout(b, recipe, leaf, hue);
    return b.finish();
  }
  const { open, light, size } = GROWTH[stage];
  const isTired = stage === "wither";
  const look: Look = { open, light, isRipe: stage === "ready", isTired, hue, leaf, lamp: LIGHTS[recipe.light] };
  // Kept as a function so that it can run either directly or inside the filter group. The random
  // source is made from the kind without the stage.
  const grow = () => {
    if (recipe.silhouette !== "heap" && recipe.silhouette !== "ribbons")
      return stemmed(b, recipe, look, size, createRandom(kind));
    if (light > 0.5) b.glow(256, 240, 226, mix(look.lamp, "#FFFFFF", 0.2), 0.55);
    b.at(256, FOOT, () => recipe.head(b, look), { scale: size });
  };
  soil(b, SOIL, recipe.silhouette === "heap" ? 168 : 140, tones(isTired ? "#77809A" : "#6E9A86"));
  if (!isTired) grow();
  else {
    b.add(`<defs>${TIRED}</defs>`);
    // Soil and new shoot stay outside this group and so keep their own colours.
    b.group('filter="url(#tired)"', grow);
    greenShoot(b, recipe.silhouette === "heap" ? 130 : 190, FOOT + 22);
  }
  return b.finish();
}
