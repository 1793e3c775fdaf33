/*
 * Draws four plants that change with light and with two states, ripe and tired; open moves three
 * of them, but not the kelp. Kelp and boat gather the points their bands or leaves answer and hang
 * dew there once ripe, while commas and silk set theirs at fixed places. A tired plant takes lower
 * shapes and loses some parts. Painting goes from back to front, so the order of calls decides
 * what covers what, and the order of the gathered points decides which get dew.
 */
import { type Brush, outline, type Point, steps } from "../brush";
import { mix, PAPER, type Tones, tones, WOOD } from "../colour";
import { dew } from "../parts";
import type { Head } from "./look";

/**
 * Measures of one band: high is the rise from foot to tip, wide the full width at its broadest,
 * lean the sideways shift reached at the tip, phase the start of the wave in radians, swing the
 * wave's reach at the tip.
 */
interface Sway {
  high: number;
  wide: number;
  lean: number;
  phase: number;
  swing?: number;
}

/** A band that sways upwards out of one place; answers its tip. */
function ribbon(b: Brush, x: number, y: number, { high, wide, lean, phase, swing = 20 }: Sway, tone: Tones): Point {
  const left: Point[] = [];
  const right: Point[] = [];
  for (const part of steps(40)) {
    // Lean grows with the square of the way up and the wave grows evenly, so both are zero at the
    // foot and the band stays rooted at x.
    const middle = x + lean * part ** 2 + Math.sin(part * 7 + phase) * swing * part;
    // Half the width: about 0.5 of the full breadth at the foot, all of it near part 0.43, nothing
    // at the tip. A sine rounded below zero would give NaN under the power 0.7, which || 0 turns
    // into 0.
    const half = (wide * Math.sin(Math.PI * (0.12 + part * 0.88)) ** 0.7) / 2 || 0;
    const tilt = Math.cos(part * 7 + phase) * 4;
    const up = y - high * part;
    left.push([middle - half - 1, up + tilt]);
    // Right points go in at the front, so the outline runs up the left edge and back down the
    // right without crossing itself.
    right.unshift([middle + half + 1, up - tilt]);
  }
  b.body(outline([...left, ...right]), tone, 8);
  // Repeats the sums for middle and up at part 1; change them together or the dew leaves the tip.
  // With x -48, y 4, high 262, lean -66 and phase 0.4 the tip is about [-96, -258].
  return [x + lean + Math.sin(7 + phase) * swing, y - high];
}

/** A pearl for the ear among kelp: the noise stays beyond the shore. */
export const pearlKelp: Head = (b, { light, isRipe, isTired, hue, leaf }) => {
  const band = (x: number, high: number, phase: number, lean: number) =>
    isTired
      ? b.leaf([x * 0.6, 4], { long: high * 0.72, wide: 56, turn: lean < 0 ? -118 : -62, bend: lean * 1.5 }, hue)
      : ribbon(b, x, 4, { high, wide: 54, phase, lean }, hue);
  const tips = [band(-48, 262, 0.4, -66), band(48, 276, 2.2, 70), band(-20, 356, 1.4, -34), band(24, 366, 3.6, 30)];
  // Tired, the pearl of radius 58 rests right on the ground at 0.
  const y = isTired ? -58 : -128;
  if (light > 0.5) b.glow(0, y, 110, "#E4ECFF", 0.7);
  const pearl = b.orb(
    mix("#C9C9E0", "#FFFFFF", light),
    mix("#A9A9D0", "#F1F0FF", light),
    mix("#7C7BB4", "#B9C4F6", light),
    "#6468B0",
  );
  b.oval(0, y, 58, 58, pearl, 9);
  b.oval(-20, y - 22, 12, 9, "#FFFFFF");
  if (!isTired) {
    // Two short bands in front of the pearl rise to about its middle and seem to hold it.
    ribbon(b, -44, 12, { high: 146, wide: 48, phase: 2.8, lean: -40, swing: 14 }, leaf);
    ribbon(b, 46, 12, { high: 136, wide: 48, phase: 0.6, lean: 44, swing: 14 }, leaf);
  }
  if (isRipe) for (const [x, top] of [tips[0]!, tips[1]!, tips[3]!]) dew(b, x, top + 16);
};

