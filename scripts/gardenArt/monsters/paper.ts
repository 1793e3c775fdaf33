/*
 * Draws two creatures overloaded with paper: a dragon built from sticky notes and a school bag
 * whose mouth is an open zip. The dragon repeats two small helpers, one for a note and one for a
 * wing, and stacks their results from tail to head. The bag is layered the same way, with the
 * things that stick out behind it drawn first and the sheets, zip and pocket laid over its front.
 * Each function only adds to the brush it receives.
 */
import type { Brush } from "../brush";
import { BRASS, mix, PAPER, tones, warmTones } from "../colour";
import { cheeks, eye } from "./eye";

/** Eighteen versions, stuck together to a short dragon; its teeth are a stapler's. */
export function revisionDragon(b: Brush) {
  const notes = ["#F6CF7E", "#F0A276", "#F29CA4", "#F8DC94", "#EEB488"];
  const [skin, metal] = [warmTones("#D67E50"), tones("#8C9ADA")];
  // Draws one note 200 wide around its centre, with the given scale and turn, so a size of 1.5
  // makes it 300 wide in the picture.
  const note = (x: number, y: number, size: number, turn: number, index: number) =>
    b.at(
      x,
      y,
      () => {
        // The remainder keeps the index inside the five colours, so 5 would start again at the
        // first; it relies on whole numbers from 0 upwards.
        const color = notes[index % notes.length]!;
        b.body("M-100 -100H100V58L58 100H-100Z", warmTones(color), 10);
        b.path("M100 58L58 100Q64 74 60 56Q84 64 100 58Z", mix(color, "#FFFFFF", 0.5));
        b.line("M-62 -30H52M-62 6H30M-62 42H36", "#5A3A5C", 10, 0.22);
      },
      { turn, scale: size },
    );
  // The crease is a darker area laid on the wing, so its corners have to be taken from the outline
  // in points or it would stick out of the paper.
  const wing = (points: string, crease: string) => {
    b.body(points, PAPER, 12);
    b.path(crease, "#7570A8", 'opacity="0.38"');
  };
  wing("M330 760L40 470L96 640L34 740L300 850Z", "M330 760L96 640L300 850Z");
  // The tail goes from the small far note to the large near one, 0.34 up to 1.06, so that each
  // nearer note overlaps the one behind it. The position in the list also picks the colour.
  for (const [index, [x, y, size, turn]] of (
    [
      [944, 640, 0.34, 62],
      [936, 730, 0.48, 44],
      [872, 820, 0.64, 24],
      [762, 876, 0.84, 8],
      [624, 880, 1.06, -6],
    ] as const
  ).entries())
    note(x, y, size, turn, index);
  for (const x of [330, 560]) b.at(x, 946, () => b.body("M-92 30C-96 -44 92 -48 96 30Q0 46 -92 30Z", skin, 13));
  // The trunk is stacked upwards, each note covering the top of the one below, and the head hides
  // part of the last. One wing was drawn before these notes and the other comes after, which puts
  // the body between them.
  note(440, 836, 1.5, 7, 2);
  note(420, 716, 1.46, -7, 3);
  note(410, 600, 1.34, 6, 1);
  wing("M470 740L800 590L770 690L836 750L500 830Z", "M470 740L770 690L500 830Z");
  for (const [x, y, turn] of [
    [190, 236, -44],
    [300, 158, -20],
  ] as const)
    b.at(
      x,
      y,
      () => {
        b.line("M-24 0C-64 -80 -20 -116 0 -84C20 -116 64 -80 24 0", "#C9D2F0", 13);
        b.body("M-58 -6H58L42 74H-42Z", tones("#6A64A0"), 10);
      },
      { turn },
    );
  b.at(
    452,
    370,
    () => {
      // The jaw is drawn before the head so that the head covers its hinge. Its turn of 13 adds to
      // the head's own -4, so it hangs open at 9 degrees in the picture.
      b.at(
        -190,
        90,
        () => {
          b.body("M-40 10H520Q560 12 560 42T520 74H-10Q-70 74 -40 10Z", metal, 13);
          b.box(96, -10, 400, 24, 8, "#E4EAFC", 4);
        },
        { turn: 13 },
      );
      b.body(
        "M-262 62C-296 -60 -240 -156 -110 -166C30 -174 130 -126 310 -76C404 -50 436 -4 420 46Q410 78 366 78H-170C-200 78 -190 128 -224 124Q-252 112 -262 62Z",
        skin,
        28,
      );
      b.line("M-120 36H380", skin.deep, 9, 0.4);
      // The sockets overlap, the left one reaching x -16 and the right one starting at -40. Both
      // are drawn before either eye, because a socket drawn after the left eye would cut into its
      // edge at -36.
      for (const x of [-120, 64]) b.oval(x, -128, 104, 102, skin, 15);
      for (const [x, lid] of [
        [-120, 0.44],
        [64, 0.38],
      ] as const)
        eye(b, x, -128, 84, { look: [0.75, 0.65], lid, iris: "#D9A24C", skin });
      b.oval(346, -26, 15, 11, skin.deep);
      b.oval(-164, 18, 17, 17, metal, 4);
    },
    { turn: -4 },
  );
  cheeks(b, 392, 330);
}

