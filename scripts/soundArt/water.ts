/*
 * Paints the water pictures as SVG, where what is added later lies in front. Sky, light and far
 * land come first, then the water, then stones, waves or plants over it. The helpers for swell,
 * gulls and boulders each add one motif at given coordinates. In the ocean pictures the x of the
 * moon or glow is given again to the water, so that the reflection stands under its light.
 */
import { type Canvas, INK } from "./canvas";
import { nightSky, type Pictures } from "./motifs";

const { night, deep, haze, moon, teal, foam } = INK;

/** The sea in lines of swell, each nearer one darker and higher. */
function swell(c: Canvas, from: number, lines: number, tint: string = teal) {
  // Needs two lines or more: depth runs from 0 at the first to 1 at the last, and with a single
  // line it would be 0 / 0, which is NaN.
  for (let line = 0; line < lines; line += 1) {
    const depth = line / (lines - 1);
    // The power above 1 packs the lines near the horizon and spreads them towards the viewer. With
    // from 640, five lines and a height of 1024, y is 640, 702, 789, 887 and 993. The 0.92 keeps
    // the last one above the lower edge.
    const y = from + (c.height - from) * depth ** 1.25 * 0.92;
    const crest = c.shade([line % 2 ? haze : tint, 0.75 - depth * 0.25], [deep, 0.95], [night, 1]);
    c.ridge(y, 8 + depth * 36, crest, { waves: 5 - depth * 3, rough: 2 });
    c.haze({ y: y - 26 - depth * 14, height: 60 + depth * 50, color: foam, opacity: 0.3, billows: [5, 60], torn: 0.8 });
  }
}

/**
 * Span is the length of one wing, so a gull of 74 is 148 across. The outline goes out along the
 * upper edge and back along a flatter lower one, which leaves a thin wing. Tilt is in degrees
 * about the body; a negative one lifts the right wing.
 */
function gull(c: Canvas, x: number, y: number, span: number, tilt: number) {
  c.add(
    `<path transform="rotate(${tilt} ${x} ${y})" d="M${x - span} ${y - span * 0.2}Q${x - span * 0.5} ${y - span * 0.5} ${x} ${y}Q${x + span * 0.5} ${y - span * 0.5} ${x + span} ${y - span * 0.2}Q${x + span * 0.5} ${y - span * 0.36} ${x} ${y + span * 0.1}Q${x - span * 0.5} ${y - span * 0.36} ${x - span} ${y - span * 0.2}Z" fill="#C3CEEC" opacity="0.75"/>`,
  );
}

function boulder(c: Canvas, x: number, y: number, size: number) {
  const top = c.shade("#3B4A70", "#1A2340", "#0B1020");
  const [l, r] = [c.between(0.85, 1.1), c.between(0.85, 1.1)];
  c.add(
    `<path d="M${x - size * l} ${y}C${x - size * l} ${y - size * 0.5} ${x - size * 0.45} ${y - size * 0.72} ${x} ${y - size * 0.66}C${x + size * 0.55} ${y - size * 0.62} ${x + size * r} ${y - size * 0.35} ${x + size * r} ${y}Q${x} ${y + size * 0.22} ${x - size * l} ${y}Z" fill="${top}"/>`,
  );
}

