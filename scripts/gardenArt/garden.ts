/*
 * Builds one tall picture as SVG markup and returns it as a string. A canvas takes the sky, hills,
 * water, haze and foreground, while a separate brush collects the island, whose markup joins the
 * canvas in one piece. Later drawing covers earlier drawing, so the order of calls in paintGarden
 * is the depth of the scene. Plots and guest seats come from the game's own layout as fractions of
 * the picture, whereas ISLAND is in picture units and does not follow a change in that layout.
 */
import { GARDEN_PEST_SLOTS, GARDEN_PLOT_LAYOUT, type GardenPlace } from "../../src/features/play/garden/rules/places";
import { createCanvas } from "../soundArt/canvas";
import { type Brush, createBrush, type Point, steps } from "./brush";
import { mix, type Tones, tones } from "./colour";

const [WIDTH, HEIGHT, SHORE] = [1216, 2688, 880];
const toPoint = ({ x, y }: GardenPlace): Point => [x, y];
const PLOTS = GARDEN_PLOT_LAYOUT.map(toPoint);
const PESTS = GARDEN_PEST_SLOTS.map(toPoint);
const ISLAND = { x: 608, y: 1344, rx: 436, ry: 318, wall: 96 };

/**
 * Tests the point against an ellipse round each plot, 88 by 60 at size 1, a margin of 17 and 13
 * beyond the 71 by 47 that bed draws. The 16 must match the same downward shift in bed, or plants
 * would be kept off the wrong spot.
 */
const isInBed = (x: number, y: number, size: number) =>
  PLOTS.some(([px, py]) => Math.hypot((x - px * WIDTH) / (88 * size), (y - py * HEIGHT - 16) / (60 * size)) < 1);

/**
 * Has to run before meadow, whose top oval covers the upper edge of this band. The band follows
 * the lower half of the island's ellipse, drops by 0.7 of the wall height, about 67, and returns
 * along the same curve.
 */
function wall(b: Brush) {
  const { x, y, rx, ry, wall: high } = ISLAND;
  b.oval(x, y + high + 60, rx * 1.14, ry * 1.02, "#060918", 0, `opacity="0.62" filter="${b.blur(34)}"`);
  b.path(
    `M${x - rx} ${y}A${rx} ${ry} 0 0 0 ${x + rx} ${y}V${y + high * 0.7}A${rx} ${ry} 0 0 1 ${x - rx} ${y + high * 0.7}Z`,
    b.across("#6676B4", "#46548E", "#2C3568", "#191F46"),
  );
  for (const row of [0, 1])
    for (let brick = 0; brick < 19; brick += 1) {
      // Angle 0 is the left end of the wall and pi the right end. The 0.9 leaves a joint, and row
      // 1 starts half a brick later, so its last brick would end at 19.4 nineteenths, past the
      // edge; it is skipped and that row has 18 bricks.
      const [from, to] = [((brick + row * 0.5) / 19) * Math.PI, ((brick + 0.9 + row * 0.5) / 19) * Math.PI];
      if (to > Math.PI) continue;
      const on = (turn: number, down: number) =>
        `${(x - rx * Math.cos(turn)).toFixed(1)} ${(y + ry * Math.sin(turn) + row * 33 + down).toFixed(1)}`;
      const color = mix(mix("#8494D0", "#232B58", (brick / 19) * 1.15), "#5D6BA8", b.between(0, 0.3));
      b.path(
        `M${on(from, 3)}L${on(to, 3)}L${on(to, 32)}L${on(from, 32)}Z`,
        color,
        `stroke="${mix("#6676B4", "#1B2148", brick / 19)}" stroke-width="7" stroke-linejoin="round" opacity="${b.between(0.3, 0.75).toFixed(2)}"`,
      );
    }
  for (const [size, down, wide, opacity] of [
    [1, 0.72, 5, 0.35],
    [1.05, 0.9, 3, 0.16],
  ] as const)
    b.line(
      `M${x - rx * size} ${y + high * down}A${rx * size} ${ry * size} 0 0 0 ${x + rx * size} ${y + high * down}`,
      "#B9C8F6",
      wide,
      opacity,
    );
}

