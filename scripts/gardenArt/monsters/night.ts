/*
 * Draws three sleepless creatures on a given brush: a furry one with a stopwatch, a jellyfish
 * trailing messages and a snail carrying a tape. Fur and hairs get their uneven lengths and places
 * from numbers drawn with b.between, while the rest is fixed or computed. Parts are laid from back
 * to front. Points that several parts depend on, such as the centre of the stopwatch or the curve
 * of an arm, are held in one variable so that those parts stay together.
 */
import { type Brush, steps } from "../brush";
import { mix, tones } from "../colour";
import { cheeks, eye } from "./eye";

/** The outline of something furry. */
function fur(b: Brush, x: number, y: number, rx: number, ry: number, tufts: number, deep: number): string {
  const on = (turn: number, size: number) =>
    `${(x + Math.cos(turn) * rx * size).toFixed(1)} ${(y + Math.sin(turn) * ry * size).toFixed(1)}`;
  const around = steps(tufts)
    .slice(1)
    .map((part) => {
      // Each part marks where a tuft ends, and its middle lies half a step earlier: with 20 tufts
      // that is 0.025 of a turn, or 9 degrees. The small angles added below push the tip past the
      // middle, so the fur leans one way round.
      const [end, middle] = [part * Math.PI * 2, (part - 0.5 / tufts) * Math.PI * 2];
      const tip = 1 + deep * b.between(0.5, 1.5);
      return `Q${on(middle - 0.06, 1.02)} ${on(middle + 0.05, tip)}Q${on(middle + 0.08, 1 + deep * 0.3)} ${on(end, 1)}`;
    });
  return `M${on(0, 1)}${around.join("")}Z`;
}

/** Cannot sleep, counts the seconds, and holds its stopwatch like a lantern. */
export function nightWatcher(b: Brush) {
  const [skin, mask, gold] = [tones("#7F86BC"), tones("#9A6F9E"), tones("#C9A227")];
  // Centre of the stopwatch, shared by its glow, the warm light on the body, the case, the ticks
  // and the hands. The arm, the cord and the height of the crown are plain numbers and have to be
  // moved by hand with it.
  const [x, y] = [866, 500];
  b.glow(x, y, 152, "#FFCF73", 0.75);
  for (const [foot, turn] of [
    [340, -8],
    [552, 8],
  ] as const)
    b.at(foot, 900, () => b.body("M-96 38C-100 -28 -40 -54 0 -54C56 -54 98 -22 94 38Q0 64 -96 38Z", mask, 16), {
      turn,
    });
  // Kept in a variable because the tufts are drawn from b.between: the body and the light on it
  // need the very same outline, and a second call to fur could give other tips.
  const body = fur(b, 444, 524, 352, 346, 74, 0.035);
  b.body(body, skin, 44, { shade: 0.66, light: 0.3 });
  b.bounce(body, { x, y, reach: 420, color: "#FFC266", strength: 0.6 });
  let nap = "";
  for (let left = 320; left > 0; left -= 1) {
    // The square root spreads the hairs evenly over the area instead of crowding them inwards. It
    // turns 0.45 to 0.98 into about 0.67 to 0.99 of the radius, which keeps the hairs out of the
    // middle, where the eye goes.
    const [turn, far] = [b.between(0, 6.28), Math.sqrt(b.between(0.45, 0.98))];
    // Each hair points outwards with a drift to the left and down: at turn 0 it runs 7 6, at a
    // quarter turn -2 15. Joining them in one string draws all 320 with a single line call.
    nap += `M${(444 + Math.cos(turn) * 346 * far).toFixed(0)} ${(524 + Math.sin(turn) * 340 * far).toFixed(0)}l${(Math.cos(turn) * 9 - 2).toFixed(0)} ${(Math.sin(turn) * 9 + 6).toFixed(0)}`;
  }
  b.line(nap, skin.glow, 4, 0.2);
  eye(b, 452, 548, 214, { look: [0.78, -0.02], lid: 0.43, iris: "#C9A227", skin });
  b.line("M288 776Q452 866 616 772", skin.deep, 13, 0.55);
  b.path("M112 372Q276 262 444 262T776 372L764 408Q620 314 444 314T124 408Z", mask.deep, 'opacity="0.75"');
  b.body(
    "M246 180C322 140 404 164 444 186C484 164 566 140 642 180C700 212 690 312 622 344C556 374 500 330 444 330S332 374 266 344C198 312 188 212 246 180Z",
    mask,
    20,
  );
  for (const lid of [330, 558])
    b.line(
      `M${lid - 58} 244Q${lid} 292 ${lid + 58} 244M${lid - 30} 268l-8 20M${lid} 276v22M${lid + 30} 268l8 20`,
      mask.glow,
      11,
      0.8,
    );
  b.stem(
    [
      [742, 748],
      [770, 560],
      [770, 350],
      [862, 318],
    ],
    25,
    15,
    tones("#C29B74"),
  );
  b.line("M862 318V396", "#D9B98E", 9);
  // The paw lies over the lower end of the arm, which starts at 742 748, and so hides where it
  // joins the body.
  b.body(fur(b, 744, 716, 66, 58, 20, 0.05), skin, 14);
  b.box(x - 21, 384, 42, 30, 10, gold);
  b.oval(x, y, 100, 100, gold, 14);
  b.oval(x, y, 77, 77, b.orb("#FFF8E6", "#FFE7B4", "#F1BE6C"));
  // Each tick is drawn at the top and then rotated by 30 degrees an hour. The remainder is 0 for
  // 0, 3, 6 and 9, which get the long, thick tick.
  for (let hour = 0; hour < 12; hour += 1)
    b.line(
      `M${x} ${y - 62}v${hour % 3 ? 6 : 13}`,
      "#6B4A4A",
      hour % 3 ? 5 : 8,
      1,
      `transform="rotate(${hour * 30} ${x} ${y})"`,
    );
  // The long hand points straight up and the short one about 119 degrees clockwise from it, so the
  // watch shows roughly four.
  b.line(`M${x} ${y}V${y - 44}M${x} ${y}l27 15`, "#4A3050", 9);
}