/** Commas grow here. What comes after them may wait. */
export const commas: Head = (b, { open, light, isRipe, isTired, leaf }) => {
  const cream = {
    ...PAPER,
    light: mix("#DAD2DC", "#F2E8F0", light),
    base: mix("#B8AEC2", "#DCCBE0", light),
    mid: mix("#857CA8", "#C3A9EC", light),
  };
  const bloom = (x: number, y: number, size: number, turn: number) => {
    b.stem(
      [
        [x * 0.2, 6],
        [x * 0.3, y * 0.4],
        [x * 1.1, y * 0.6],
        [x, y + 20 * size],
      ],
      20,
      12,
      leaf,
    );
    b.at(
      x,
      y,
      () =>
        b.body(
          "M2 -56C36 -56 58 -30 58 4C58 58 14 102 -52 108Q-62 106 -54 98C-26 80 -14 64 -16 50C-42 44 -58 24 -58 -2C-58 -32 -32 -56 2 -56Z",
          cream,
          12,
        ),
      { turn, scale: size },
    );
  };
  for (const side of [-1, 1])
    b.leaf(
      [side * 20, 10],
      { long: isTired ? 150 : 176, wide: 48, turn: -90 + side * 34, bend: side * (isTired ? 84 : 40) },
      leaf,
    );
  // Tired commas hang at fixed heights, so open has no effect here, and neither glow nor dew
  // follows.
  if (isTired) {
    bloom(-104, -78, 0.78, 34);
    bloom(112, -62, 0.72, -40);
    bloom(26, -120, 0.9, 62);
    return;
  }
  // Closed commas stand at 0.55 of their height, so the middle one rises from -158.4 to -288 while
  // opening.
  const tall = 0.55 + 0.45 * open;
  bloom(-98, -168 * tall, 0.9, 8);
  bloom(92, -132 * tall, 0.8, -8);
  if (light > 0.5) b.glow(0, -278 * tall, 120, "#D9C8FF", 0.7);
  bloom(-2, -288 * tall, 1.12, 0);
  if (isRipe) for (const dot of [0, 1, 2]) dew(b, 96 + dot * 46, -268, 18, false);
};

/** A paper boat that has come home; the water holds it like petals. */
export const mooredBoat: Head = (b, { open, light, isRipe, isTired, hue, lamp }) => {
  const water = { ...hue, light: mix("#B4CCE4", "#E4F0FF", light), base: mix(hue.base, "#8FB4E8", 0.5) };
  const rise = isTired ? 0.4 : 0.7 + 0.3 * open;
  // The outer pair goes first, since the dew below takes the first two points. At rise 1 the turns
  // hold as written; at 0.7 the factor 1.15 spreads -166 to -177.4, so the petals lie flatter, and
  // they are 9% shorter.
  const petals = (
    [
      [-166, 52, 200],
      [-14, -52, 200],
      [-138, 30, 208],
      [-42, -30, 204],
    ] as const
  ).map(([turn, bend, long]) =>
    b.leaf(
      [0, 0],
      {
        long: long * (0.7 + 0.3 * rise),
        wide: 96,
        turn: -90 + (turn + 90) * (isTired ? 1 : 1.5 - rise * 0.5),
        bend: isTired ? 0 : bend,
        fat: 0.85,
      },
      water,
    ),
  );
  if (!isTired) {
    b.box(-128, -176 * rise, 28, 176 * rise + 6, 10, WOOD, 6);
    b.box(-134, -182 * rise, 40, 18, 8, WOOD, 4);
  }
  if (light > 0.5) b.glow(10, -190, 150, lamp, 0.7);
  b.at(
    10,
    isTired ? -44 : -78,
    () => {
      b.body(
        "M-66 -50L2 -186Q6 -192 10 -186L78 -50Z",
        b.lit("#FFFFFF", mix("#D4CEE4", "#FFF0CC", light), mix("#9C96C8", lamp, light * 0.8)),
        8,
      );
      b.path("M6 -190L78 -50H22Z", "#7570A8", `opacity="${0.4 - light * 0.2}"`);
      b.body("M-138 -92L-52 -50H64L150 -92L96 30H-84Z", { ...PAPER, light: "#FFFFFF" }, 10);
      b.path("M-84 30L6 -50L96 30Z", "#7570A8", 'opacity="0.3"');
    },
    { scale: 0.78 + 0.22 * open, turn: isTired ? -13 : -3 },
  );
  if (!isTired) b.line(`M-114 ${-140 * rise}Q-150 -96 -108 -92`, "#F2E2C4", 7);
  const wave =
    "M-158 -18C-140 -62 -92 -66 -66 -34C-42 -72 10 -74 34 -36C60 -70 108 -66 126 -32C140 -48 158 -38 160 -18C152 18 90 28 0 28S-152 20 -158 -18Z";
  b.body(wave, water, 11);
  b.line(
    "M-140 -26C-124 -46 -96 -46 -78 -22M-50 -28C-30 -52 6 -52 24 -24M52 -26C70 -48 98 -46 112 -22",
    "#FFFFFF",
    7,
    0.4,
  );
  if (isRipe) for (const [x, y] of petals.slice(0, 2)) dew(b, x, y + 28);
};