export const water: Pictures = {
  "sound-scene-stream"(c) {
    nightSky(c);
    c.moon(700, 210, 34);
    c.ridge(470, 150, c.shade("#3D4F80", "#2B3A63"), { waves: 2.2 });
    c.haze({ y: 330, height: 300, color: haze, opacity: 0.6 });
    const bank = c.ridge(600, 60, c.shade("#1B2744", "#121A31"), { waves: 2.4 });
    c.pines(34, bank, [60, 140], "#162039");
    const bed =
      "M640 590C560 640 760 680 600 750C430 820 560 880 260 1030H940C900 900 760 850 830 760C890 690 690 650 700 590Z";
    c.add(`<path d="${bed}" fill="${c.shade("#8FA3D3", "#4C6597", "#24365E", "#16203C")}" opacity="0.9"/>`);
    for (let line = 0; line < 60; line += 1) {
      // The power sets the glints closer together far off, and wide grows with y to follow the
      // broadening stream: the first is at y 610 with wide 23, the middle one at about 777 with
      // 73.
      const y = 610 + (line / 60) ** 1.3 * 410;
      const wide = 20 + (y - 600) * 0.3;
      c.add(
        `<path d="M${660 - (y - 600) * 0.1 + c.between(-0.6, 0.6) * wide} ${y}q${wide * 0.3} ${-4} ${wide * 0.6} 0" fill="none" stroke="${moon}" stroke-width="2.2" opacity="${c.between(0.12, 0.5)}"/>`,
      );
    }
    for (const [x, y, size] of [
      [520, 800, 46],
      [800, 730, 34],
      [860, 880, 74],
      [380, 900, 84],
      [660, 900, 40],
    ] as const)
      boulder(c, x, y, size);
    c.grass(150, (x) => (x < 512 ? 1030 - x * 0.1 : 1000), [40, 120], "#080C18");
    c.pines(3, () => 1010, [360, 560], "#070A15", [-20, 220]);
  },
  "sound-scene-waterfall"(c) {
    nightSky(c);
    c.glow(520, 260, 420, haze, 0.6);
    c.ridge(300, 60, c.shade("#2F3F6A", "#1E2A4C"), { waves: 2 });
    c.pines(22, () => 290, [70, 150], "#1B2644");
    c.add(
      `<path d="M0 250Q220 250 360 300L400 1024H0ZM1024 230Q800 250 650 300L624 1024H1024Z" fill="${c.shade("#26335A", "#141C36", "#0A0E1C")}"/>`,
    );
    c.add(
      `<path d="M372 300C420 262 450 300 512 282S610 268 640 300C650 480 632 640 660 810H372C392 640 366 480 372 300Z" fill="${c.shade("#6F82B8", "#465A90", "#5A6FA6")}" opacity="0.6"/>`,
    );
    // Every third thread is dark, 57 of the 170, which sets off the pale ones. They end anywhere
    // from 425 to 850, and the pool from 800 is painted next to cover the ends that reach into it.
    for (let thread = 0; thread < 170; thread += 1) {
      const x = c.between(376, 644);
      c.add(
        `<path d="M${x} ${c.between(285, 520)}q${c.between(-8, 8)} 120 ${c.between(-6, 6)} ${c.between(140, 330)}" fill="none" stroke="${thread % 3 ? moon : "#33456F"}" stroke-width="${c.between(1, 5)}" opacity="${c.between(0.06, 0.3)}"/>`,
      );
    }
    c.water(800, c.shade("#3A4D7C", "#101830"), { x: 512, color: moon, wide: 420, opacity: 0.35 });
    for (const [x, y, size] of [
      [330, 830, 90],
      [700, 835, 100],
      [220, 930, 130],
      [820, 940, 140],
    ] as const)
      boulder(c, x, y, size);
    c.haze({ y: 640, height: 330, color: moon, opacity: 0.5, billows: [3, 5], torn: 0.3 });
    c.grass(90, () => 1030, [60, 150], "#070A15");
  },
  "sound-scene-brook"(c) {
    c.sky("#0E1830", "#1D3350", "#2C4C66", "#122036");
    c.haze({ y: -200, height: 1400, color: foam, opacity: 0.42, billows: [1.6, 14], torn: 0.6 });
    c.glow(660, 300, 420, moon, 0.3, 0.6);
    const stones = [
      [210, 330, 110],
      [760, 300, 90],
      [500, 470, 70],
      [880, 560, 150],
      [180, 660, 150],
      [560, 720, 96],
      [820, 880, 170],
      [330, 930, 130],
    ] as const;
    for (const [x, y, size] of stones) {
      // The lines go in before the stone, which then hides their inner part. They reach 1.7 times
      // as far to the right as to the left, so the water seems to run that way; for size 100 the
      // first goes from 105 left to about 179 right.
      for (let line = 0; line < 7; line += 1) {
        const away = size * (1.05 + line * 0.14);
        c.add(
          `<path d="M${x - away} ${y - 4}Q${x - away * 0.9} ${y + size * 0.42} ${x} ${y + size * (0.3 + line * 0.07)}T${x + away * 1.7} ${y + size * 0.3}" fill="none" stroke="${foam}" stroke-width="${3.4 - line * 0.4}" opacity="${0.5 - line * 0.06}"/>`,
        );
      }
      boulder(c, x, y, size);
    }
  },
  "sound-scene-ocean"(c) {
    nightSky(c);
    c.moon(512, 270, 46);
    c.haze({ y: 240, height: 260, color: haze, opacity: 0.45, billows: [2, 7] });
    c.water(470, c.shade("#41558A", "#1C2A4E", "#0D1427"), { x: 512, color: moon, wide: 300, opacity: 0.6 });
    swell(c, 640, 5, "#3A5288");
  },
  "sound-scene-ocean-birds"(c) {
    c.sky("#141A38", "#3A3C68", "#7A5F83", "#B98A86");
    c.glow(330, 470, 420, "#E0A98E", 0.55, 0.6);
    c.haze({ y: 160, height: 330, color: "#D0A4A4", opacity: 0.4, billows: [2, 9] });
    c.water(500, c.shade("#7D6A8E", "#34406B", "#161F3C"), { x: 330, color: "#E6BBA4", wide: 260, opacity: 0.5 });
    swell(c, 690, 4, "#5A5F8C");
    for (const [x, y, span, tilt] of [
      [620, 300, 74, -8],
      [760, 220, 46, 6],
      [480, 210, 34, -4],
      [850, 350, 30, 8],
    ] as const)
      gull(c, x, y, span, tilt);
    // The veil comes last so that it dims everything, gulls included.
    c.add(`<rect width="1024" height="1024" fill="${night}" opacity="0.28"/>`);
  },
  "sound-recipe-ocean-breeze"(c) {
    nightSky(c);
    c.moon(660, 260, 44);
    c.water(540, c.shade("#3F6288", "#1C3656", "#0D1A2E"), { x: 660, color: moon, wide: 260, opacity: 0.55 });
    c.ridge(548, 26, "#16243E", { waves: 2.2 });
    // This sheet covers the ridge from 556 down, which leaves only a low strip of land on the
    // horizon; the water is then laid again over the sheet.
    c.add(`<rect y="556" width="1024" height="480" fill="${c.shade(["#3F6288", 0.7], ["#12233B", 1])}"/>`);
    c.water(560, c.shade(["#3F6288", 0.6], ["#12233B", 1]), { x: 660, color: moon, wide: 280, opacity: 0.55 });
    swell(c, 760, 3);
    c.add(
      `<path d="M-10 1034V860Q230 800 430 1034Z" fill="#080C17"/><path d="M170 900C200 700 250 520 330 380" fill="none" stroke="#080C17" stroke-width="24" stroke-linecap="round"/>`,
    );
    // Each row is one leaf from the trunk's top at 330, 380: the offset of its tip and how far its
    // middle is lifted. The first runs to 110, 390, pulled towards 220, 260, and its way back
    // bends less, which gives the leaf its width.
    for (const [dx, dy, bend] of [
      [-220, 10, -120],
      [-190, 110, -60],
      [-90, -90, -130],
      [110, -90, -130],
      [230, 20, -110],
      [180, 130, -50],
      [20, 150, 10],
    ] as const)
      c.add(
        `<path d="M330 380Q${330 + dx * 0.5} ${380 + bend} ${330 + dx} ${380 + dy}Q${330 + dx * 0.45} ${400 + bend * 0.45} 330 392Z" fill="#080C17"/>`,
      );
  },
};
