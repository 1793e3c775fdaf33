/*
 * Draws heavy heads that rest on the ground near the origin and pile upwards. Besides open and
 * light, two flags matter here: isTired switches to a sunken or fallen pose, and isRipe hangs dew
 * on the tips. Where leaves carry the dew, b.leaf both paints a leaf and returns its tip, so the
 * leaf calls are needed even when no dew follows. Dew on leaves is placed outside the scaled
 * frames, so it is not squashed with the head.
 */
import { BRASS, mix, PAPER, STONE, tones } from "../colour";
import { dew, moss, stone } from "../parts";
import type { Head } from "./look";

/** Three stones that nothing topples, with moss on top that carries the dew on pins. */
export const cairn: Head = (b, { open, light, isRipe, isTired, hue, leaf }) => {
  const isLow = open < 0.5;
  // Each entry is centre x, centre y, half width, half height and turn, from the bottom up. Being
  // tired outranks open: the third stone then lies on the ground at the right. Otherwise a low
  // cairn has two stones and an open one three.
  const stones = isTired
    ? ([
        [-6, -22, 140, 56, 0],
        [6, -108, 104, 42, 9],
        [148, 12, 52, 32, 24],
      ] as const)
    : isLow
      ? ([
          [0, -28, 150, 62, -2],
          [-8, -128, 104, 48, 4],
        ] as const)
      : ([
          [0, -32, 152, 62, -2],
          [8, -134, 112, 50, 4],
          [-8, -214, 76, 38, -5],
        ] as const);
  // When tired, the last entry is the fallen stone, so the moss and pins have to sit on the
  // second.
  const top = isTired ? stones[1]! : stones[stones.length - 1]!;
  const [x, y, wide] = [top[0], top[1] - top[3] * 0.55, top[2]];
  for (const [sx, sy, rx, ry, turn] of stones) stone(b, sx, sy, rx, ry, turn, STONE);
  moss(b, -94, -56, 58, 30, leaf, 6);
  if (!isTired) moss(b, stones[1]![0] + 66, stones[1]![1] - 14, 40, 24, leaf, 5);
  const pins = isTired
    ? [
        [-26, 50, -64],
        [24, 44, 70],
      ]
    : isLow
      ? [
          [-18, 56, -8],
          [20, 44, 10],
        ]
      : [
          [-46, 80, -16],
          [-16, 112, -6],
          [18, 96, 7],
          [50, 70, 20],
        ];
  for (const [dx, long, lean] of pins as [number, number, number][]) {
    // The pin offsets are written for a top stone 76 wide and stretched to the actual one: on the
    // tired cairn's 104, an offset of 24 becomes about 33. Lean is in degrees, with 0 pointing
    // straight up.
    const [from, turn] = [x + (dx * wide) / 76, (lean * Math.PI) / 180];
    const [tipX, tipY] = [from + Math.sin(turn) * long * 1.1, y - 26 - Math.cos(turn) * long];
    b.stem(
      [
        [from, y],
        [from, y - long / 2],
        [tipX, tipY + 20],
        [tipX, tipY],
      ],
      10,
      7,
      leaf,
    );
    if (isRipe) dew(b, tipX, tipY - 6, 18, false, 46);
    else b.oval(tipX, tipY - 4, 12, 17, b.lit(hue.glow, hue.base, hue.mid), 3);
  }
  moss(
    b,
    x,
    y + 8,
    wide,
    isTired ? 30 : 34 + 20 * light,
    { ...leaf, light: mix(leaf.light, "#D4F0A4", light * 0.5) },
    11,
  );
};

/** The court has risen: the gavel sleeps on a pillow. */
export const recess: Head = (b, { open, light, isRipe, isTired, leaf }) => {
  const linen = { ...PAPER, light: mix("#D9D4E4", "#FFF9EE", light), base: mix("#B9B3D0", "#E6DCDD", light) };
  // A tired head has no leaves and therefore no dew either, even if isRipe is set.
  if (!isTired)
    for (const [turn, bend] of [
      [-172, 26],
      [-8, -26],
    ] as const) {
      const tip = b.leaf([0, -50], { long: 170 + 34 * open, wide: 92, turn, bend, fat: 0.8 }, leaf);
      if (isRipe) dew(b, tip[0], tip[1] + 28);
    }
  b.body(
    "M-136 -98Q-158 -124 -122 -118Q0 -146 122 -118Q158 -124 136 -98Q156 -54 138 -12Q156 16 120 10Q0 28 -120 10Q-156 16 -138 -12Q-156 -54 -136 -98Z",
    linen,
    17,
  );
  b.line("M-118 -4Q0 12 118 -4", linen.deep, 5, 0.35);
  b.line("M-64 -52Q-44 -34 -24 -52M24 -52Q44 -34 64 -52", linen.deep, 9, 0.65);
  const ivory = {
    ...tones("#E2CBA6"),
    light: mix("#E6D8C4", "#FFF8E4", light),
    base: mix("#BFA68E", "#F4DDAE", light),
  };
  b.at(
    -22,
    isTired ? -126 : -156,
    () => {
      b.body("M-11 20H11L14 170Q0 184 -14 170Z", tones("#B98A68"), 5);
      b.box(-86, -44, 172, 88, 22, ivory, 12);
      // The x is the band's left edge: with a width of 22, -62 and 40 give bands from -62 to -40
      // and from 40 to 62, equal on both sides.
      for (const x of [-62, 40]) b.box(x, -48, 22, 96, 8, BRASS, 4);
    },
    { turn: isTired ? 262 : 228, scale: 0.92 },
  );
};

