/*
 * Draws heads that stand on the origin and rise into negative y, as cups, bowls, flames and buds.
 * Hollow ones are layered in a fixed order: back or inside first, then the contents, then the
 * front wall, so that the contents seem to lie within. The number open widens or spreads the shape
 * and light warms or brightens the contents. The seal and the bowl return early while less than
 * half open, so whatever comes after that point belongs to the open state.
 */
import { outline, type Point, steps, trail } from "../brush";
import { BRASS, mix, tones } from "../colour";
import { crescent } from "../parts";
import type { Head } from "./look";

/** A tulip of glass, filled with liquid moonlight up to a mark. */
export const measure: Head = (b, { open, light, leaf }) => {
  const [top, wide] = [-172, 56 + 46 * open];
  const [round, lobe] = [wide * (0.2 + 0.1 * open), 34 - 4 * open];
  // Angle 0 is the right end of the mouth, a quarter turn the front and pi the left. The wave has
  // five crests per turn, and each lifts the edge by up to lobe, or 0.8 of it along the front.
  // Fully open, the front crest at 0.3 pi rises 24, while a trough, where the wave is -1, rises 0.
  const rim = (turn: number): Point => {
    const wave = Math.cos(5 * turn + Math.PI / 2);
    const rise = lobe * (0.5 + 0.5 * wave) ** 1.4 * (Math.sin(turn) > 0 ? 0.8 : 1);
    return [wide * Math.cos(turn) * (1 + 0.05 * wave), top + round * Math.sin(turn) - rise];
  };
  const arc = (from: number, to: number) => steps(60).map((part) => rim(from + (to - from) * part));
  const [[right, rightY], [left]] = [rim(0), rim(Math.PI)];
  b.path(outline(arc(0, 2 * Math.PI)), b.lit("#8A9EDD", "#4A5AA4", "#2A336E"));
  // The liquid climbs with light: its surface is at about -65 near light 0 and at about -144 at
  // light 1.
  const level = top + 172 * (0.62 - 0.46 * light);
  // Narrows the surface as it sinks into the tapering cup: at light 0.5 it is about 0.92 of the
  // full width. Above light 0.91 the difference turns negative, and the power of 1.6 would then
  // give NaN without the max.
  const across = wide * (1 - Math.max(0, 0.42 - 0.46 * light) ** 1.6 * 1.1);
  if (light) b.oval(0, level, across * 0.95, (round * 0.84 * across) / wide, b.orb("#FFFFFF", "#EEF3FF", "#B9CAFF"));
  // Joins the front half of the rim, which ends at the left, to a curve down to the origin and up
  // again to the right end.
  const front = `${trail(arc(0, Math.PI))}C${left - wide * 0.14} -86 -50 -2 0 0C50 -2 ${right + wide * 0.14} -86 ${right} ${rightY}Z`;
  b.group(`filter="${b.volume(14, { shade: 0.55, rim: 0.85 })}"`, () => {
    b.path(front, b.lit(["#B7C6F4", 0.86], ["#7C90D4", 0.84], ["#414E9A", 0.9], "#262D64"));
    if (light)
      b.path(
        front,
        b.down(
          ["#FFFFFF", 0],
          ["#FFFFFF", 0.1, 0.14],
          ["#F3F6FF", 0.96, 0.26],
          ["#C3D2FF", 0.95, 0.5],
          ["#7F97EC", 0.8, 0.8],
          ["#4C5DB4", 0.4, 1],
        ),
        `opacity="${0.5 + light * 0.5}"`,
      );
  });
  for (const mark of [0, 1, 2])
    b.line(
      `M${-wide * 0.12} ${top + 76 + mark * 23}h${wide * (mark === 1 ? 0.2 : 0.32)}`,
      light > 0.5 ? "#5064BC" : "#E4EBFF",
      6,
      0.8,
    );
  b.line(trail(arc(0, Math.PI)), b.across("#FFFFFF", "#DCE5FF", "#93A4E4"), 6.5);
  b.line(trail(arc(Math.PI, 2 * Math.PI)), "#B9C7F4", 4, 0.75);
  for (const side of [-1, 1])
    b.body(`M0 10C${50 * side} 4 ${62 * side} -26 ${74 * side} -56C${34 * side} -50 ${8 * side} -30 0 10Z`, leaf, 4);
};