/** A jellyfish of messages; its arms are threads that nobody has answered. */
export function unreadTide(b: Brush) {
  const skin = tones("#84ACF2");
  // Each row holds the x at the top, the x and y at the end, and a sideways bend. The bend is
  // added near the top and subtracted near the end, which gives the arm its swing.
  const arms = [
    [262, 176, 900, 52],
    [372, 330, 960, -52],
    [500, 520, 930, 52],
    [626, 668, 968, -52],
    [740, 830, 890, 52],
  ] as const;
  for (const [index, [x, endX, endY, bend]] of arms.entries()) {
    const curve = [
      [x, 620],
      [x + bend, 730],
      [endX - bend, 810],
      [endX, endY],
    ] as const;
    b.stem(curve, 24, 9, b.down("#9EC3FB", "#6583DA", "#414D9F"));
    for (const [bead, part] of [0.42, 0.72, 0.98].entries()) {
      const rest = 1 - part;
      // Cubic Bézier formula over the four points of the arm, one axis at a time, so the bubbles
      // sit on the thread instead of beside it. For the first arm at 0.42 it gives about 235 746.
      const on = (axis: 0 | 1) =>
        rest ** 3 * curve[0][axis] +
        3 * rest ** 2 * part * curve[1][axis] +
        3 * rest * part ** 2 * curve[2][axis] +
        part ** 3 * curve[3][axis];
      // Bubbles shrink down the arm: half widths 48, 37 and 26, half heights 23, 20.5 and 18. The
      // side flips with each bubble and each arm, so the little tails alternate between left and
      // right.
      const [half, high, side] = [48 - bead * 11, 23 - bead * 2.5, (bead + index) % 2 ? 1 : -1];
      b.at(
        on(0),
        on(1),
        () => {
          b.body(
            `M${high - half} ${-high}H${half - high}A${high} ${high} 0 0 1 ${half - high} ${high}H${high - half}A${high} ${high} 0 0 1 ${high - half} ${-high}ZM${half * 0.44} ${high * 0.6}l${half * 0.4} ${high * 0.84}l${-half * 0.84} ${-high * 0.4}Z`,
            b.lit(mix("#CFE3FF", "#8FA2E6", bead * 0.32), mix("#7FA5F0", "#4C59A8", bead * 0.32)),
            7,
          );
          // The last bubble is too small for a line of text; the first gets one of 0.9 and the
          // second of 0.6 of the half width.
          if (bead < 2) b.line(`M${-half * 0.5} 0h${half * (bead ? 0.6 : 0.9)}`, "#2E3B86", 8, 0.45);
        },
        { scale: [side, 1] },
      );
    }
  }
  b.body(
    "M500 84C736 84 880 226 884 416C888 560 806 646 668 664C560 678 440 678 350 664L232 742C218 752 206 740 212 724L232 636C160 594 116 516 118 416C122 226 264 84 500 84Z",
    b.lit("#D8E8FF", "#93BEFA", "#5D7FDB", "#3C4699"),
    46,
    { light: 0.42, rim: 0.8 },
  );
  b.line("M198 350C218 240 296 178 396 158", "#FFFFFF", 30, 0.5);
  b.oval(184, 414, 15, 15, "#FFFFFF", 0, 'opacity="0.45"');
  for (const x of [368, 632]) eye(b, x, 398, 86, { look: [0.6, -0.75], lid: 0.36, low: 0.08, iris: "#4A7FE0", skin });
  // Three dots at x 444, 500 and 556, the middle one raised by 10, fading from 0.85 over 0.65 to
  // 0.45.
  for (const dot of [0, 1, 2])
    b.oval(444 + dot * 56, dot === 1 ? 538 : 548, 18, 18, "#26306F", 0, `opacity="${0.85 - dot * 0.2}"`);
  cheeks(b, 500, 268, 732);
  b.box(690, 104, 260, 168, 84, b.lit("#FFB4A0", "#E8705F", "#A5434F"), 20);
  const nine = "M30 -14A26 26 0 1 1 28 -22M30 -20C32 14 20 34 -8 38";
  for (const x of [752, 828]) b.at(x, 190, () => b.line(nine, "#FFF1E8", 15));
  b.line("M872 188h44M894 166v44", "#FFF1E8", 14);
}

