/*
 * Draws five heads from closed to open and from unlit to lit, with fixed shapes whose numbers
 * shift with open and light. Heights run upwards as negative y from a foot near 0. Nothing is kept
 * between calls. Parts are painted from back to front, so the order of calls decides what hides
 * what: shutters, papers and posts go first, and a frame, front or plate covers their ends. Light
 * blends colours smoothly, but glows appear at once when it passes 0.5.
 */
import type { Brush } from "../brush";
import { BRASS, mix, PAPER, tones, WOOD, warmTones } from "../colour";
import { star } from "../parts";
import type { Head } from "./look";

const knob = (b: Brush, x: number, y: number) => b.oval(x, y, 10, 10, BRASS, 3);

/** A window open by a hand's breadth: one star is enough. */
export const starWindow: Head = (b, { open, light, leaf }) => {
  const frame = tones("#6A6FA8");
  // The sides run straight up to 66 below the top before they curve in, and foot counts upwards
  // from 0. arch(76, 0, -182) is straight up to -116 and peaks at -182; the pane's arch(60, 14,
  // -166) leaves a rim of 16.
  const arch = (wide: number, foot: number, top: number) =>
    `M${-wide} ${-foot}V${top + 66}C${-wide} ${top + 14} ${-wide * 0.6} ${top} 0 ${top}S${wide} ${top + 14} ${wide} ${top + 66}V${-foot}Z`;
  for (const side of [-1, 1]) {
    // The outer edge moves from 94 to 138 while the inner one stays at 70, where the frame, 76
    // wide to each side, covers it afterwards.
    const out = 72 + 22 + 44 * open;
    b.body(
      `M${side * 70} -4V-122L${side * out} -134V-20Z`,
      side < 0 ? leaf : { ...leaf, light: leaf.mid, base: leaf.deep },
      5,
    );
  }
  b.body(arch(76, 0, -182), frame, 7, { rim: 0.8 });
  b.path(
    arch(60, 14, -166),
    b.down("#101638", mix("#1B2458", "#4A62C0", light * 0.6), mix("#26306C", "#8EA5F2", light * 0.5)),
  );
  if (light > 0.5) b.glow(0, -88, 80, "#E4ECFF", 0.9);
  const size = 40 + 18 * light;
  b.path(star(0, -88, size), b.orb("#FFFFFF", mix("#9AA6D4", "#F2F5FF", light), mix("#7683BE", "#B7C8FF", light)));
  b.box(-90, -4, 180, 18, 6, frame, 4);
};

/** The drawer isn't shut yet, and one message still glows. */
export const unreadDrawer: Head = (b, { open, light, lamp }) => {
  const sheet = (x: number, turn: number, long: number) =>
    b.at(x, -150, () => b.body(`M-26 0V${-long}Q0 ${-long - 14} 26 ${-long}V0Z`, PAPER, 4), { turn });
  // The sheets' feet at -150 lie behind the chest, whose top is at -160, so they must be drawn
  // before it.
  if (open > 0.5) {
    sheet(-40, -22, 52);
    sheet(2, 4, 66);
  }
  b.box(-82, -160, 164, 162, 14, WOOD, 9);
  b.box(-66, -146, 132, 46, 8, b.lit(WOOD.base, WOOD.mid), 3);
  knob(b, 0, -123);
  // The drawer front and the lower edge of the gap grow by the same factor and stay flush: 76 to
  // each side when shut, 91.2 when fully open.
  const out = 1 + 0.2 * open;
  b.path(`M-66 -88H66L${76 * out} -66H${-76 * out}Z`, "#231C44");
  b.path(`M-52 -86H40L48 -66H-60Z`, mix("#8F88B8", "#FFF0E0", light));
  b.at(
    0,
    -70,
    () => {
      b.box(-76, 0, 152, 62, 10, { ...WOOD, base: WOOD.light }, 7);
      knob(b, 0, 30);
    },
    { scale: out },
  );
  const [x, y] = [84, -158];
  if (light > 0.5) b.glow(x, y, 92, lamp, 1);
  b.oval(
    x,
    y,
    30,
    30,
    b.orb(mix("#B98A94", "#FFF0E8", light), mix("#9A6676", "#FF8F7C", light), mix("#6A4462", "#D2485A", light)),
    4,
  );
};