/** Silk in slow loops, tied over a bump in the road. */
export const slowSilk: Head = (b, { open, light, isRipe, isTired, hue, lamp }) => {
  const silk = (color: string) => {
    const shown = mix(mix(color, "#A594B4", 0.4), mix(color, lamp, 0.15), light);
    return {
      ...tones(shown),
      light: mix(shown, "#FFFFFF", 0.55),
      base: shown,
      mid: mix(shown, "#8A5A80", 0.4),
      deep: mix(shown, "#5A3C74", 0.62),
    };
  };
  const [gold, peach] = [silk("#F6D48E"), silk("#F0AE86")];
  const mound = "M-164 4C-150 -66 -84 -96 0 -96S150 -66 164 4Q80 26 0 26T-164 4Z";
  b.body(mound, { ...hue, light: "#F2D49A", base: "#C99A5E" }, 14);
  b.clip(mound, () => {
    for (const x of [-128, -40, 48, 136])
      b.path(`M${x - 24} 40L${x + 6} -110H${x + 44}L${x + 14} 40Z`, "#4A3A68", 'opacity="0.72"');
  });
  const loop = (turn: number, size: number, tone: Tones) =>
    b.at(
      0,
      -96,
      () => {
        b.body("M0 6C-30 -40 -84 -116 -62 -170C-46 -208 46 -208 62 -170C84 -116 30 -40 0 6Z", tone, 11);
        // The inner face takes the tones in reverse, which makes the loop look hollow.
        b.body(
          "M0 -20C-16 -60 -50 -116 -38 -152C-28 -176 28 -176 38 -152C50 -116 16 -60 0 -20Z",
          { ...tone, light: tone.deep, base: tone.mid, mid: tone.base, deep: tone.light },
          5,
        );
      },
      { turn, scale: size },
    );
  // The side loops turn by 72 * spread: 39.6 closed, 72 open, and 93.6 tired, so that they sink
  // past a right angle.
  const spread = isTired ? 1.3 : 0.55 + 0.45 * open;
  const size = isTired ? 0.72 : 0.68 + 0.32 * open;
  if (!isTired) loop(4, size * 1.08, gold);
  for (const side of [-1, 1]) {
    // The tail is drawn for the left; a scale of -1 mirrors it for the right. It comes before its
    // loop, which overlaps it.
    b.at(side * 12, -92, () => b.body("M-22 0C-30 40 -96 34 -104 104L-72 88L-54 116C-50 66 14 60 22 4Z", peach, 8), {
      scale: [-side, isTired ? 0.8 : 1],
    });
    loop(side * 72 * spread, size * 0.92, peach);
  }
  if (light > 0.5) b.glow(0, -100, 90, lamp, 0.9);
  b.oval(0, -98, 32, 28, b.orb(mix("#E4D4C8", "#FFFFF4", light), gold.base, gold.mid), 5);
  if (!isRipe) return;
  dew(b, -172, -84);
  dew(b, 176, -88);
};
