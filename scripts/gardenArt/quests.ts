/*
 * Paints the wide scenes in which the evening quests take place. A scene gets two tools: a canvas
 * for sky, hills, haze and grass, and a brush for solid things such as lamps, houses or furniture.
 * Small helpers draw those things from a foot point and a size, and the table of scenes arranges
 * them, mostly from far to near. paintQuestScene runs one scene on both tools, then adds the
 * brush's work to the canvas in one piece and returns the finished string.
 */
import { type Canvas, createCanvas } from "../soundArt/canvas";
import { type Brush, createBrush, steps } from "./brush";
import { BRASS, mix, PAPER, STONE, tones, WOOD } from "./colour";

/**
 * Canvas and brush are both made with this size, so the same coordinates mean the same place in
 * either.
 */
const [WIDTH, HEIGHT] = [960, 600];
const FLAME = "#FFC274";

type Scene = (c: Canvas, b: Brush) => void;

/** Hills under the moon; answers the ground. */
function country(c: Canvas, shore = 400) {
  c.sky("#0A0E1C", "#151D42", "#2C3A72", "#5566A4");
  c.stars(70, 230);
  c.moon(290, 116, 26, 0.9);
  c.haze({ y: 170, height: 180, color: "#8D9BD2", opacity: 0.3, billows: [2.4, 6] });
  // The far ridge and the haze are placed from the shore, so one number moves the land as a whole:
  // a shore of 360 puts the ridge at 300 and the haze at 250. Sky, stars and moon stay where they
  // are.
  c.ridge(shore - 60, 40, c.shade("#4C5B98", "#35437C"), { waves: 2.2 });
  c.haze({ y: shore - 110, height: 160, color: "#A9B6E4", opacity: 0.34, billows: [2, 6] });
  return c.ridge(shore, 14, c.shade("#33417A", "#1B2450", "#0B1026"), { waves: 1.4, rough: 2 });
}

const shadow = (b: Brush, x: number, y: number, half: number) =>
  b.oval(x, y, half, half * 0.12, "#060918", 0, `opacity="0.6" filter="${b.blur(9)}"`);

/** Lights the ground before it. */
function lamp(b: Brush, x: number, foot: number, high: number, isLit: boolean) {
  // All heights count up from the foot. With foot 446 and height 190 the post ends at 256, the
  // lantern reaches from 234 to 266 and hides that end, and the roof overlaps the lantern by 2.
  b.box(x - 4, foot - high, 8, high, 3, b.across("#6C7BB8", "#2A3368"), 2);
  if (isLit) {
    // Two glows, one around the lantern and one at the foot. Both come before the lantern, so its
    // outline stays sharp.
    b.glow(x, foot - high - 8, high * 0.9, FLAME, 0.7);
    b.glow(x, foot + 4, high * 0.62, FLAME, 0.36, 0.16);
  }
  b.body(
    `M${x - 15} ${foot - high + 10}L${x - 19} ${foot - high - 22}H${x + 19}L${x + 15} ${foot - high + 10}Z`,
    isLit ? b.orb("#FFF6DF", "#FFD998", "#E89F5C") : b.lit("#5C6AA6", "#323C74", "#1E2654"),
    3,
  );
  b.body(`M${x - 24} ${foot - high - 20}L${x} ${foot - high - 40}L${x + 24} ${foot - high - 20}Z`, STONE, 3);
}

/**
 * Straight sides with a half circle on top, whose radius is the half width. The height must be at
 * least that, or the sides would run downwards. Foot 378, half 66 and height 142 let the curve
 * start at 302 and peak at 236.
 */
const arch = (x: number, foot: number, half: number, high: number) =>
  `M${x - half} ${foot}V${foot - high + half}A${half} ${half} 0 0 1 ${x + half} ${foot - high + half}V${foot}Z`;

