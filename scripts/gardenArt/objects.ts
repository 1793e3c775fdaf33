/*
 * Paints single objects for the garden, a bottle, a desk and two round stamps, and gives each back
 * as the string that the brush finishes. A table ties a name to a picture size and a drawing
 * function; paintObject looks the name up, makes a brush of that size, lets the function draw and
 * closes the brush. The drawing functions use fixed coordinates made for their size, so a new size
 * in the table does not rescale a drawing. Both stamps get their uneven edge from one shared
 * outline helper.
 */
import { type Brush, createBrush, type Point } from "./brush";
import { BRASS, PAPER, tones, WOOD } from "./colour";
import { star } from "./parts";

/**
 * A flat, blurred shadow, 7 percent as high as it is wide: a half width of 260 gives a half height
 * of about 18. Callers draw it first so that the object stands on top of it.
 */
const ground = (b: Brush, x: number, y: number, half: number) =>
  b.oval(x, y, half, half * 0.07, "#05070F", 0, `opacity="0.55" filter="${b.blur(8)}"`);

/** Its middle stays dark and calm: a card with a text will lie there. */
function bottle(b: Brush) {
  ground(b, 410, 876, 260);
  b.body(
    "M324 226V300C324 350 290 366 236 404C168 452 132 530 132 628C132 790 196 876 290 880H510C604 876 668 790 668 628C668 530 632 452 564 404C510 366 476 350 476 300V226Z",
    b.lit("#5F70B4", "#414F96", "#262E66", "#1D2352"),
    30,
    { shade: 0.5, rim: 0.9 },
  );
  // The hollow of the bottle, a smaller outline within the glass. What stays uncovered around it
  // reads as the thickness of the wall.
  b.path(
    "M346 240V306C346 364 304 384 252 420C192 464 160 536 160 628C160 764 212 846 296 850H504C588 846 640 764 640 628C640 536 608 464 548 420C496 384 454 364 454 306V240Z",
    b.ray(360, 600, 330, "#2E3874", "#212858", "#191E46"),
  );
  // The dark oval after this one is smaller and sits 6 units up and to the left, so a thin bright
  // rim is left, wider on the right.
  b.oval(400, 832, 190, 26, b.across("#B9C9FA", "#6C80CC", "#39458C"), 0, 'opacity="0.5"');
  b.oval(394, 826, 160, 15, "#12163A", 0, 'opacity="0.6"');
  b.line("M186 640C186 540 222 476 286 434", "#FFFFFF", 24, 0.5);
  b.line("M196 716Q200 746 214 772", "#FFFFFF", 20, 0.3);
  b.line("M616 560C628 640 612 742 566 800", "#A9BCFA", 11, 0.35);
  b.line("M362 254V318", "#FFFFFF", 11, 0.4);
  // The cork ends at 236, and the collar drawn later, from 208 to 254, covers that lower edge.
  b.body("M334 92Q400 76 466 92L458 236H342Z", WOOD, 14);
  b.oval(400, 94, 66, 17, b.across("#EBCBA6", "#B98D70"));
  for (const [x, y, size] of [
    [372, 140, 6],
    [424, 124, 5],
    [408, 176, 7],
    [382, 198, 4],
    [436, 186, 5],
  ] as const)
    b.oval(x, y, size, size * 0.7, "#5E3F4C", 0, 'opacity="0.4"');
  b.box(302, 208, 196, 46, 23, b.lit("#DCE5FF", "#8095DC", "#3C478E"), 10);
  b.line("M322 316Q400 342 478 316M322 328Q400 354 478 328", "#CDB291", 8);
  b.line("M446 334Q470 366 486 396", "#CDB291", 6);
  // Drawn around its own origin, so tag, hole and star turn together by 24 degrees.
  b.at(
    500,
    420,
    () => {
      b.body("M-24 -28L0 -48L24 -28V56Q24 64 16 64H-16Q-24 64 -24 56Z", PAPER, 6);
      b.oval(0, -24, 6, 6, "#4A3A5C");
      b.path(star(0, 20, 17), "#C45A3A", 'opacity="0.85"');
    },
    { turn: 24 },
  );
}