/** A school bag, full as a hill; the zip no longer closes over the sheets. */
export function homeworkHill(b: Brush) {
  const [skin, pocket, strap] = [tones("#5290A6"), tones("#44769C"), tones("#E0A86C")];
  b.at(
    300,
    200,
    () => {
      // Barrel, wood and lead meet in one tip at 0 -186, and the lead follows the slope of the
      // wood: 20 below the tip both are about 9 wide to each side. The bag later covers the lower
      // end.
      b.box(-26, -130, 52, 260, 6, tones("#EBC060"), 8);
      b.path("M-26 -130L0 -186L26 -130Z", "#F4E2CC");
      b.path("M-9 -166L0 -186L9 -166Z", "#3A2350");
    },
    { turn: -16 },
  );
  b.at(690, 190, () => b.box(-40, -120, 80, 260, 8, tones("#C9D2F0"), 8), { turn: 14 });
  b.line("M420 130C420 30 610 30 610 130", strap.base, 36);
  for (const side of [-1, 1])
    b.at(
      512,
      0,
      () => {
        b.stem(
          [
            [380, 520],
            [480, 560],
            [500, 700],
            [410, 760],
          ],
          72,
          60,
          strap,
        );
        b.body("M110 900C110 860 250 860 260 920Q260 962 180 962T110 900Z", tones("#6A5A8C"), 13);
      },
      { scale: [side, 1] },
    );
  b.body(
    "M512 96C690 96 760 210 800 350C850 500 936 640 920 800C910 900 820 930 512 930S114 900 104 800C88 640 174 500 224 350C264 210 334 96 512 96Z",
    skin,
    44,
  );
  b.line("M330 190C420 130 604 130 694 190", skin.glow, 9, 0.5, 'stroke-dasharray="22 16"');
  for (const [x, lid] of [
    [396, 0.46],
    [624, 0.4],
  ] as const)
    eye(b, x, 366, 92, { look: [-0.1, 0.95], lid, iris: "#E0A04C", skin });
  b.line("M300 244L440 262M584 262L724 238", "#2A4A6C", 19, 0.8);
  const mouth = "M196 600Q512 520 828 600Q840 690 760 700Q512 736 264 700Q184 690 196 600Z";
  b.path(mouth, "#221C4A");
  // Each row is an x, a turn and a length. The outer sheets come first, so the inner ones lie on
  // top. Nothing clips them to the mouth, which lets them hang over its lower lip.
  for (const [x, turn, long] of [
    [300, 12, 200],
    [694, -14, 210],
    [420, 5, 250],
    [584, -5, 236],
  ] as const)
    b.at(
      x,
      610,
      () => {
        b.body(`M-84 -26H84V${long - 40}Q40 ${long - 70} 0 ${long - 40}T-84 ${long - 40}Z`, PAPER, 9);
        b.line(`M-54 20H54M-54 54H30M-54 88H46`, "#6F69A6", 10, 0.45);
      },
      { turn },
    );
  b.line("M196 600Q512 520 828 600", "#E9D3A4", 24, 1, 'stroke-dasharray="3 27"');
  b.line("M196 600Q512 520 828 600", BRASS.mid, 9, 0.9);
  b.body("M196 580L150 610L164 690L210 676L222 610Z", BRASS, 8);
  // The pocket begins at y 800 and covers the ends of the longest sheets: one of 250 reaches about
  // 820 at its corners before it is turned.
  b.body("M244 800H780V872Q780 902 740 902H284Q244 902 244 872Z", pocket, 14);
  b.line("M280 828H744", pocket.glow, 8, 0.45, 'stroke-dasharray="20 15"');
  cheeks(b, 486, 268, 756);
}