/** Tomorrow's meeting runs through a neck of glass, grain by grain. */
export const hourglass: Head = (b, { open, light, hue }) => {
  const [oak, wide] = [warmTones("#B48A66"), 0.74 + 0.26 * open];
  const sand = b.lit(
    mix("#A9A3B8", "#FFFFFF", light),
    mix("#8E88AE", "#EADBFF", light),
    mix("#6C6898", "#A98CF0", light),
  );
  b.at(
    0,
    0,
    () => {
      for (const x of [-78, 78])
        b.box(x - 7, -206, 14, 200, 6, x < 0 ? oak : { ...oak, light: oak.mid, base: oak.deep }, 4);
      const glass =
        "M-62 -200C-66 -140 -12 -124 -10 -104C-12 -84 -66 -68 -62 -8H62C66 -68 12 -84 10 -104C12 -124 66 -140 62 -200Z";
      b.body(glass, b.lit("#7F92D6", "#414E94", "#2A3270"), 7, { rim: 0.9 });
      // The sand shapes reach 70 to each side, beyond the glass at 62, and the clip trims them to
      // its curve.
      b.clip(glass, () => {
        b.path("M-70 -166Q0 -150 70 -166L10 -104H-10Z", sand);
        b.path("M-70 -8V-26Q-30 -34 0 -72Q30 -34 70 -26V-8Z", sand);
        // The stream starts above the neck at -104 and ends inside the heap, whose peak is at -72,
        // so no gap shows.
        b.line("M0 -112V-60", mix("#A9A3B8", "#FFFFFF", light), 7);
      });
      if (light > 0.5) b.glow(0, -40, 70, "#DCC8FF", 0.7);
      b.line("M-46 -186Q-44 -154 -28 -142M-46 -28Q-46 -54 -30 -66", "#FFFFFF", 7, 0.55);
      // The plates come last to cover the ends of posts and glass.
      for (const y of [-216, -12]) b.box(-100, y, 200, 24, 11, { ...oak, light: mix(oak.light, hue.glow, 0.4) }, 6);
    },
    { scale: [wide, 1] },
  );
};

/** The game is over; one white stone has been set aside. */
export const stoneBox: Head = (b, { open, light }) => {
  const wood = warmTones("#BC9068");
  // The third number picks white (1) or dark (0); later stones lie over earlier ones.
  const stones = [
    [-52, -116, 0],
    [46, -118, 0],
    [-4, -128, 1],
    [-30, -104, 1],
    [26, -102, 0],
  ] as const;
  b.at(
    46 * open,
    -118 - 32 * open,
    () => {
      b.oval(0, 0, 100, 34, wood, 8);
      b.oval(0, -12, 22, 14, wood, 4);
    },
    { turn: 38 * open },
  );
  b.oval(0, -108, 96, 28, b.lit("#3A2E58", "#231E48"));
  for (const [x, y, isWhite] of stones)
    b.oval(x, y, 27, 19, isWhite ? b.orb("#FFFFFF", "#D9D6F0", "#9A96CC") : b.orb("#6C74AC", "#343A70", "#1E2250"), 3);
  b.body("M-98 -108C-116 -40 -70 4 0 4S116 -40 98 -108C84 -74 -84 -74 -98 -108Z", wood, 11);
  b.line("M-100 -62Q0 -22 100 -62", wood.glow, 6, 0.4);
  // A box less than half open ends here, without the glow or the stone set aside.
  if (open < 0.5) return;
  if (light > 0.5) b.glow(-104, -18, 92, "#FFE0B4", 0.95);
  b.oval(-104, -18, 36, 26, b.orb("#FFFFFF", mix("#C4C0E0", "#FFF6E6", light), mix("#8E8AC0", "#F0C68A", light)), 4);
};

/** Filed until tomorrow, with a clip that holds. */
export const folder: Head = (b, { open, light, hue, lamp }) => {
  const card = { ...hue, light: "#D9CBBB", base: "#B09C8C" };
  b.body("M-104 -2V-172Q-104 -186 -90 -186H-34L-14 -160H90Q104 -160 104 -146V-2Z", card, 8);
  if (open > 0.5) {
    b.at(6, -80, () => b.box(-78, -106, 156, 100, 8, PAPER, 4), { turn: 5 });
    if (light > 0.5) b.glow(0, -120, 110, lamp, 0.9);
    b.at(
      -6,
      -80,
      () =>
        b.box(
          -80,
          -92,
          156,
          100,
          8,
          b.lit("#E0D8E2", mix("#D9D1E4", "#F0D898", light), mix("#A9A3C8", lamp, light)),
          4,
        ),
      { turn: -3 },
    );
  }
  // The front sinks from -150 to -106 as the folder opens; label and clip are measured from it and
  // sink along.
  const top = -150 + 44 * open;
  b.body(
    `M-112 ${top}Q-112 ${top - 12} -100 ${top - 12}H100Q112 ${top - 12} 112 ${top}L102 0Q100 10 90 10H-90Q-100 10 -102 0Z`,
    { ...card, base: "#BFAB98" },
    9,
  );
  b.box(-70, top + 26, 84, 30, 6, PAPER, 2);
  b.line(
    `M64 ${top + 40}V${top - 42}Q64 ${top - 66} 84 ${top - 66}T104 ${top - 42}V${top + 18}Q104 ${top + 32} 92 ${top + 32}T80 ${top + 18}V${top - 26}`,
    BRASS.light,
    9,
  );
};