function letterDesk(b: Brush) {
  ground(b, 404, 796, 330);
  // The middle of the lamp's globe. Glow, globe and spots follow both values, but foot and post
  // take only x and keep fixed heights. A new y alone would therefore pull the globe off its post,
  // which now reaches 8 units into it.
  const [x, y] = [176, 214];
  for (const [leg, side] of [
    [126, 1],
    [674, -1],
  ] as const)
    b.body(
      `M${leg - 34} 640H${leg + 34}Q${leg + 22} 720 ${leg + 4 - 6 * side} 800Q${leg - 6 * side} 808 ${leg - 16 - 2 * side} 800Q${leg - 26} 720 ${leg - 34} 640Z`,
      { ...WOOD, light: WOOD.base, base: WOOD.mid },
      9,
    );
  b.body("M70 520H730V640Q730 664 706 664H94Q70 664 70 640Z", b.lit(WOOD.base, WOOD.mid, WOOD.deep), 18);
  b.box(236, 556, 328, 78, 14, b.lit(WOOD.mid, WOOD.deep), 5);
  b.oval(400, 595, 17, 17, BRASS, 4);
  b.body(
    "M148 296H652L748 506Q752 530 728 530H72Q48 530 52 506Z",
    b.lit("#D2A884", "#A57A66", "#735366", "#4F3A5C"),
    14,
    { rim: 0.8 },
  );
  // The lines start 15 units further out at both ends with each step, as the desk top widens
  // towards the viewer, and their bow flattens: the last one runs straight at 494.
  for (const grain of [0, 1, 2, 3, 4])
    b.line(
      `M${140 - grain * 15} ${334 + grain * 40}Q400 ${326 + grain * 42} ${660 + grain * 15} ${338 + grain * 39}`,
      "#3F2A4C",
      3,
      0.22,
    );
  b.body("M258 322H542L584 494H216Z", b.lit("#5A68AE", "#38427F", "#222956"), 9);
  b.line("M272 332H528L566 484H234Z", BRASS.base, 3.5, 0.6);
  // A raw group, because the letter is skewed as well as turned. The closing tag below must stay
  // paired with it, or all that follows would be skewed too.
  b.add('<g transform="translate(618 452) rotate(11) skewX(-8)">');
  b.body("M-54 -36H54V36H-54Z", PAPER, 5);
  b.line("M-54 -36L0 8L54 -36", "#7F79A8", 4);
  b.oval(0, 6, 11, 11, "#C45A3A");
  b.add("</g>");
  // Comes after the desk, so the light falls on the wood, and before the globe, so the globe keeps
  // a clear edge.
  b.glow(x, y, 172, "#FFCB82", 0.75);
  b.oval(222, 364, 78, 26, "#FFC67A", 0, `opacity="0.3" filter="${b.blur(16)}"`);
  b.body(`M${x - 48} 346Q${x} 322 ${x + 48} 346Q${x} 366 ${x - 48} 346Z`, BRASS, 5);
  b.box(x - 8, 280, 16, 62, 6, BRASS, 3);
  b.oval(x, y, 74, 74, b.orb("#FFF8E8", "#FFE6B6", "#F2BE78", "#B9785E"), 10);
  for (const [dx, dy, size] of [
    [-26, -18, 13],
    [20, 8, 18],
    [-10, 32, 9],
    [30, -32, 7],
  ] as const)
    b.oval(x + dx, y + dy, size, size, "#D99A62", 0, 'opacity="0.3"');
  // The ink pot and its dark mouth are drawn after the quill and hide its lower end at 330.
  b.stem(
    [
      [606, 330],
      [610, 290],
      [616, 262],
      [632, 220],
    ],
    8,
    5,
    "#EDE6F4",
  );
  b.leaf([618, 274], { long: 214, wide: 66, turn: -70, bend: 16, fat: 0.7 }, tones("#C4C1EA"));
  b.body(
    "M560 372V336Q560 322 576 322H636Q652 322 652 336V372Q652 390 606 390T560 372Z",
    b.lit("#8EA3E6", "#3F4C98", "#1D2354"),
    9,
  );
  b.oval(606, 325, 34, 9, "#12163A");
}

/** A soft blob around the middle of a stamp: each bump as far out as its number says. */
function blob(size: number, bumps: readonly number[]): string {
  // Spreads the points evenly around 256, the middle of a 512 picture. An empty list has no point
  // to start from and throws.
  const points = bumps.map((more, index): Point => {
    const turn = (index / bumps.length) * Math.PI * 2;
    return [256 + Math.cos(turn) * (size + more), 256 + Math.sin(turn) * (size + more)];
  });
  // Half way between a point and its follower; the remainder leads from the last point back to the
  // first.
  const between = (index: number) => {
    const [from, to] = [points[index % points.length]!, points[(index + 1) % points.length]!];
    return `${((from[0] + to[0]) / 2).toFixed(1)} ${((from[1] + to[1]) / 2).toFixed(1)}`;
  };
  // The points only steer the curves, which begin and end at the midpoints, so neighbouring curves
  // meet without a corner. The edge therefore stays inside the furthest points: radii of 227 and
  // 201 in turn give a line that swings between about 220 and 207.
  return `M${between(points.length - 1)}${points.map(([x, y], index) => `Q${x.toFixed(1)} ${y.toFixed(1)} ${between(index)}`).join("")}Z`;
}

