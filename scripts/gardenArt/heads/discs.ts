/*
 * Draws round heads centred on the origin by repeating one part at equal angles and then laying a
 * disc over the middle. The disc hides the inner ends of the petals, handles or bars, so it has to
 * come after them. The number open lengthens the repeated parts, or swells the wax and lets its
 * ribbon down, while light moves the centre from dull to glowing.
 */
import { steps } from "../brush";
import { BRASS, mix, tones, warmTones } from "../colour";
import type { Head } from "./look";

/** Petals like the teeth of a wheel, around a watch that has stopped. */
export const stoppedWatch: Head = (b, { open, light }) => {
  const gold = warmTones("#D9AF74");
  const long = 70 + 38 * open;
  const petal = `M-13 -50L-20 ${-long * 0.92}Q-20 ${-long * 1.1} 0 ${-long * 1.1}T20 ${-long * 0.92}L13 -50Z`;
  // The darker ring goes first, turned by half a tooth, about 16.4 of the 32.7 degrees between
  // teeth, so it shows in the gaps of the lighter one.
  for (const [shift, fill] of [
    [0.5, b.down(gold.mid, gold.deep)],
    [0, b.down(gold.light, gold.base, gold.deep)],
  ] as const)
    b.group(`filter="${b.volume(8, { shade: 0.5, light: 0.28 })}"`, () => {
      for (let tooth = 0; tooth < 11; tooth += 1)
        b.path(petal, fill, `transform="rotate(${(((tooth + shift) / 11) * 360).toFixed(1)})"`);
    });
  b.oval(0, 0, 66, 66, b.lit(gold.glow, gold.base, gold.deep), 8);
  b.oval(
    0,
    0,
    53,
    53,
    b.orb(mix("#A9A6C8", "#FFF6E2", light), mix("#8C89B8", "#FFE6B8", light), mix("#5F5C94", "#E9B373", light)),
  );
  for (const turn of [0, 90, 180, 270]) b.line("M0 -44v8", "#5A3C50", 5, 1, `transform="rotate(${turn})"`);
  b.line("M-22 -20L0 0L16 -30", "#4A3050", 7);
};

/** Three spoons of moonlight, laid around what they have measured. */
export const spoons: Head = (b, { open, light, hue, leaf }) => {
  const gold = { ...hue, light: "#FBE8B8", base: mix("#BFA67E", "#E6C26A", light), mid: "#9A7A66", deep: "#5E4868" };
  const reach = 66 + 42 * open;
  b.at(
    0,
    0,
    () => {
      for (const turn of [30, 150, 270])
        b.leaf([0, 0], { long: 56 + 30 * open, wide: 56, turn, bend: 0, fat: 0.8 }, leaf);
      for (const turn of [0, 120, 240])
        b.at(
          0,
          0,
          () => {
            b.body(`M-9 -20L-11 ${-reach}H11L9 -20Z`, gold, 3);
            b.oval(0, -reach, 36, 44, gold, 7);
            b.oval(0, 3 - reach, 25, 32, b.lit(gold.mid, gold.base, mix(gold.light, "#FFFFFF", light)));
          },
          { turn },
        );
      if (light > 0.5) b.glow(0, 0, 92, "#EAFFD0", 0.9);
      // With a radius of 36 this covers the handles, which start 20 from the centre.
      b.oval(
        0,
        0,
        36,
        36,
        b.orb(mix("#B4BCCB", "#FFFFFF", light), mix("#98A4BE", "#EEFBD8", light), mix("#6C78A4", "#B4DC8C", light)),
        6,
      );
    },
    { scale: 0.86 },
  );
};