/** A passage that leads away from here, to a light at its end. */
function corridor(c: Canvas, b: Brush, colors: readonly [near: string, far: string]) {
  c.sky("#0B0F20", "#131938", "#161D40", "#0A0E1C");
  const count = 7;
  // Paints the frames from near to far, the smaller ones over the larger. At part 0 an arch is 880
  // wide and 640 high, at part 1 it is 148 wide and 156 high with its foot at 378.
  for (const part of steps(count)) {
    // The power below 1 pushes the middle values up, 0.5 to about 0.57, so the near frames lie
    // further apart than the far ones, as they do in perspective.
    const deep = part ** 0.8;
    const [half, foot, high] = [440 - 366 * deep, 640 - 262 * deep, 640 - 484 * deep];
    const wall = mix(colors[0], colors[1], deep);
    b.path(arch(480, foot, half, high), b.lit(mix(wall, "#8D9BD6", 0.2), wall, mix(wall, "#0C1026", 0.5)));
    b.line(arch(480, foot, half, high), "#B9C6F2", 3.4 - 2.2 * deep, 0.3);
  }
  // Shares the foot of the last frame, 378, and is 8 units narrower on each side, so a strip of
  // wall stays around the light.
  b.path(arch(480, 378, 66, 142), b.down("#FFE9BE", "#FFD28E", "#E89C5E"));
  b.glow(480, 320, 330, FLAME, 0.55);
  // The light on the floor starts with exactly the door's width, 414 to 546, and fades out towards
  // the viewer.
  b.path("M414 378H546L800 640H160Z", b.ray(480, 378, 300, ["#FFCE8E", 0.5], ["#FFCE8E", 0.14], ["#FFCE8E", 0]));
}

function note(b: Brush, x: number, y: number, size: number, turn: number) {
  b.at(
    x,
    y,
    () => {
      // The cut at the lower right makes a dog-ear. The sheet lies around its own origin, so turn
      // and size do not shift it.
      b.body("M-30 -38H30V28L18 40H-30Z", PAPER, 4);
      b.line("M-18 -20H18M-18 -6H14M-18 8H6", "#6E699A", 3.4, 0.7);
    },
    { turn, scale: size },
  );
}

function train(b: Brush, x: number, foot: number) {
  // The wagon runs on to 980, past the picture's edge at 960, so its end is never seen.
  b.body(
    `M${x} ${foot}V${foot - 128}Q${x} ${foot - 158} ${x + 34} ${foot - 158}H980V${foot}Z`,
    b.lit("#6A7AB8", "#3F4C8C", "#232C5E"),
    9,
  );
  b.box(x + 4, foot - 44, 980 - x, 10, 0, "#8FA0DC");
  for (let window = 0; window < 5; window += 1) {
    // The windows stand 92 apart and only the second is lit. From x 470 they start at 504 and the
    // last one ends at 934, still inside the picture.
    const [left, isLit] = [x + 34 + window * 92, window === 1];
    if (isLit) b.glow(left + 31, foot - 96, 130, FLAME, 0.6);
    b.box(left, foot - 128, 62, 56, 9, isLit ? b.down("#FFEBC4", "#FFC983") : b.lit("#25306A", "#141A40"), 2);
  }
}

function house(b: Brush, x: number, foot: number, size: number, isAwake: boolean) {
  // Size is half the width and also the height of the walls; the roof peaks at 1.7 times that. A
  // house of size 40 on foot 386 has its eaves at 346 and its peak at 318.
  b.path(
    `M${x - size} ${foot}V${foot - size}L${x} ${foot - size * 1.7}L${x + size} ${foot - size}V${foot}Z`,
    b.lit("#39467F", "#222B5C", "#141A3C"),
    `filter="${b.volume(4)}"`,
  );
  if (isAwake) b.glow(x - size * 0.2, foot - size * 0.62, size * 1.5, FLAME, 0.6);
  const pane = isAwake ? b.down("#FFE9BE", "#FFC983") : "#121838";
  b.box(x - size * 0.44, foot - size * 0.82, size * 0.44, size * 0.42, 3, pane);
}

function drawer(b: Brush, x: number, y: number, wide: number, high: number) {
  // Label and knob are placed by shares of the drawer's size, so they stay centred from side to
  // side in a drawer of any width.
  b.box(x, y, wide, high, 7, b.lit(mix(WOOD.mid, "#3A3F7A", 0.35), WOOD.deep, "#231F48"), 3);
  b.box(x + wide / 2 - 15, y + high * 0.22, 30, 11, 3, PAPER.mid);
  b.oval(x + wide / 2, y + high * 0.66, 6, 6, BRASS, 2);
}