/** A fan of pages; one corner stays folded for tomorrow, and nothing else. */
export const dogEar: Head = (b, { open, light, isRipe, isTired, leaf, lamp }) => {
  const page = "M-38 6L-90 -204Q-92 -220 -76 -220H76Q92 -220 90 -204L38 6Q0 16 -38 6Z";
  // Tired pages fall wider apart than open ones ever do, 1.25 against at most 1, and closed ones
  // keep 0.45 of the spread.
  const spread = isTired ? 1.25 : 0.45 + 0.55 * open;
  const size = isTired ? 0.78 : 0.8 + 0.2 * open;
  const shades = [PAPER.deep, PAPER.mid, PAPER.base];
  const lean = isTired ? 24 : 8;
  // Goes from the outermost page inwards, each lighter and on top of the one before. Fully open,
  // they stand at -46, -28 and -10 degrees. The index also picks from shades, so both lists need
  // the same length.
  for (const [index, turn] of [-54, -36, -18].entries())
    b.at(0, 4, () => b.body(page, b.lit(mix(shades[index]!, "#FFFFFF", 0.35), shades[index]!, PAPER.deep), 8), {
      turn: lean + turn * spread,
      scale: size,
    });
  const gold = b.lit(mix("#E3C99A", "#FFF9DC", light), mix("#BE9E78", lamp, light), mix("#86687A", "#B9803C", light));
  b.at(
    0,
    4,
    () => {
      b.body(
        "M-62 6L-88 -204Q-90 -220 -74 -220H16L86 -150L62 6Q0 16 -62 6Z",
        b.lit("#DDD6E6", "#C4BBD4", "#948CBA"),
        9,
      );
      // The first line is short, ending at x 14, to stay clear of the folded corner, which begins
      // at 16.
      for (const [y, half] of [
        [-150, 36],
        [-118, 56],
        [-86, 50],
        [-54, 50],
      ] as const)
        b.line(`M-58 ${y}h${half * 2}`, "#6A70B0", 8, 0.45);
      if (light > 0.5) b.glow(40, -176, 104, lamp, 0.9);
      b.body("M16 -220L86 -150H30Q16 -150 16 -164Z", gold, 6, { colors: ["#FFF8DC", "#4A2448"] });
    },
    { turn: lean, scale: size },
  );
  const tips = (
    [
      [-164, 36],
      [-16, -36],
    ] as const
  ).map(([turn, bend]) => b.leaf([0, 10], { long: 172, wide: 72, turn, bend }, leaf));
  if (isRipe) for (const [x, y] of tips) dew(b, x, y + 28);
};

/** A quilt that has folded its arms around a small light. */
export const quiltHug: Head = (b, { open, light, isRipe, isTired, hue, leaf, lamp }) => {
  const down = {
    ...hue,
    light: mix("#DCCBCB", "#E4CCC2", light),
    base: mix("#B9A5B2", "#E8C2B4", light),
    mid: "#8E769C",
    deep: "#5B4A7E",
  };
  const high = isTired ? 0.66 : 0.74 + 0.26 * open;
  // Painted before the quilt, so the leaves come out from behind it; the tips are kept for the dew
  // at the end.
  const tips = (
    [
      [-164, 40],
      [-16, -40],
    ] as const
  ).map(([turn, bend]) => b.leaf([0, 6], { long: 214, wide: 84, turn, bend }, leaf));
  b.at(
    0,
    6,
    () => {
      const hood =
        "M-126 -6C-150 -70 -138 -176 -72 -222C-50 -250 -16 -262 8 -252C40 -250 62 -238 76 -220C138 -176 150 -70 126 -6C100 14 -100 14 -126 -6Z";
      b.body(hood, down, 18);
      b.clip(hood, () => {
        // Seven crossing pairs, 62 apart, reach beyond the hood on both sides, and the clip trims
        // them to its outline.
        for (let seam = -3; seam < 4; seam += 1)
          b.line(
            `M${seam * 62 - 130} 20L${seam * 62 + 130} -270M${seam * 62 + 130} 20L${seam * 62 - 130} -270`,
            down.deep,
            5,
            0.3,
          );
      });
      if (light > 0.5) b.glow(0, -156, 120, lamp, 0.9);
      b.oval(0, -156, 66, 64, { ...down, light: "#FFFFFF" }, 7);
      b.oval(
        0,
        -154,
        50,
        49,
        b.orb(mix("#EAE4F2", "#FFFBEE", light), mix("#CCC3E0", "#FFD9B0", light), mix("#9C92C4", "#F08F86", light)),
      );
      b.line("M-30 -154Q-20 -142 -10 -154M10 -154Q20 -142 30 -154", mix("#5A5090", "#8A4456", light), 6);
      // One arm shape serves both sides by a mirrored scale; the second, mirrored arm lies over
      // the first.
      for (const side of [1, -1])
        b.at(
          0,
          0,
          () => {
            b.body(
              "M-134 -112C-164 -60 -140 -14 -92 -20C-40 -32 20 -46 56 -56C88 -66 84 -106 50 -104C0 -98 -50 -88 -84 -98Q-114 -132 -134 -112Z",
              { ...down, light: mix(down.light, "#FFFFFF", 0.3) },
              12,
            );
            b.line("M30 -101Q22 -80 28 -54", down.deep, 5, 0.4);
          },
          { scale: [side, 1] },
        );
    },
    { scale: [0.96, high] },
  );
  if (isRipe) for (const [x, y] of tips) dew(b, x, y + 28);
};