/** A sound wave that froze in a ring: the loop is muted. */
export const mutedWave: Head = (b, { open, light, hue }) => {
  const wave = [100, 110, 98, 78, 68, 76, 96, 106, 96, 76, 66, 80];
  const silver = b.down(mix("#C4CEE8", "#FFFFFF", light), mix(hue.base, "#C9DAFF", light), hue.mid);
  b.group(`filter="${b.volume(5, { light: 0.4 })}"`, () => {
    wave.forEach((long, bar) => {
      // Flattens the pattern towards 62 while closed but keeps a quarter of it: the bar of 110
      // reaches 74 at open 0 and 110 at open 1, before its rounded end adds 14.
      const tip = 62 + (long - 62) * (0.25 + 0.75 * open);
      b.path(
        `M-14 -30V${-tip}Q-14 ${-tip - 14} 0 ${-tip - 14}T14 ${-tip}V-30Z`,
        silver,
        `transform="rotate(${((bar / wave.length) * 360).toFixed(1)})"`,
      );
    });
  });
  b.oval(0, 0, 54, 54, b.lit("#55629E", "#2F3970", "#1C2352"), 7);
  if (light > 0.5) b.glow(0, 0, 64, "#BCD2FF", 0.95);
  b.oval(
    0,
    0,
    22,
    22,
    b.orb(mix("#8C9AC8", "#FFFFFF", light), mix("#7484B8", "#D4E2FF", light), mix("#54649C", "#8FB4FF", light)),
  );
};

/** White-gold wax on a ribbon: forgiven. */
export const pardon: Head = (b, { open, light, hue }) => {
  const wax = {
    ...hue,
    light: mix("#EADFCB", "#FFF8E6", light),
    base: mix("#CDBBA4", "#F3D998", light),
    mid: "#A88672",
    deep: "#6A5068",
  };
  const silk = tones(mix("#B0707C", "#E8807C", 0.3 + light * 0.5));
  for (const side of [-1, 1])
    b.at(side * 14, 40, () => b.body("M-26 -20H26V112L0 88L-26 112Z", silk, 6), {
      turn: side * -(10 + 18 * open),
      scale: [1, 0.5 + 0.5 * open],
    });
  // Small uneven additions to the radius, so the wax looks poured. There must be twelve, because
  // middle wraps its index at 12.
  const bumps = [6, 0, 9, -3, 7, 2, 10, -2, 5, 1, 8, -1];
  const edge = bumps.map((more, index) => {
    const turn = (index / bumps.length) * Math.PI * 2;
    const size = 74 + 16 * open + more;
    return [Math.cos(turn) * size, Math.sin(turn) * size] as const;
  });
  // Gives the point halfway between one bump and the next. The outline passes through these points
  // and uses the bumps as control points, so neighbouring curves meet without a corner. It starts
  // at middle(11), between the last bump and the first, which is also where the last curve ends,
  // so the ring closes exactly.
  const middle = (index: number) => {
    const [from, to] = [edge[index % 12]!, edge[(index + 1) % 12]!];
    return `${((from[0] + to[0]) / 2).toFixed(1)} ${((from[1] + to[1]) / 2).toFixed(1)}`;
  };
  b.body(
    `M${middle(11)}${edge.map(([x, y], index) => `Q${x.toFixed(1)} ${y.toFixed(1)} ${middle(index)}`).join("")}Z`,
    wax,
    11,
    { colors: ["#FFFFFF", "#3B1E48"] },
  );
  b.oval(0, 0, 60, 60, b.lit(wax.mid, wax.base, wax.light));
  b.oval(0, 0, 60, 60, "none", 0, `stroke="${wax.mid}" stroke-width="5" opacity="0.7"`);
  const sprig = mix("#8A6470", "#A8643C", light);
  b.line("M-24 34Q2 8 18 -36", sprig, 7);
  // Places leaf pairs along the twig: part 0 is at -14, 20 and part 1 at 12, -22. Overriding the
  // brass tones with one colour makes them look stamped rather than metallic.
  for (const part of steps(2))
    for (const side of [-1, 1])
      b.leaf(
        [-14 + part * 26, 20 - part * 42],
        { long: 30, wide: 17, turn: -62 + side * 58, bend: side * -20 },
        { ...BRASS, light: sprig, base: sprig, deep: sprig, dark: sprig, mid: sprig },
      );
};