/** Where Velmo holds the evening class: its upper edge fades into the page. */
function classroom(c: Canvas, b: Brush) {
  c.sky("#0B0E1A", "#0F1430", "#161D40", "#0E1228");
  b.body("M596 66H852V338H596Z", WOOD, 6);
  // The pane lies 14 inside the wooden frame on all sides, which leaves the frame visible around
  // it.
  b.path("M610 80H838V324H610Z", b.down("#151D42", "#2C3A72", "#5566A4"));
  b.glow(690, 150, 120, "#B9C6EE", 0.5);
  b.oval(690, 150, 26, 26, b.orb("#E3E9FF", "#A9B6E4"));
  b.path("M610 290Q680 250 740 276T838 262V324H610Z", "#26306A");
  b.line("M724 80V324M610 202H838", "#8A6468", 9);
  b.body("M110 92H512V330H110Z", WOOD, 8);
  b.path("M126 108H496V314H126Z", b.lit("#2F4A5E", "#223A50", "#182A40"));
  b.line("M170 168Q210 148 250 168T330 168T410 168M170 214H380M170 252H300", "#C9D6FA", 5, 0.34);
  b.path("M-10 430H970V610H-10Z", b.down("#232A54", "#0C1024"));
  // The back row comes first, so the larger desks in front can cover it. One desk carries the lit
  // lamp.
  for (const [x, foot, size, isLit] of [
    [250, 470, 0.8, false],
    [480, 470, 0.8, true],
    [710, 470, 0.8, false],
    [150, 572, 1.1, false],
    [480, 572, 1.1, false],
    [810, 572, 1.1, false],
  ] as const) {
    const half = 92 * size;
    shadow(b, x, foot + 4, half);
    // The legs reach 2 * size above the lower edge of the desk top, which is drawn after them and
    // hides their ends.
    b.box(x - half * 0.8, foot - 62 * size, 12, 62 * size, 3, WOOD);
    b.box(x + half * 0.8 - 12, foot - 62 * size, 12, 62 * size, 3, WOOD);
    b.body(
      `M${x - half * 0.86} ${foot - 84 * size}H${x + half * 0.86}L${x + half} ${foot - 60 * size}H${x - half}Z`,
      WOOD,
      5,
    );
    // The lamp's foot is at 74 * size, between the back edge of the desk top at 84 and its front
    // edge at 60, so it stands on the surface.
    if (isLit) lamp(b, x + 34, foot - 74 * size, 46, true);
  }
}