function meadow(b: Brush) {
  const { x, y, rx, ry } = ISLAND;
  b.oval(x, y, rx, ry, b.lit("#8797CE", "#55649F", "#2B3567"));
  b.oval(x, y, rx - 26, ry - 20, b.orb("#4F7684", "#3B5C72", "#2A425C", "#1D2E4C", "#172440"));
  let joints = "";
  for (const part of steps(40)) {
    const [dx, dy] = [Math.cos(part * Math.PI * 2), Math.sin(part * Math.PI * 2)];
    joints += `M${(x + (rx - 24) * dx).toFixed(0)} ${(y + (ry - 18) * dy).toFixed(0)}L${(x + rx * dx).toFixed(0)} ${(y + ry * dy).toFixed(0)}`;
  }
  b.line(joints, "#2A3468", 5, 0.5);
  b.oval(x, y + 5, rx - 27, ry - 21, "none", 0, 'stroke="#16203F" stroke-width="9" opacity="0.5"');
  // Three buckets turn thousands of strokes into two paths: the first two are drawn dark and the
  // third light, which gives about two dark blades to one light.
  const blades = ["", "", ""];
  for (let left = 2600; left > 0; left -= 1) {
    // The square root spreads the roots evenly over the area, where a plain random radius would
    // crowd the middle. A draw of 0.25 gives 0.46 of the radius, and 0.92 keeps roots off the rim.
    const [turn, far] = [b.between(0, 6.283), Math.sqrt(b.random()) * 0.92];
    const [bx, by] = [x + Math.cos(turn) * (rx - 26) * far, y + Math.sin(turn) * (ry - 20) * far];
    if (!isInBed(bx, by, 0.98))
      blades[left % 3] +=
        `M${bx.toFixed(0)} ${by.toFixed(0)}q${b.between(-3, 3).toFixed(0)} ${b.between(-6, -3).toFixed(0)} ${b.between(-4, 5).toFixed(0)} ${b.between(-14, -7).toFixed(0)}`;
  }
  b.line(`${blades[0]}${blades[1]}`, "#14233F", 2.6, 0.42);
  b.line(blades[2]!, "#A9CFCB", 2.2, 0.28);
  for (let patch = 0; patch < 16; patch += 1) {
    const [turn, far] = [b.between(0, 6.283), b.between(0.2, 0.8)];
    b.oval(
      x + Math.cos(turn) * (rx - 90) * far,
      y + Math.sin(turn) * (ry - 70) * far,
      b.between(50, 110),
      b.between(18, 40),
      patch % 2 ? "#7FB0A8" : "#12203C",
      0,
      `opacity="0.12" filter="${b.blur(14)}"`,
    );
  }
}

/** Flat stones where a guest may sit; two of them lie on the rim of a bed. */
function seats(b: Brush) {
  for (const [px, py] of PESTS) {
    const [sx, sy] = [px * WIDTH, py * HEIGHT + 6];
    b.oval(sx + 3, sy + 6, 37, 17, "#0B1228", 0, `opacity="0.5" filter="${b.blur(4)}"`);
    b.oval(sx, sy, 34, 15, b.lit("#7E8DC2", "#505E98", "#2F396E"), 5);
  }
}

function bed(b: Brush, [px, py]: Point) {
  const [x, y, rx, ry] = [px * WIDTH, py * HEIGHT + 16, 71, 47];
  b.oval(x + 5, y + 8, rx + 13, ry + 11, "#0B1228", 0, `opacity="0.55" filter="${b.blur(7)}"`);
  b.oval(x, y, rx, ry, b.lit("#141834", "#20254A", "#30345C"));
  b.oval(x + 5, y + 6, rx - 17, ry - 13, b.orb("#353B66", "#252A52", "#1A1E40"));
  b.group(`filter="${b.volume(4)}"`, () => {
    // Goes once round the rim with uneven strides, which allow about 12 to 21 stones. Stopping at
    // 6.1, short of a full turn of 6.283, keeps at least 0.18 between the last stone and the
    // first.
    for (let turn = b.between(0, 0.3); turn < 6.1; turn += b.between(0.3, 0.52)) {
      const [dx, dy, size] = [Math.cos(turn), Math.sin(turn), b.between(7, 16)];
      // Makes the light fall from the upper left. Before the random part, a stone at the far right
      // goes (0.5 + 0.6) * 0.75 = 0.825 of the way to the dark colour, one at the far left 0.075.
      const shade = (dx * 0.5 + dy * 0.35 + 0.6) * 0.75 + b.between(-0.1, 0.1);
      b.oval(
        x + dx * (rx + 2),
        y + dy * (ry + 1),
        size * b.between(1, 1.4),
        size * 0.8,
        mix("#6F7EB2", "#2D3766", shade),
      );
    }
  });
}

