/*
 * Draws a calendar that swings a stamp and an octopus in a shirt holding two cups. Both are
 * layered from back to front on the given brush, so the order of calls decides what covers what.
 * The calendar's page and face share one slightly turned group, while its arms and the stamp are
 * placed outside it in plain coordinates, so moving the group leaves them behind.
 */
import type { Brush } from "../brush";
import { mix, PAPER, tones, WOOD } from "../colour";
import { cheeks, eye } from "./eye";

/** A calendar whose arm has grown into a stamp: hurry up. */
export function deadlineStamper(b: Brush) {
  const [skin, red, arm] = [tones("#CFC6D3"), tones("#E07A5F"), tones("#B7A9C6")];
  for (const x of [300, 520])
    b.body(`M${x - 62} 850H${x + 50}V916Q${x + 96} 922 ${x + 94} 954H${x - 62}Z`, tones("#8E7FA8"), 14);
  b.at(
    0,
    14,
    () => {
      // The loop counts down so that the furthest sheet is drawn first: sheet 3 is shifted by 27
      // and 30 and has the full second colour, sheet 1 by only 9 and 10. The other order would
      // bury the nearer sheets.
      for (const sheet of [3, 2, 1])
        b.box(134 + sheet * 9, 268 + sheet * 10, 560, 600, 46, mix("#9A93BE", "#4A4682", sheet / 3));
      // The outline cuts off the lower right corner from 694 742 to 574 866. The curl drawn next
      // starts and ends on these two points, so all three numbers pairs of the corner have to
      // change together.
      b.body(
        "M180 262H648Q694 262 694 308V742L574 866H180Q134 866 134 820V308Q134 262 180 262Z",
        b.lit("#F2ECE6", "#D9D1DA", "#A9A3C8", "#7570A8"),
        26,
      );
      b.body("M694 742L574 866Q592 806 578 752Q640 766 694 742Z", b.lit("#FFF7EC", "#B9B1CF", "#827BB0"), 8);
      b.body("M180 262H648Q694 262 694 308V400H134V308Q134 262 180 262Z", red, 14);
      for (const x of [222, 350, 478, 606]) {
        b.oval(x, 318, 17, 17, "#3A2350");
        b.box(x - 11, 232, 22, 92, 11, b.across("#E7ECFF", "#8E9BCB", "#5A6299"));
      }
      // Five days fill the first row and four the second: day 5 starts again at x 186, y 788, and
      // day 8 lands at x 468. The fifth place of the second row stays empty, beside the folded
      // corner.
      for (let day = 0; day < 9; day += 1)
        b.box(186 + (day % 5) * 94, day < 5 ? 722 : 788, 62, 40, 12, mix("#C9C2D8", "#6F69A6", 0.35));
      // An open ring of radius 42 around the fourth day, whose cell runs from x 468 to 530. The
      // large-arc flag makes it go the long way round and leave a small gap on the right.
      b.line("M536 720A42 42 0 1 0 540 750", "#D4604E", 13);
      for (const [x, lid] of [
        [300, 0.38],
        [506, 0.32],
      ] as const)
        eye(b, x, 528, 78, { look: [0.9, -0.3], lid, low: 0.12, iris: "#C4614B", skin });
      b.line("M214 440L366 470M440 472L594 426", "#5A4478", 26);
      b.line("M350 648Q378 626 404 646T458 642", "#5A4478", 15);
      cheeks(b, 624, 222, 590);
    },
    { turn: -2 },
  );
  b.stem(
    [
      [140, 596],
      [52, 600],
      [40, 716],
      [122, 726],
    ],
    44,
    36,
    arm,
  );
  b.oval(134, 724, 36, 36, skin, 9);
  b.stem(
    [
      [664, 610],
      [760, 650],
      [800, 570],
      [792, 446],
    ],
    54,
    62,
    arm,
  );
  b.at(
    792,
    318,
    () => {
      b.body("M-42 144C-38 96 -50 72 -58 46H58C50 72 38 96 42 144Q0 162 -42 144Z", WOOD, 13);
      b.body("M-166 -32H166Q166 62 0 62T-166 -32Z", WOOD, 13);
      b.oval(0, -78, 176, 118, tones("#C9574E"), 14);
      // The face of the stamp is smaller and 18 higher than the oval beneath it, so a darker rim
      // shows below and gives the pad its thickness.
      b.oval(-6, -96, 166, 108, b.lit("#FFB49C", "#EA7560", "#B9465A"), 13);
      b.oval(-6, -96, 138, 86, "none", 0, 'stroke="#8E2F45" stroke-width="10" opacity="0.75"');
      // The character 催, "hurry up".
      b.at(
        -6,
        -96,
        () =>
          b.line(
            "M-42 -56L-62 -18M-52 -34V58M-22 -52V-26H50V-52M14 -62V-26M-4 -16L-24 14M-12 2V58M30 -16L22 0M-12 4H54M-12 22H48M-12 39H48M-12 57H56M20 4V57",
            "#8E2F45",
            10,
            0.9,
          ),
        { scale: [1.1, 0.86] },
      );
    },
    { turn: 8 },
  );
}