/** A wax seal that keeps its mouth shut, until it breaks in two. */
export const brokenSeal: Head = (b, { open, light, lamp }) => {
  const wax = { ...tones("#C45A3A"), light: "#EE8F6E", base: "#CE6244", mid: "#93384A", deep: "#5C2344" };
  // Both halves end with this same zigzag from the foot to the top, so they fit together exactly.
  // Change it here and the two edges still match.
  const crack = "L12 -40L-8 -70L12 -102L-10 -136L6 -166L0 -196";
  const halves = [
    [-1, `M0 -196C-40 -214 -84 -178 -94 -140C-110 -100 -92 -52 -60 -26C-40 -8 -20 -4 0 -8${crack}Z`],
    [1, `M0 -196C44 -206 76 -186 92 -146C110 -110 90 -64 66 -32C46 -8 22 -2 0 -8${crack}Z`],
  ] as const;
  if (open < 0.5) {
    b.body(
      "M0 -196C44 -206 76 -186 92 -146C110 -110 90 -64 66 -32C40 0 -34 0 -60 -26C-92 -52 -110 -100 -94 -140C-84 -178 -40 -206 0 -196Z",
      wax,
      12,
      { colors: ["#FFE0D0", "#3B1238"] },
    );
    b.oval(0, -104, 62, 62, "none", 0, `stroke="${wax.deep}" stroke-width="9" opacity="0.55"`);
    b.line("M-28 -108Q0 -90 28 -108", wax.deep, 10, 0.75);
    return;
  }
  if (light > 0.5) b.glow(0, -140, 130, mix(lamp, "#FFFFFF", 0.3), 0.9);
  const petal = "M0 -214C30 -190 62 -140 56 -86C50 -40 26 -12 0 -10S-50 -40 -56 -86C-62 -140 -30 -190 0 -214Z";
  const milk = b.lit(
    mix("#D9D4E8", "#F0DCD4", light),
    mix("#BDB6D8", "#F6D2C2", light),
    mix("#8C86BC", "#F6B49C", light),
  );
  // The upright petal comes last and lies over the side ones. Its turn of 0 counts as false and
  // selects the larger scale, 0.98.
  for (const turn of [-17, 17, 0]) b.at(0, -10, () => b.body(petal, milk, 9), { turn, scale: turn ? 0.86 : 0.98 });
  for (const [side, shape] of halves)
    b.at(
      0,
      -6,
      () => {
        b.body(shape, wax, 11, { colors: ["#FFE0D0", "#3B1238"] });
        // Clipping the whole ring to each half makes the imprint break along the crack and turn
        // away with the wax.
        b.clip(shape, () => b.oval(0, -102, 62, 62, "none", 0, `stroke="${wax.deep}" stroke-width="9" opacity="0.6"`));
      },
      { turn: side * 31 * open },
    );
};

/** A bowl of something warm for an empty evening. */
export const warmBowl: Head = (b, { open, light, hue }) => {
  const cream = { ...hue, light: "#F6EBDD", base: "#D9C9BC", mid: "#9A8FAE", deep: "#5D578C" };
  // The angles -14 and 194 mirror each other about the vertical, and the bend changes sign to
  // match.
  for (const side of [-1, 1])
    b.leaf([0, 4], { long: 130, wide: 62, turn: side > 0 ? -14 : 194, bend: side * -38 }, tones("#C9B08E"));
  b.at(
    0,
    0,
    () => {
      b.oval(0, -100, 108, 30, b.lit("#8E84A8", "#5A5488", "#3A3870"));
      b.oval(
        0,
        -94,
        94,
        22,
        b.orb(mix("#A79AB0", "#FFFBEA", light), mix("#8C80A0", "#FFE39A", light), mix("#6A628E", "#E0A860", light)),
      );
      b.body("M-110 -100C-110 -30 -58 2 0 2S110 -30 110 -100C96 -62 -96 -62 -110 -100Z", cream, 10);
      b.line("M-102 -70C-70 -38 70 -38 102 -70", BRASS.base, 6, 0.7);
    },
    { scale: [0.72 + 0.28 * open, 1] },
  );
  // Steam needs an open bowl; light only changes its colour and strength.
  if (open < 0.5) return;
  const steam = mix("#A9A9D0", "#FFF4E0", light);
  for (const [x, top, wide] of [
    [-36, -176, 13],
    [6, -214, 18],
    [46, -168, 12],
  ] as const)
    b.line(
      `M${x} -108C${x - 30} ${top * 0.72} ${x + 30} ${top * 0.84} ${x} ${top}`,
      steam,
      wide,
      light > 0.5 ? 0.9 : 0.4,
    );
};

