/*
 * Draws flower heads that hang: the origin is the point they hang from, and the shapes reach down
 * into positive y. Each head is a function of the brush and a look, and keeps nothing between
 * calls. The number open mostly widens or spreads the shape, while light moves the colours from
 * dusk to glowing; past one half, one or the other also brings in extra parts such as a flame or a
 * second bird. Sepals, roofs and bars are painted late because they cover what lies under them.
 */
import { type Brush, outline, type Point, steps, trail } from "../brush";
import { BRASS, MOONLIGHT, mix, PAPER, tones, warmTones } from "../colour";
import type { Head } from "./look";

const rad = Math.PI / 180;

/** Moonlit paper in five gores, with a flame laid over it. */
export const lantern: Head = (b, { open, light, hue, lamp }) => {
  // Gives half the lantern's width at a depth from 0 to 1. Fully open it is about 42 at the top,
  // 104 at its widest near 0.56 and 67 at the bottom; closed, these shrink to 0.74. The sine's
  // argument stays between 0.05 and 0.85 of pi, so the fractional power never meets a negative
  // number.
  const half = (down: number) =>
    100 * (0.24 + 0.8 * Math.sin(Math.PI * (0.05 + down * 0.8)) ** 0.8) * (0.74 + 0.26 * open);
  const [high, fire] = [202, 129];
  // Sines of angles round a cylinder, so the outer gores look narrower, as on a round body. Six
  // cuts bound five gores.
  const cuts = [-90, -55, -20, 20, 55, 90].map((angle) => Math.sin(angle * rad));
  const paper = b.lit(mix(hue.glow, MOONLIGHT, 0.35), mix(hue.light, "#B9B4D6", 0.4), mix(hue.base, "#7C78B0", 0.5));
  const glass = b.ray(
    0,
    fire,
    130,
    "#FFF6E4",
    mix("#FFF0CC", lamp, 0.45),
    lamp,
    [mix(lamp, "#8A4058", 0.5), 0.8],
    [mix(lamp, "#4A3560", 0.7), 0.45],
  );
  b.group(`filter="${b.volume(15, { shade: 0.42, light: 0.3 })}"`, () => {
    for (let gore = 0; gore < 5; gore += 1) {
      const side = (cut: number) => steps(20).map((down): Point => [half(down) * cut, high * down]);
      const [left, right] = [side(cuts[gore]!), side(cuts[gore + 1]!)];
      // Runs down the left side, through a point 12 below the hem, and back up the right. The
      // reverse changes the array in place, so right[20] must be read before it; afterwards that
      // index would hold the top point.
      const shape = outline([...left, [(left[20]![0] + right[20]![0]) / 2, high + 12], ...right.reverse()]);
      b.path(shape, paper);
      if (light) b.path(shape, glass, `opacity="${light}"`);
    }
  });
  // Leaves out the first and last cut, which are the silhouette and need no seam.
  for (const cut of cuts.slice(1, 5))
    b.line(
      trail(
        steps(20)
          .slice(1)
          .map((down): Point => [half(down) * cut, high * down]),
      ),
      mix("#3C3768", "#6B3550", light),
      4,
      0.5,
    );
  if (light > 0.5)
    b.path("M0 154C-30 154 -21 120 2 82C21 120 30 154 0 154Z", "#FFFBEF", `filter="${b.blur(4)}" opacity="0.9"`);
  for (const dx of [-78, 78, -30, 30])
    b.body(`M0 -12Q${dx * 0.7} -12 ${dx * 0.92} 34Q${dx * 0.3} 30 ${dx * -0.2} 4Z`, tones("#B98F68"), 4);
};

/** A signal lamp under a roof; on the side stem another one answers. */
export const beacon: Head = (b, { open, light, hue, lamp }) => {
  const wide = 0.74 + 0.26 * open;
  b.at(
    0,
    0,
    () => {
      const pane = b.lit(mix(hue.glow, MOONLIGHT, 0.4), mix(hue.light, "#A9A6D0", 0.4), mix(hue.mid, "#5C5A98", 0.4));
      const panes = ["M-78 66L-30 66L-24 176L-54 176Z", "M-28 66H28L22 176H-22Z", "M78 66L30 66L24 176L54 176Z"];
      const glass = b.ray(0, 126, 110, "#FFFDF2", mix("#FFF3C4", lamp, 0.35), lamp, mix(lamp, "#7A4A50", 0.4));
      for (const shape of panes) {
        b.body(shape, pane, 5);
        if (light) b.path(shape, glass, `opacity="${light}"`);
      }
      b.line("M-29 66L-23 176M29 66L23 176", tones("#6B5A70").mid, 7);
      b.body(
        "M0 -14C14 -14 20 0 24 12C60 26 104 52 118 76Q60 92 0 92T-118 76C-104 52 -60 26 -24 12C-20 0 -14 -14 0 -14Z",
        warmTones("#8C7468"),
        9,
      );
      b.box(-60, 172, 120, 20, 10, warmTones("#8C7468"), 5);
      b.line("M0 192V212", BRASS.base, 6);
      b.oval(0, 220, 12, 14, BRASS, 3);
    },
    { scale: [wide, 1] },
  );
  // Stands outside the scaled frame, so the second lamp keeps its place and round shape however
  // narrow the main one is.
  if (light > 0.5) {
    b.glow(-211, 62, 76, lamp, 0.95);
    b.oval(-211, 62, 18, 18, b.orb("#FFFFFF", "#FFF4C8", lamp));
  }
};