/** Its collar is open and its coffee cold; it only wanted to finish one more thing. */
export function overtimeOctopus(b: Brush) {
  const [skin, shirt, tie] = [tones("#4FAE9F"), tones("#D6DCEC"), tones("#D0705C")];
  const arms = [
    [
      [300, 760],
      [220, 960],
      [60, 960],
      [84, 850],
    ],
    [
      [390, 790],
      [360, 950],
      [250, 1010],
      [210, 940],
    ],
    [
      [510, 800],
      [500, 920],
      [560, 990],
      [470, 976],
    ],
    [
      [640, 790],
      [670, 950],
      [780, 1010],
      [800, 930],
    ],
  ] as const;
  // These four arms start between y 760 and 800, where the shirt later covers them. They taper
  // from 92 to 40.
  for (const arm of arms) b.stem(arm, 92, 40, skin);
  // Draws a cup around its own centre, and is called right after the arm that holds it so that the
  // cup covers the arm's tip: the left arm ends at 128 560, the cup sits at 124 508. The handle
  // comes first inside, because the cup's wall has to hide where it begins.
  const cup = (x: number, y: number, turn: number) =>
    b.at(
      x,
      y,
      () => {
        b.line("M52 -20C100 -34 100 50 46 40", "#E9E2EC", 17);
        b.body("M-64 -62H64L50 66Q48 80 34 80H-34Q-48 80 -50 66Z", PAPER, 11);
        b.oval(0, -62, 64, 17, b.lit("#8A5E4E", "#5A3A44"));
        b.box(-58, -22, 115, 48, 8, tones("#B98A68"), 3);
      },
      { turn },
    );
  b.stem(
    [
      [270, 720],
      [120, 740],
      [60, 640],
      [128, 560],
    ],
    88,
    40,
    skin,
  );
  cup(124, 508, -8);
  b.stem(
    [
      [730, 720],
      [880, 760],
      [980, 640],
      [898, 566],
    ],
    88,
    40,
    skin,
  );
  cup(896, 512, 14);
  b.body(
    "M500 60C700 60 800 190 792 350C788 440 748 500 736 560H268C252 500 214 440 208 350C202 190 300 60 500 60Z",
    skin,
    44,
    { light: 0.4 },
  );
  for (const [x, y, size] of [
    [352, 156, 24],
    [412, 118, 15],
    [640, 170, 19],
  ] as const)
    b.oval(x, y, size, size * 0.8, skin.glow, 0, 'opacity="0.35"');
  b.body("M250 560C330 520 670 520 750 560L788 800Q640 856 500 856T212 800Z", shirt, 24);
  b.line("M300 640L336 760M700 650L668 770M420 700L396 820M590 710L620 812", shirt.deep, 8, 0.35);
  // The two collar flaps meet at 500 600 and are copies of the shirt tones with white as the
  // light, which lifts them from the cloth below.
  b.body("M500 600L300 530L262 602L404 690Z", { ...shirt, light: "#FFFFFF" }, 9);
  b.body("M500 600L700 530L742 600L604 690Z", { ...shirt, light: "#FFFFFF" }, 9);
  b.at(
    512,
    630,
    () => {
      b.body("M-32 0L-62 168L-8 214L44 166L26 0Z", tie, 9);
      b.path("M-46 76L34 104L38 132L-52 102Z", tie.light, 'opacity="0.6"');
      // The knot follows the blade because it reaches from -36 to 20 and has to cover the blade's
      // upper edge at 0.
      b.body("M-46 -36H42L26 20H-30Z", tie, 8);
    },
    { turn: 15 },
  );
  for (const [x, lid] of [
    [392, 0.48],
    [610, 0.42],
  ] as const) {
    // The fold beneath each eye sags to about y 464 at its middle, while the eye ends at 446, so
    // it stays visible after the eye is drawn over it.
    b.line(`M${x - 70} 442Q${x} 486 ${x + 70} 442`, skin.deep, 15, 0.5);
    eye(b, x, 358, 88, { look: [0.85, 0.5], lid, low: 0.08, iris: "#D6A24C", skin });
  }
  b.line("M448 492Q500 470 552 496", "#1F4A5C", 15);
  cheeks(b, 468, 286, 712);
}