/** Petals like tongues of a fire that only warms. */
export const ember: Head = (b, { open, light }) => {
  const spread = 0.3 + 0.7 * open;
  // Spread multiplies the turn, so a tongue at 46 leans only 13.8 degrees when closed. Positive
  // turns flip the shape sideways, which mirrors the two flanks. The value hot limits how far
  // light takes the colour: 0.6 goes at most 60 percent of the way to the bright tones.
  const tongue = (turn: number, scale: number, hot: number) => {
    const [tip, foot] = [mix("#B9775A", "#FF9A4C", light * hot), mix("#8A5A5C", "#FFD27A", light * hot)];
    const fill = b.down(mix(tip, "#D5DFFA", 0.2), tip, foot, mix(foot, "#5A3050", 0.35));
    b.at(
      0,
      0,
      () =>
        b.body(
          "M0 6C-50 2 -64 -48 -46 -92C-34 -120 -20 -136 -24 -170Q-24 -184 -12 -176C24 -150 54 -110 54 -62C54 -22 36 6 0 6Z",
          fill,
          9,
          { colors: ["#FFE7C8", "#3B1E48"] },
        ),
      { turn: turn * spread, scale: [turn > 0 ? -scale : scale, scale] },
    );
  };
  tongue(-46, 1, 0.6);
  tongue(46, 0.94, 0.6);
  tongue(-8, 1.16, 0.8);
  if (light > 0.5) b.glow(0, -62, 104, "#FFC46A", 1);
  b.oval(
    0,
    -60,
    42,
    44,
    b.orb(mix("#6A4458", "#FFFBE6", light), mix("#50344E", "#FFD070", light), mix("#3A2546", "#F0803A", light)),
    5,
  );
  // These short tongues follow the glowing core, so they overlap it from the front.
  tongue(-74, 0.66, 1);
  tongue(74, 0.62, 1);
};

/** A dish of frost: an ember lies in it and grows small, ice hangs beneath. */
export const frostDish: Head = (b, { open, light, hue }) => {
  const ice = { ...hue, glow: "#FFFFFF", light: "#DDF3FF", base: "#8FC4DC", mid: "#5A7FBA", deep: "#343F86" };
  const wide = 0.72 + 0.28 * open;
  b.at(
    0,
    0,
    () => {
      for (const [x, long, half] of [
        [-80, 50, 17],
        [-42, 82, 20],
        [44, 66, 19],
        [84, 38, 15],
      ] as const) {
        // The tip of the icicle, measured from the underside at -66; the longest, 82, reaches 16
        // below the origin.
        const y = -66 + long;
        b.body(
          `M${x - half} -66H${x + half}C${x + half} -36 ${x + 9} ${y - 16} ${x + 7} ${y}Q${x} ${y + 10} ${x - 7} ${y}C${x - 9} ${y - 16} ${x - half} -36 ${x - half} -66Z`,
          ice,
          5,
          { rim: 0.9 },
        );
      }
      b.body("M-22 -50H22L12 4H-12Z", ice, 5);
      b.oval(0, -96, 118, 34, b.lit("#BFE2F4", "#6A94C4", "#40549A"));
      b.oval(0, -92, 98, 24, b.orb(mix("#5A7CB4", "#FFD9A0", light * 0.8), "#4A66A8", "#2F3F80"));
      if (light > 0.5) b.glow(0, -122, 92, "#FFB254", 0.95);
      b.oval(
        0,
        -122,
        36,
        34,
        b.orb(mix("#8A6A78", "#FFF6D8", light), mix("#6E4E66", "#FFB04E", light), mix("#4E3658", "#C85A36", light)),
        4,
      );
      // The front wall comes last and covers the upper ends of the icicles and the near edge of
      // the dish's floor.
      b.body("M-120 -96C-116 -52 -60 -38 0 -38S116 -52 120 -96C100 -66 -100 -66 -120 -96Z", ice, 8, { rim: 0.9 });
    },
    { scale: [wide, 1] },
  );
};

/** Nothing but a bud, with the moon in it. */
export const moonBud: Head = (b, { open, light, hue, leaf }) => {
  const petal = { ...hue, light: mix(hue.light, "#E8EEFF", light * 0.7), base: mix(hue.base, "#A9BEFA", light * 0.7) };
  for (const side of [-1, 1])
    b.leaf(
      [0, 0],
      { long: 190, wide: 104, turn: -90 + side * (20 + 40 * open), bend: side * -(24 + 36 * open) },
      petal,
    );
  b.body("M0 -204C52 -160 76 -110 70 -66C64 -20 34 0 0 0S-64 -20 -70 -66C-76 -110 -52 -160 0 -204Z", petal, 12);
  if (light > 0.5) b.glow(0, -88, 84, "#FFFFFF", 0.8);
  // The floor of 0.25 keeps the moon faintly visible when there is no light.
  b.path(crescent(-2, -84, 36), mix("#7C88C0", "#FFFFFF", Math.max(light, 0.25)));
  for (const side of [-1, 1])
    b.body(`M0 10C${54 * side} 6 ${70 * side} -26 ${76 * side} -62C${34 * side} -52 ${6 * side} -34 0 10Z`, leaf, 4);
};