function waxStamp(b: Brush) {
  // The spread fills in what tones returns, and the five named tones after it win.
  const wax = {
    ...tones("#C45A3A"),
    glow: "#F4A184",
    light: "#EE9474",
    base: "#C45A3A",
    mid: "#93384A",
    deep: "#5C2344",
  };
  const colors = ["#FFE7D6", "#3B1238"] as const;
  b.body(blob(212, [8, 14, 7, 15, 10, 6, 13, 9, 17, 10, 8, 14, 6]), wax, 22, { rim: 0.7, colors });
  // The tones run from dark to light here, the reverse of the raised crescent below, which makes
  // the disc look pressed in. Its ring does the same.
  b.oval(256, 256, 158, 158, b.lit(wax.mid, "#B04A3E", "#D06A4C"));
  b.oval(256, 256, 158, 158, "none", 0, `stroke="${b.lit(wax.deep, wax.base, wax.glow)}" stroke-width="9"`);
  // Dashes of length 1 with round caps become dots as wide as the stroke, one every 18 units.
  b.oval(
    256,
    256,
    134,
    134,
    "none",
    0,
    `stroke="${wax.glow}" stroke-width="6" stroke-dasharray="1 17" stroke-linecap="round" opacity="0.45"`,
  );
  b.body("M236 148A112 112 0 1 0 356 300A92 92 0 0 1 236 148Z", b.lit(wax.glow, "#DE7453", wax.base), 9, {
    light: 0.5,
    rim: 0.9,
    colors,
  });
  b.line("M186 262Q206 284 228 266M190 276l-8 12M207 282l-1 14M224 276l8 11", wax.deep, 7, 0.7);
  for (const [x, y, size] of [
    [318, 196, 11],
    [350, 232, 7],
    [300, 164, 6],
  ] as const)
    b.oval(x, y, size, size, wax.glow, 3);
}

/** The moon as a postmark, with the waves that say: it is on its way. */
function moonStamp(b: Brush) {
  const gold = { ...BRASS, glow: "#F6DCA4", light: "#CFAE76", base: "#B28C4A", mid: "#8A6558", deep: "#523A58" };
  const colors = ["#FFF6DE", "#2E1840"] as const;
  // Takes turns between 13 out and 13 in, which makes 18 scallops. The count has to stay even, or
  // two equal bumps would meet where the ring closes.
  const edge = Array.from({ length: 36 }, (_, index) => (index % 2 ? -13 : 13));
  b.body(blob(214, edge), gold, 20, { rim: 0.7, colors });
  b.oval(256, 256, 162, 162, b.lit("#4A3A66", "#5A4870", "#7C6070"));
  b.oval(256, 256, 162, 162, "none", 0, `stroke="${b.lit(gold.deep, gold.base, gold.glow)}" stroke-width="9"`);
  // The waves run from 80 to 432, past the disc on both sides. The clip with radius 156 trims them
  // just inside the ring, whose stroke begins at 157.5.
  b.clip("M100 256A156 156 0 1 1 412 256A156 156 0 1 1 100 256Z", () => {
    for (const y of [322, 352, 382])
      b.line(`M80 ${y}q22 -18 44 0t44 0t44 0t44 0t44 0t44 0t44 0t44 0`, gold.light, 11, 0.85);
  });
  // Follows the waves, so the moon lies over the crests of the highest one.
  b.oval(256, 226, 94, 94, b.orb("#FFF4DA", gold.glow, gold.light, gold.base), 10);
  for (const [x, y, size] of [
    [216, 190, 15],
    [300, 262, 19],
    [304, 176, 10],
  ] as const)
    b.oval(x, y, size, size, gold.mid, 0, 'opacity="0.28"');
  b.line("M206 232Q222 250 238 232M274 232Q290 250 306 232", gold.deep, 9, 0.75);
}

const objects: Readonly<Record<string, readonly [width: number, height: number, draw: (brush: Brush) => void]>> = {
  "seal-bottle-empty-v5": [800, 920, bottle],
  "night-post-desk-v3": [800, 840, letterDesk],
  "seal-wax-stamp-v3": [512, 512, waxStamp],
  "night-post-stamp-v2": [512, 512, moonStamp],
};

export const objectNames = Object.keys(objects);

export function paintObject(name: string): string {
  // A name that is not in the table throws here, before a brush is made.
  const [width, height, draw] = objects[name]!;
  const b = createBrush(name, width, height);
  draw(b);
  return b.finish();
}