const scenes: Readonly<Record<string, Scene>> = {
  "night-classroom": classroom,
  "quest-0"(c, b) {
    country(c, 420);
    b.body(`${arch(560, 470, 176, 336)}${arch(560, 474, 128, 278)}`, STONE, 10);
    b.group('fill-rule="evenodd"', () => b.path(arch(560, 470, 128, 276), b.down("#2B3873", "#3A4886", "#1C2550")));
    b.glow(560, 400, 250, FLAME, 0.42);
    shadow(b, 560, 520, 190);
    // The table's back edge is at 420, where book and lamp stand as well; the legs begin at its
    // front edge, 446.
    b.body("M432 420H688L708 446H412Z", WOOD, 6);
    b.box(430, 446, 26, 74, 4, WOOD, 4);
    b.box(664, 446, 26, 74, 4, WOOD, 4);
    b.body("M470 420L488 388Q522 378 550 392Q578 378 612 388L630 420Q584 408 550 422Q516 408 470 420Z", PAPER, 3);
    b.line("M550 394V420", "#7570A8", 3, 0.7);
    lamp(b, 660, 420, 56, true);
    c.grass(70, () => 620, [40, 110], "#070A18", 0.15);
  },
  "quest-1"(c, b) {
    corridor(c, b, ["#232B5C", "#46538F"]);
    // Position, size and turn of the loose notes, which come after the corridor and so float in
    // front of it.
    for (const [x, y, size, turn] of [
      [236, 236, 1.15, -12],
      [332, 356, 0.66, 9],
      [704, 210, 0.9, 14],
      [640, 330, 0.5, -8],
      [784, 372, 1.2, -6],
    ] as const)
      note(b, x, y, size, turn);
  },
  "quest-2"(c, b) {
    country(c, 380);
    train(b, 470, 444);
    // The platform starts at 444, the foot of the train, and is drawn after it, so the wagon sits
    // right on its edge.
    b.body("M-20 444H980V486H-20Z", b.down("#8392CC", "#4E5C9A", "#2A3468"), 4);
    b.path("M-20 486H980V620H-20Z", b.down("#1B2450", "#0A0E20"));
    b.line("M-20 458H980", "#E4C27A", 5, 0.5);
    lamp(b, 236, 446, 190, true);
    // Seat, two legs and back rest are four closed outlines in one path, so they are shaded as one
    // bench.
    b.body("M290 404H410V414H290ZM300 414H310V446H300ZM390 414H400V446H390ZM290 372H410V384H290Z", WOOD, 3);
  },
  "quest-3"(c, b) {
    country(c, 430);
    shadow(b, 540, 486, 290);
    const dome = "M290 480V330Q300 170 540 158Q780 170 790 330V480Z";
    b.path(dome, b.ray(540, 420, 330, "#FFDFA4", "#C99A78", "#4C5C8C", "#2B3A70"));
    // The leaves grow from 486, and a turn of -90 points straight up. The bend follows the lean:
    // -104 leans left and gets -24, while -80 leans right and gets 24.
    for (const [x, long, turn, tone] of [
      [380, 170, -104, "#6FA396"],
      [420, 210, -80, "#8FB06A"],
      [520, 240, -98, "#6FA396"],
      [560, 200, -70, "#6F8CC4"],
      [640, 230, -106, "#8FB06A"],
      [700, 170, -76, "#6FA396"],
    ] as const)
      b.leaf([x, 486], { long, wide: 62, turn, bend: turn < -90 ? -24 : 24 }, tones(tone));
    b.glow(540, 400, 330, FLAME, 0.4);
    // Drawn after the plants, so the bars lie in front of them and they seem to stand behind
    // glass.
    b.line(
      "M290 330H790M290 410H790M390 480V222M490 480V164M590 480V164M690 480V222M318 250Q540 220 762 250",
      "#C9D6FA",
      4,
      0.6,
    );
    b.line(dome, "#DCE5FF", 7, 0.75);
    // The base spans 474 to 496 and hides both the roots of the leaves and the lower edge of the
    // dome at 480.
    b.box(270, 474, 540, 22, 5, STONE, 5);
    c.grass(80, () => 622, [40, 120], "#070A18", 0.15);
  },
  "quest-4"(c, b) {
    country(c, 360);
    for (const [x, foot, size, isAwake] of [
      [200, 396, 50, false],
      [330, 386, 38, false],
      [640, 386, 40, true],
      [770, 396, 52, false],
      [900, 412, 64, false],
    ] as const)
      house(b, x, foot, size, isAwake);
    // The road widens from 46 at the houses to 730 at the lower edge; the lamps that follow are
    // taller the nearer they stand.
    b.path("M470 376H516L820 620H90Z", b.down("#4A5894", "#2A3468", "#12183A"));
    for (const [x, foot, high, isLit] of [
      [404, 430, 88, false],
      [300, 506, 150, false],
      [584, 424, 80, false],
      [694, 512, 160, true],
    ] as const)
      lamp(b, x, foot, high, isLit);
  },
  "quest-5"(c, b) {
    c.sky("#0C1022", "#161D40", "#1C2450", "#0A0E1C");
    c.haze({ y: 60, height: 260, color: "#6F7FBE", opacity: 0.26, billows: [2, 5] });
    b.path("M-10 430H970V610H-10Z", b.down("#222B5A", "#0C1126"));
    b.glow(540, 330, 300, "#8FB4FF", 0.34);
    b.body("M376 446V196Q376 158 414 158H666Q704 158 704 196V446H638V236H442V446Z", STONE, 12);
    b.box(496, 176, 88, 16, 8, b.across("#FFE9BE", "#FFC983"));
    b.glow(540, 184, 120, FLAME, 0.6);
    b.box(60, 404, 860, 34, 16, b.down("#55639F", "#2B3468", "#161C40"), 6);
    // Seventeen rollers 50 apart have their middles from 86 to 886, inside the belt's frame from
    // 60 to 920.
    for (let roll = 0; roll < 17; roll += 1) b.oval(86 + roll * 50, 424, 9, 9, b.orb("#8E9DD4", "#303A72"));
    for (const leg of [150, 800]) {
      // Half the leg's width of 24 centres the shadow, and 536 is where the leg ends.
      shadow(b, leg + 12, 536, 54);
      b.box(leg, 438, 24, 98, 4, b.across("#4A5790", "#1B2248"), 4);
    }
    // The handle ends at 308, just below the case's upper edge at 306, so the case drawn next
    // covers its ends.
    b.line("M236 308Q236 262 280 262T324 308", "#8A5E5A", 11);
    b.body("M192 306H368Q384 306 384 322V392Q384 406 368 406H192Q176 406 176 392V322Q176 306 192 306Z", WOOD, 9);
    b.line("M178 344H382", "#4A3050", 5, 0.6);
    b.box(266, 334, 28, 24, 4, BRASS, 3);
    note(b, 352, 300, 0.5, 18);
  },
  "quest-6"(c, b) {
    c.sky("#0D1024", "#191C40", "#1C1F46", "#0A0D1E");
    // Steps of 124 and 92 leave gaps of 10 between drawers of 114 by 82. The lowest row ends at
    // 494, above the floor at 510.
    for (let row = 0; row < 5; row += 1)
      for (let column = 0; column < 7; column += 1) drawer(b, 54 + column * 124, 44 + row * 92, 114, 82);
    b.path("M-10 510H970V610H-10Z", b.down("#2A2A58", "#0C0E22"));
    b.glow(609, 300, 260, FLAME, 0.75);
    // The open drawer lies over the one in row 2, column 4, counted from 0, which spans 550 to
    // 664. The dark slot comes first, then the notes, then the front, which hides the notes' lower
    // edges and makes them stick out.
    b.body("M548 230H672V246H548Z", "#15142F", 2);
    for (const [x, turn] of [
      [580, -7],
      [612, 3],
      [642, 9],
    ] as const)
      note(b, x, 232, 0.62, turn);
    b.body("M540 252H680L690 342H530Z", WOOD, 8, { rim: 0.8 });
    b.box(588, 274, 44, 16, 4, PAPER);
    b.oval(610, 316, 9, 9, BRASS, 3);
    b.glow(610, 540, 260, FLAME, 0.3, 0.16);
  },
  "quest-7"(c, b) {
    country(c, 450);
    c.stars(60, 300);
    b.path("M300 620Q430 420 600 396Q770 420 900 620Z", b.lit("#3C4A86", "#232C5E", "#0E1330"));
    // The beam is painted before tower and dome, which cover its lower end, so it seems to come
    // out of the building.
    b.path("M556 330L330 20H500L622 320Z", b.ray(590, 330, 380, ["#C9D8FF", 0.5], ["#C9D8FF", 0.16], ["#C9D8FF", 0]));
    b.body("M496 410V316H712V410Z", b.lit("#8E9DD6", "#55639F", "#2C3669"), 8);
    b.body("M484 318A120 120 0 0 1 724 318Z", b.orb("#C6D2F8", "#7E8EC8", "#3E4A86", "#252E62"), 10);
    b.path("M560 318L536 216Q560 200 590 198L622 318Z", "#141A3E");
    b.body("M566 300L520 226L544 212L596 288Z", BRASS, 5);
    b.glow(604, 372, 120, FLAME, 0.6);
    b.path(arch(604, 410, 20, 58), b.down("#FFE9BE", "#FFC983"));
    // Steps down towards the viewer: they grow wider by 26, drift left by 9 and lie further apart
    // each time. Step 0 is 60 wide at 410, step 5 is 190 wide at 575, and the last starts at about
    // 616, below the picture's edge.
    for (const step of [0, 1, 2, 3, 4, 5, 6]) {
      const [half, y] = [30 + step * 13, 410 + step * 26 + step * step * 1.4];
      b.box(604 - half - step * 9, y, half * 2, 13 + step, 3, b.lit(mix("#FFCE92", "#7685C0", step / 4), "#3A4580"), 3);
    }
  },
};

export const questSceneNames = Object.keys(scenes);

/** Where an evening's quest takes place. */
export function paintQuestScene(name: string): string {
  const canvas = createCanvas(name, WIDTH, HEIGHT);
  const brush = createBrush(name, WIDTH, HEIGHT, "q");
  // An unknown name draws nothing and does not throw; the result is then a picture without a
  // scene.
  scenes[name]?.(canvas, brush);
  // Has to follow the scene, since the brush holds nothing before it has run.
  canvas.add(brush.inner());
  return canvas.finish();
}
