/*
 * Paints the seed of a kind as one picture: a shell tinted by the kind's hue and light, a lit
 * window, and in it the same head that its recipe names. The recipe gives colours and head, and
 * the silhouette picks where the head lies. Everything goes through one brush from back to front,
 * so the order of the calls decides what covers what.
 */
import { createBrush } from "./brush";
import { LEAVES, LIGHTS, mix, tones } from "./colour";
import { brokenSeal } from "./heads/cups";
import type { Look } from "./heads/look";
import { star } from "./parts";
import { type Recipe, recipes, type Silhouette } from "./recipes";

/** One shell for all: a leaning drop with a window, and in it the heart of its kind. */
const SHELL = "M268 44C286 96 402 150 408 292C412 404 338 468 252 468C160 468 98 398 104 300C112 176 232 132 268 44Z";
/**
 * One outline serves three times: as the lit ground, as the clip around the head and as the frame.
 * It reaches from y 168 down to 416.
 */
const WINDOW =
  "M256 168C322 200 358 248 356 312C354 378 310 416 254 416C196 416 156 376 156 314C156 254 202 200 256 168Z";

/** Where the head of a plant lies to fill the window. */
const HEARTS: Record<Silhouette, readonly [x: number, y: number, scale: number]> = {
  bell: [256, 196, 0.9],
  cup: [256, 396, 0.9],
  heap: [256, 396, 0.64],
  disc: [256, 306, 0.78],
  house: [256, 386, 0.8],
  ribbons: [256, 396, 0.56],
  wings: [256, 398, 0.86],
};

/**
 * The kind must be a key of the recipes: an unknown one throws as its recipe is taken apart. A
 * found seed gets a glow behind it and three stars in front.
 */
export function paintSeed(kind: string, { isFound = false } = {}): string {
  const { silhouette, head, hue, leaf, light }: Recipe = recipes[kind]!;
  const b = createBrush(`${kind}-seed`, 512);
  const [shell, green, lamp] = [tones(mix(hue, LIGHTS[light], 0.36)), LEAVES[leaf], LIGHTS[light]];
  if (isFound) b.glow(256, 262, 246, lamp, 0.75);
  // The glow above stays outside this group, so the shift and the scale don't touch it.
  b.at(
    8,
    12,
    () => {
      b.body(SHELL, shell, 24, { rim: 0.6 });
      b.path(
        WINDOW,
        b.ray(
          256,
          316,
          134,
          mix(shell.deep, lamp, 0.5),
          mix(shell.dark, lamp, 0.3),
          mix(shell.dark, lamp, 0.1),
          shell.dark,
        ),
      );
      b.glow(256, 318, 112, lamp, 0.55);
      // A seal is known by being whole.
      const look: Look = {
        open: head === brokenSeal ? 0.2 : 1,
        light: 1,
        isRipe: false,
        isTired: false,
        hue: tones(hue),
        leaf: green,
        lamp,
      };
      // A bell starts at y 196, 28 below the window's top; a cup at 396, 20 above its bottom.
      const [x, y, scale] = HEARTS[silhouette];
      b.clip(WINDOW, () => b.at(x, y, () => head(b, look), { scale }));
      // Comes after the clipped head, so that the frame covers the edge where the head is cut off.
      b.line(WINDOW, b.lit("#FFFFFF", mix(shell.light, "#FFFFFF", 0.3), shell.mid), 7, 0.85);
      b.line("M136 306C140 236 184 196 224 158", "#FFFFFF", 15, 0.42);
      b.stem(
        [
          [264, 74],
          [258, 52],
          [272, 34],
          [300, 30],
        ],
        17,
        9,
        green,
      );
      b.leaf([274, 50], { long: 104, wide: 52, turn: -22, bend: 52, fat: 0.8 }, green);
      b.leaf([262, 62], { long: 74, wide: 40, turn: -168, bend: -40, fat: 0.8 }, green);
      if (isFound)
        for (const [sx, sy, size] of [
          [92, 142, 20],
          [436, 196, 15],
          [74, 384, 12],
        ] as const)
          b.path(star(sx, sy, size), "#FFF4E4", 'opacity="0.9"');
    },
    { scale: 0.97 },
  );
  return b.finish();
}