/**
 * The point given is near the foot: the crown rises one size above it and the five circles spread
 * about 1.04 sizes to either side. They share one fill and one filtered group, so they read as a
 * single mass.
 */
function bush(b: Brush, x: number, y: number, size: number, tone: Tones) {
  b.oval(x + 5, y + 3, size * 1.2, size * 0.26, "#081024", 0, `opacity="0.5" filter="${b.blur(7)}"`);
  b.group(`filter="${b.volume(size * 0.13, { light: 0.3, rim: 0.4 })}"`, () => {
    const fill = b.ray(x - size * 0.6, y - size, size * 1.9, tone.base, tone.mid, tone.deep);
    for (const [dx, dy, part] of [
      [-0.62, -0.22, 0.42],
      [0.6, -0.2, 0.44],
      [-0.22, -0.5, 0.5],
      [0.28, -0.46, 0.48],
      [0, -0.16, 0.5],
    ] as const)
      b.oval(x + dx * size, y + dy * size, part * size, part * size, fill);
  });
  let nap = "";
  for (let left = size * 1.3; left > 0; left -= 1) {
    const [turn, far] = [b.between(3.4, 5.9), b.between(0.2, 0.92)];
    nap += `M${(x + Math.cos(turn) * size * far).toFixed(0)} ${(y - size * 0.2 + Math.sin(turn) * size * 0.72 * far).toFixed(0)}l${b.between(-5, 2).toFixed(0)} ${b.between(-8, -3).toFixed(0)}`;
  }
  b.line(nap, tone.glow, 2.4, 0.3);
}

/** Shrubs break the circle; small night flowers and fireflies live between them. */
function edge(b: Brush) {
  const { x, y, rx, ry } = ISLAND;
  const greens = [tones("#5E9296"), tones("#6F9C7C")] as const;
  // These eight stand at fixed picture positions and stay put if ISLAND changes; the next eight
  // are placed by angle on the rim and move with it. The last entry picks one of the two greens.
  for (const [bx, by, size, green] of [
    [330, 1128, 54, 0],
    [400, 1092, 62, 1],
    [474, 1068, 48, 0],
    [742, 1066, 52, 1],
    [818, 1092, 60, 0],
    [890, 1136, 50, 1],
    [226, 1250, 40, 1],
    [988, 1258, 44, 0],
  ] as const)
    bush(b, bx, by, size, greens[green]);
  for (const [turn, size, green] of [
    [0.3, 34, 1],
    [0.44, 24, 0],
    [0.98, 30, 0],
    [1.1, 20, 1],
    [2.2, 36, 0],
    [2.36, 25, 1],
    [2.9, 30, 1],
    [3.02, 20, 0],
  ] as const)
    bush(b, x + (rx - 14) * Math.cos(turn), y + (ry - 10) * Math.sin(turn) + 4, size, greens[green]);
  for (const turn of [0.55, 1.45, 1.8, 2.62, 3.5, 4.35, 5.1, 5.95])
    for (let flower = 0; flower < 5; flower += 1) {
      const [fx, fy] = [
        x + Math.cos(turn) * (rx - 90) + b.between(-34, 34),
        y + Math.sin(turn) * (ry - 62) + b.between(-15, 15),
      ];
      if (isInBed(fx, fy, 1.12)) continue;
      b.line(`M${fx} ${fy}v-15`, "#2C5560", 2.4);
      b.oval(fx, fy - 16, 3.6, 3.6, turn > 4 ? "#FFE3B0" : "#DCE5FF", 0, 'opacity="0.8"');
    }
  for (let fly = 0; fly < 12; fly += 1) {
    const [fx, fy] = [b.between(200, 1040), b.between(1010, 1640)];
    b.glow(fx, fy, 30, "#FFD58E", 0.7);
    b.oval(fx, fy, 4, 4, "#FFEBC2");
  }
}