/** Plays the same thought again and again; the knobs on its horns go only up. */
export function loopSnail(b: Brush) {
  const [skin, shell, metal] = [tones("#B49AD8"), tones("#8468C8"), tones("#B8BEE0")];
  b.body(
    "M70 934C60 880 150 850 300 846C520 840 640 830 676 740C700 660 690 560 716 500C748 430 850 410 912 462C972 516 966 610 940 690C900 830 800 920 640 936C460 952 120 956 70 934Z",
    skin,
    36,
  );
  for (const [x, top, lean] of [
    [772, 196, -26],
    [898, 224, 34],
  ] as const) {
    // The horn ends 30 below the centre of its knob, whose radius of 70 then covers the end. Both
    // use x + lean, so 772 with -26 puts them at 746.
    b.stem(
      [
        [x, 480],
        [x - lean * 0.4, 400],
        [x + lean, 330],
        [x + lean, top + 30],
      ],
      34,
      24,
      skin,
    );
    b.oval(x + lean, top, 70, 70, metal, 12);
    b.oval(x + lean, top, 46, 46, b.lit(metal.mid, metal.base, metal.light));
    b.line(`M${x + lean} ${top}L${x + lean + 24} ${top - 30}`, "#F2C46C", 13);
  }
  b.at(
    366,
    520,
    () => {
      b.line("M-60 330C-160 420 -330 330 -300 220", "#4A3A6E", 15);
      b.box(-316, -250, 632, 500, 62, shell, 34);
      b.box(-268, -202, 536, 300, 34, b.lit("#F2ECE6", "#D6CBE0", "#A498C8"), 12);
      b.box(-268, -202, 536, 62, 30, tones("#E0A06C"));
      b.box(-196, -104, 392, 160, 80, "#3A2E66", 6);
      for (const x of [-116, 116]) {
        b.oval(x, -24, 70, 70, b.lit("#6B5A9C", "#3E3270"), 6);
        b.oval(x, -24, 44, 44, b.orb("#FFFFFF", "#D9D1EC", "#9A90C4"));
        // Six teeth stand 60 degrees apart. The x / 9 adds about -13 degrees on the left reel and
        // 13 on the right, so the two do not look like copies.
        for (let tooth = 0; tooth < 6; tooth += 1)
          b.line(`M${x} -62v16`, "#3A2E66", 13, 1, `transform="rotate(${tooth * 60 + x / 9} ${x} -24)"`);
      }
      // Spreading the shell tones and replacing two of them makes this lower piece darker than the
      // case while keeping its other tones.
      b.body("M-170 250L-140 152H140L170 250Z", { ...shell, light: shell.mid, base: shell.deep }, 9);
      for (const x of [-84, 84]) b.oval(x, 204, 17, 17, "#241C4C");
    },
    { turn: -9 },
  );
  for (const [x, lid] of [
    [776, 0.44],
    [896, 0.36],
  ] as const)
    eye(b, x, 590, 62, { look: [-0.9, -0.3], lid, iris: "#9B7EDE", skin });
  b.line("M786 716Q810 694 834 714T884 712", "#5A4478", 14);
  cheeks(b, 678, 752, 900);
}
