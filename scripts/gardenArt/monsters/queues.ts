/*
 * Draws two monsters as layered shapes on a brush that the caller hands in: a creature with a
 * stack of call windows on its shell, and a conveyor belt with legs and a capped head. Both work
 * from back to front, because later shapes cover earlier ones, so the order of calls decides which
 * joints stay hidden. Neither returns anything; the result stays in the brush.
 */
import type { Brush } from "../brush";
import { tones, warmTones } from "../colour";
import { cheeks, eye } from "./eye";

/** The next meeting already lies on top of this one. */
export function meetingShell(b: Brush) {
  const [skin, frame] = [tones("#86A4EC"), tones("#94A8F4")];
  b.body("M90 930C70 860 150 800 300 800H700C880 800 960 850 944 930Q520 968 90 930Z", skin, 28);
  const people = ["#F0B48C", "#9AD0C0", "#D8A8E0", "#F0D08C", "#A8C0F4", "#E89C9C"];
  // Draws around its own middle, so one turn tilts frame, pane and person together. The height is
  // 0.64 of the width: 250 gives 160, and the inset of 18 leaves a pane from -107 to 107 and from
  // -62 to 62.
  const screen = (x: number, y: number, wide: number, turn: number, index: number) =>
    b.at(
      x,
      y,
      () => {
        const high = wide * 0.64;
        b.box(-wide / 2, -high / 2, wide, high, 26, frame, 13);
        const inner = `M${-wide / 2 + 18} ${-high / 2 + 18}H${wide / 2 - 18}V${high / 2 - 18}H${-wide / 2 + 18}Z`;
        b.path(inner, b.lit("#5A6CC0", "#343E8C"));
        const who = tones(people[index % people.length]!);
        // Without the clip the shoulders would hang out of the window: at a width of 250 their
        // oval reaches down to about 147, while the pane ends at 62.
        b.clip(inner, () => {
          b.oval(0, high * 0.52, wide * 0.26, high * 0.4, who);
          b.oval(0, -high * 0.04, wide * 0.12, wide * 0.125, who, 5);
        });
      },
      { turn },
    );
  // Goes from the small window at the top to the big one at the bottom, so the later ones overlap
  // those before.
  for (const [index, [x, y, wide, turn]] of (
    [
      [640, 132, 250, 13],
      [560, 276, 360, -8],
      [640, 462, 470, 5],
      [590, 720, 600, -2],
    ] as const
  ).entries())
    screen(x, y, wide, turn, index);
  b.body("M70 900C40 760 60 560 200 540C340 530 400 640 392 760C388 860 330 930 220 936Q90 940 70 900Z", skin, 30);
  for (const [x, lid] of [
    [158, 0.46],
    [290, 0.38],
  ] as const)
    eye(b, x, 728, 64, { look: [0.1, -0.95], lid, iris: "#5B8DEF", skin });
  b.line("M182 846Q204 826 226 844T272 842", "#2E3A7C", 14);
  cheeks(b, 812, 114, 344);
  // The stem starts at 560, inside the head, so no gap shows; the sign's oval reaches down to 474
  // and hides its end at 440.
  b.stem(
    [
      [226, 560],
      [220, 500],
      [226, 470],
      [226, 440],
    ],
    30,
    24,
    skin,
  );
  b.glow(226, 380, 140, "#FF8A7A", 0.55);
  b.oval(226, 380, 96, 94, tones("#E0685C"), 15);
  b.at(226, 376, () => {
    b.box(-20, -50, 40, 68, 20, "#FFF1E8");
    b.line("M-36 -8C-36 40 36 40 36 -8M0 30V50", "#FFF1E8", 11);
    b.line("M-50 -48L50 50", "#8E2F45", 15);
  });
}

/** The belt never stops, so it walks along, with parts on its back that all want a stamp. */
export function beltWalker(b: Brush) {
  const [skin, rubber, steel] = [warmTones("#EBC468"), tones("#6E74B4"), tones("#A9B4DC")];
  for (const x of [330, 460, 590, 720, 850])
    b.body(
      `M${x - 24} 800V900H${x - 40}Q${x - 52} 944 ${x - 10} 944H${x + 44}Q${x + 50} 900 ${x + 20} 900V800Z`,
      tones("#8A76A4"),
      9,
    );
  // The second number picks the shape, 0 for a gear and otherwise a box, and the tilt as well: 0,
  // 1 and 2 turn by -4, 0 and 4.
  const parts = [
    [420, 1],
    [590, 0],
    [754, 2],
    [890, 1],
  ] as const;
  for (const [x, kind] of parts)
    b.at(
      x,
      560,
      () => {
        if (kind === 0) {
          // Eight teeth at steps of 45 degrees close the circle. The oval of 68 drawn next covers
          // their inner ends, so about 24 units stand out.
          for (let tooth = 0; tooth < 8; tooth += 1)
            b.add(
              `<rect x="-17" y="-92" width="34" height="60" rx="8" fill="${steel.mid}" transform="rotate(${tooth * 45})"/>`,
            );
          b.oval(0, 0, 68, 68, steel, 11);
          b.oval(0, 0, 25, 25, "#3A3C74");
        } else {
          b.box(-68, -74, 136, 140, 16, kind === 1 ? tones("#C08C68") : tones("#B8BEE0"), 12);
          b.oval(0, -4, 38, 38, "none", 0, 'stroke="#D4604E" stroke-width="9" stroke-dasharray="15 13" opacity="0.8"');
        }
      },
      { turn: kind * 4 - 4 },
    );
  // Has to follow the legs and parts, as it covers the leg tops and the parts' lower edges. A
  // radius of half the height, 110 of 220, makes the ends fully round.
  b.box(250, 622, 720, 220, 110, rubber, 22);
  b.box(290, 664, 640, 136, 68, b.lit("#2E3068", "#1E2050"));
  for (const x of [362, 486, 610, 734, 858]) {
    b.oval(x, 732, 54, 54, steel, 9);
    b.oval(x, 732, 17, 17, "#3A3C74");
  }
  b.line("M330 636H890", rubber.glow, 11, 0.5, 'stroke-dasharray="4 38"');
  b.body("M250 410C390 410 450 510 440 640C432 780 360 850 240 850S50 770 52 630S130 410 250 410Z", skin, 32);
  b.body("M50 474C50 330 140 250 250 250S448 330 450 474Z", warmTones("#F4CC66"), 20);
  b.body("M214 250Q250 226 286 250L296 472H204Z", warmTones("#F8E098"), 8);
  // The brim hides where dome and ridge end, at 474 and 472.
  b.box(20, 456, 460, 44, 22, warmTones("#EEC056"), 9);
  for (const [x, lid] of [
    [170, 0.46],
    [324, 0.38],
  ] as const)
    eye(b, x, 604, 68, { look: [0.9, -0.5], lid, iris: "#B8743C", skin });
  b.line("M196 734Q222 712 248 732T300 730", "#5A4058", 14);
  cheeks(b, 690, 116, 384);
}