function foldedBird(b: Brush, x: number, y: number, scale: number, flip: 1 | -1, light: number) {
  const white = mix("#C9C3E2", "#FFFFFF", light);
  b.at(
    x,
    y,
    () => {
      b.body("M-44 6L4 -12L50 -26L20 12L0 26Z", b.lit(white, "#B8B2DA", "#7F7AB6"), 3);
      b.body("M-12 0L-34 -58L26 -6Z", b.lit("#FFFFFF", mix("#BDB8DE", "#EEE9FA", light), "#9C97CC"), 3);
    },
    { scale: [scale * flip, scale] },
  );
}

/** A cage with its thoughts at home: one still sits outside. */
export const birdcage: Head = (b, { open, light, hue, lamp }) => {
  const wide = 0.76 + 0.24 * open;
  const dome = "M-84 186V98C-84 38 -42 14 0 14C42 14 84 38 84 98V186Z";
  b.at(
    0,
    0,
    () => {
      b.body(
        dome,
        b.ray(
          0,
          130,
          120,
          mix("#4A4684", mix(lamp, "#FFFFFF", 0.35), light),
          mix("#36346E", lamp, light * 0.75),
          mix("#25255A", lamp, light * 0.3),
        ),
        8,
      );
    },
    { scale: [wide, 1] },
  );
  // Painted between dome and bars, so the bird sits behind the bars. It is drawn outside the
  // squeezed frame and takes the width as a factor on its whole scale, so it shrinks without being
  // distorted.
  foldedBird(b, -4, 146, 0.95 * wide, 1, light);
  b.at(
    0,
    0,
    () => {
      const bar = b.lit(hue.glow, BRASS.light, BRASS.mid);
      // The foot of each bar is at x and its top at the common point 0, 14. The bars left of 10
      // get the lighter brass, as if lit from the left.
      for (const x of [-84, -44, 0, 44, 84])
        b.line(`M${x} 186V98C${x} 40 ${x * 0.5} 16 0 14`, x < 10 ? BRASS.light : BRASS.mid, 9);
      b.box(-104, 180, 208, 24, 12, bar, 6);
      b.line("M-82 100Q0 116 82 100", BRASS.base, 7);
      b.oval(0, 8, 20, 14, BRASS, 4);
    },
    { scale: [wide, 1] },
  );
  if (open > 0.5) foldedBird(b, 82, 36, 1.05, -1, light);
};

function button(b: Brush, x: number, y: number, size: number, light: number, hue = tones("#E8B9A0")) {
  b.oval(x, y, size, size * 0.97, hue, size * 0.16);
  b.oval(x, y, size * 0.68, size * 0.66, b.lit(hue.mid, hue.base, hue.light));
  for (const [dx, dy] of [
    [-1, -1],
    [1, -1],
    [-1, 1],
    [1, 1],
  ] as const) {
    const [hx, hy] = [x + dx * size * 0.22, y + dy * size * 0.22];
    if (light > 0.5) b.glow(hx, hy, size * 0.42, "#FFE0B8", 0.8);
    b.oval(hx, hy, size * 0.125, size * 0.125, mix("#4A2E55", "#FFF8E8", light));
  }
}

/** Three buttons that have come loose; the fourth hangs by its thread. */
export const buttons: Head = (b, { open, light, hue }) => {
  const apart = 0.6 + 0.4 * open;
  const peach = { ...hue, base: mix(hue.base, "#F08F86", 0.3 + light * 0.3), light: mix(hue.light, "#FFC9B4", light) };
  // The thread goes first so that the second button hides its upper end.
  if (open > 0.5) b.line(`M30 90Q${84 * apart} 130 ${84 * apart} 196`, "#E9DFD6", 6);
  button(b, -52 * apart, 66, 56, light, peach);
  button(b, 54 * apart, 60, 52, light, peach);
  button(b, -8 * apart, 122, 66, light, peach);
  if (open > 0.5) button(b, 84, 214, 44, light, peach);
  for (const dx of [-70, 70, 0])
    b.body(`M0 -14Q${dx * 0.8} -10 ${dx} 36Q${dx * 0.3} 30 ${-dx * 0.2} 10Z`, tones("#B9A58F"), 4);
};

/** Labels on moon thread, with a stamp that promises nothing. */
export const paperTag: Head = (b, { open, light, hue }) => {
  const shape = "M-56 68L-28 30Q0 22 28 30L56 68V196Q56 210 42 210H-42Q-56 210 -56 196Z";
  const paper = b.lit(
    mix(hue.light, "#FFFFFF", 0.2 + light * 0.6),
    mix(hue.light, "#EDE8FF", light * 0.8),
    mix(hue.base, "#B9B4F0", light),
    hue.mid,
  );
  // A second label, fanned out behind the main one, appears past half open.
  if (open > 0.5) b.at(0, 0, () => b.body(shape, b.lit(hue.base, hue.mid, hue.deep), 7), { turn: -52, scale: 0.92 });
  b.at(
    0,
    0,
    () => {
      b.body(shape, paper, 8);
      if (light > 0.5) b.glow(0, 134, 70, "#8FB4FF", 0.8);
      b.oval(0, 134, 32, 32, "none", 0, `stroke="${mix("#7C70B4", "#4A62C8", light)}" stroke-width="9"`);
      b.oval(0, 134, 11, 11, mix("#7C70B4", "#4A62C8", light));
      b.oval(0, 58, 10, 10, hue.dark);
    },
    { turn: 14 * open, scale: 0.8 + 0.2 * open },
  );
  // Drawn outside the turned and scaled frame, so the thread still ends at the origin, where the
  // head hangs, while the label swings up to 14 degrees.
  b.line("M-8 56Q-20 20 0 0M-8 56Q10 30 0 0", PAPER.light, 5);
  for (const side of [-1, 1])
    b.line(`M0 2C${30 * side} -30 ${62 * side} -12 ${44 * side} 8C${30 * side} 20 ${12 * side} 12 0 2`, "#DCE5FF", 7);
};
