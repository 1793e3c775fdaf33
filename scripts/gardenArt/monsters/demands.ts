/*
 * Draws two of the office creatures, a crab built around a dial and a fox with a bag, as fixed
 * shapes on the brush passed in. Later shapes lie over earlier ones, so what is behind comes
 * first, such as legs, ears and tail, and the trunk or head then hides where they join.
 * Coordinates belong to the 1024 square with y growing downwards; inside b.at they count from the
 * given point.
 */
import type { Brush } from "../brush";
import { BRASS, tones, warmTones } from "../colour";
import { cheeks, eye } from "./eye";

/** Its hand is stuck in the red: the needle will not move. */
export function redlineCrab(b: Brush) {
  const [skin, dial] = [warmTones("#E2705E"), tones("#5C6296")];
  // One half is described around x 512 and mirrored by a scale of -1 or 1, so x values in here are
  // distances from the middle: the claw at 384 lands at 128 and at 896.
  for (const side of [-1, 1])
    b.at(
      512,
      0,
      () => {
        for (const [y, reach] of [
          [770, 330],
          [830, 280],
          [880, 210],
        ] as const)
          b.stem(
            [
              [200, y - 30],
              [reach, y - 70],
              [reach + 60, y],
              [reach + 30, y + 80],
            ],
            46,
            26,
            skin,
          );
        b.stem(
          [
            [300, 640],
            [420, 660],
            [440, 560],
            [396, 470],
          ],
          66,
          54,
          skin,
        );
        b.at(
          384,
          388,
          () => {
            b.body(
              "M-10 96C-80 84 -106 20 -86 -36C-74 -78 -34 -96 -14 -84C-26 -50 -18 -20 8 -8C20 -40 50 -66 82 -56C114 -20 92 90 -10 96Z",
              skin,
              17,
            );
          },
          { turn: 8 },
        );
      },
      { scale: [side, 1] },
    );
  // The stalks bend outwards by 18 and have to end under the eyes drawn later: 404 - 18 gives 386
  // and 620 + 18 gives 638, the same x values as in the eye list below.
  for (const x of [404, 620])
    b.stem(
      [
        [x, 420],
        [x, 340],
        [x + (x < 512 ? -18 : 18), 290],
        [x + (x < 512 ? -18 : 18), 220],
      ],
      40,
      34,
      skin,
    );
  b.body("M130 752C110 500 280 340 512 340S914 500 894 752C884 850 760 884 512 884S140 850 130 752Z", skin, 36);
  b.body("M196 716C196 536 336 410 512 410S828 536 828 716Q828 744 800 744H224Q196 744 196 716Z", dial, 14);
  b.path("M226 708C230 554 356 440 512 440S794 554 798 708Z", b.orb("#EDE8F4", "#D0C8DE", "#9890C0"));
  // Turn is in radians, from 0 at the left end over the top to pi at the right end: half pi gives
  // 512 486. The radii in the arc command must equal the 236 and 220 used here, or the bands leave
  // the curve of the dial. Each band covers less than half a turn, which the large-arc flag of 0
  // relies on.
  const arc = (from: number, to: number, color: string) => {
    const on = (turn: number) =>
      `${(512 - Math.cos(turn) * 236).toFixed(0)} ${(706 - Math.sin(turn) * 220).toFixed(0)}`;
    b.add(`<path d="M${on(from)}A236 220 0 0 1 ${on(to)}" fill="none" stroke="${color}" stroke-width="46"/>`);
  };
  arc(0.06, 1.1, "#8FC0A8");
  arc(1.14, 2.1, "#EBCB7C");
  arc(2.14, 3.08, "#E85D4C");
  b.glow(720, 600, 90, "#FF8A70", 0.7);
  // The tip sits at a turn of about 2.57, inside the 2.14 to 3.08 of the last band, so needle and
  // band have to move together.
  b.line("M512 706L694 596", "#3A2350", 22);
  b.oval(512, 706, 38, 38, tones("#6A5A8C"), 7);
  b.line("M452 806Q484 784 512 804T572 802", "#6E2A44", 15);
  cheeks(b, 800, 330, 694);
  for (const [x, lid] of [
    [386, 0.42],
    [638, 0.36],
  ] as const) {
    b.oval(x, 196, 102, 100, skin, 16);
    eye(b, x, 196, 82, { look: [0.7, 0.9], lid, low: 0.04, iris: "#E8965C", skin });
  }
}

/** A very polite smile, and just one more small wish. */
export function wishFox(b: Brush) {
  const [skin, cream, bag] = [warmTones("#C98A62"), warmTones("#DCC6BC"), tones("#9A6A58")];
  b.stem(
    [
      [560, 880],
      [800, 960],
      [960, 860],
      [880, 700],
    ],
    120,
    110,
    skin,
  );
  b.at(
    872,
    640,
    () => {
      b.line("M-42 -92V-124Q-42 -144 -22 -144H22Q42 -144 42 -124V-92", BRASS.mid, 19);
      b.box(-124, -96, 248, 190, 30, bag, 16);
      b.path("M-124 -30H124V-10H-124Z", bag.deep);
      b.box(-24, -44, 48, 50, 10, BRASS, 5);
    },
    { turn: 12 },
  );
  b.body("M250 940C210 800 250 640 400 620C560 610 640 720 626 940Q440 976 250 940Z", skin, 28);
  b.body("M344 944C320 840 350 730 430 716C520 716 552 830 532 944Q430 962 344 944Z", cream, 14);
  for (const [x, turn] of [
    [208, -16],
    [612, 14],
  ] as const)
    b.at(
      x,
      300,
      () => {
        b.body("M-92 90C-96 -40 -50 -150 0 -176C50 -150 96 -40 92 90Z", skin, 18);
        b.body("M-46 70C-48 -20 -24 -84 0 -104C24 -84 48 -20 46 70Z", tones("#8A5A70"), 6);
      },
      { turn },
    );
  b.body(
    "M424 250C600 250 700 340 730 470C746 560 640 640 520 700Q424 742 328 700C208 640 102 560 118 470C148 340 248 250 424 250Z",
    skin,
    34,
  );
  // The chin from 328 700 through 424 742 to 520 700 is the same curve as in the head above;
  // change both or the cream part leaves the head's edge.
  b.body(
    "M424 560C380 500 250 470 136 540C180 610 260 660 328 700Q424 742 520 700C588 660 668 610 712 540C598 470 468 500 424 560Z",
    cream,
    14,
  );
  for (const x of [288, 560]) eye(b, x, 452, 68, { look: [0.9, -0.6], lid: 0.42, low: 0.2, iris: "#B8743C", skin });
  b.oval(424, 588, 38, 28, tones("#5A3A5C"), 7);
  b.line("M340 640Q382 676 424 640Q466 676 508 640", "#6A4058", 14);
  cheeks(b, 566, 212, 636);
  b.stem(
    [
      [590, 790],
      [740, 800],
      [800, 600],
      [786, 400],
    ],
    66,
    52,
    skin,
  );
  b.body(
    "M764 40H924Q984 40 984 100V208Q984 268 924 268H854L796 352Q780 362 782 340L788 268H764Q704 268 704 208V100Q704 40 764 40Z",
    b.lit("#E6EAFB", "#C6CDF0", "#8C96CE"),
    18,
  );
  b.line("M772 154H926", "#8F98CC", 13, 0.6, 'stroke-dasharray="4 34"');
  // Drawn last so that it covers the end of the arm at 786 400 and overlaps the tip of the bubble,
  // which joins the two.
  b.oval(786, 392, 46, 42, skin, 9);
}