/** Stones in the water lead here from where one stands. */
function path(b: Brush) {
  for (const [index, aside] of [22, -44, 40, -30, 60, -20].entries()) {
    const near = index / 5;
    // The squared term widens the gaps towards the viewer, from 93 between the first two stones to
    // 181 between the last two, while the size grows from 58 to 150.
    const [x, y, size] = [600 + aside * (1 + near * 0.5), 1796 + index * 82 + index * index * 11, 58 + near * 92];
    const dim = (light: string, dark: string) => mix(light, dark, near * 0.8);
    b.oval(x + 6, y + size * 0.26, size * 1.18, size * 0.42, "#050817", 0, `opacity="0.5" filter="${b.blur(12)}"`);
    b.oval(
      x,
      y,
      size,
      size * 0.36,
      b.lit(dim("#7585C0", "#2A3364"), dim("#4A5A98", "#1A2148"), dim("#2D3870", "#0F1430")),
      12,
    );
    b.line(
      `M${x - size * 1.1} ${y + size * 0.24}Q${x} ${y + size * 0.56} ${x + size * 1.1} ${y + size * 0.24}`,
      "#B4C3F2",
      3,
      0.3 * (1 - near),
    );
  }
}

/** A round island of beds in moonlit water. It is stretched to the screen, so nothing in it needs to be a circle. */
export function paintGarden(): string {
  const c = createCanvas("garden-moonlight", WIDTH, HEIGHT);
  c.add(
    `<rect width="${WIDTH}" height="${SHORE + 40}" fill="${c.shade("#080B18", "#0E1430", "#1A2352", "#31407E", "#5264A4")}"/>`,
  );
  c.stars(150, 700);
  c.moon(296, 452, 62, 0.92);
  c.haze({ y: 420, height: 420, color: "#8391C8", opacity: 0.3, billows: [2, 6] });
  c.ridge(SHORE - 120, 70, c.shade("#4A5A99", "#3A4884"), { waves: 1.6 });
  c.haze({ y: 700, height: 220, color: "#A4B2E2", opacity: 0.34, billows: [2, 5], torn: 0.4 });
  c.pines(40, c.ridge(SHORE - 40, 46, c.shade("#28346A", "#222C5C"), { waves: 2.4 }), [60, 150], "#202A58");
  c.glow(952, SHORE - 62, 110, "#FFC274", 0.5);
  c.add(
    `<path d="M912 ${SHORE - 86}L952 ${SHORE - 122}L992 ${SHORE - 86}V${SHORE - 34}H912Z" fill="#151B3E"/><rect x="940" y="${SHORE - 80}" width="24" height="24" rx="4" fill="#FFD491"/>`,
  );
  // The sky rectangle ends 40 below SHORE, so it reaches under the water's edge. The x of 296 is
  // also the moon's, which puts the reflection beneath it.
  c.water(SHORE, c.shade("#46589A", "#2B3970", "#1A2450", "#111838", "#0C1128", "#090D1E"), {
    x: 296,
    color: "#C3D0F6",
    wide: 170,
    opacity: 0.34,
  });
  c.haze({ y: SHORE - 60, height: 240, color: "#A9B7E6", opacity: 0.4, billows: [1.6, 5], torn: 0.45 });
  c.haze({ y: SHORE - 130, height: 230, color: "#B4C1EC", opacity: 0.42, billows: [1.3, 3], torn: 0.3 });
  const b = createBrush("garden-island", WIDTH, HEIGHT, "g");
  wall(b);
  meadow(b);
  // Beds come before seats because a seat may lie on a rim and must cover it.
  for (const plot of PLOTS) bed(b, plot);
  seats(b);
  edge(b);
  path(b);
  // Takes what the brush has collected so far, so island parts have to be painted before this
  // line. The haze, grass and dark fade that follow lie in front of the island.
  c.add(b.inner());
  c.haze({ y: 1560, height: 420, color: "#93A2D6", opacity: 0.2, billows: [1.5, 5] });
  c.grass(70, () => 2720, [240, 620], "#070A18", 0.12);
  c.add(
    `<rect y="2050" width="${WIDTH}" height="${HEIGHT - 2050}" fill="${c.shade(["#080B18", 0], ["#080B18", 0.55], ["#080B18", 0.88])}"/>`,
  );
  return c.finish();
}
