/*
 * Paints woods, hills, meadows and one room with a window for pictures of 1024 by 1024. Depth
 * comes from order and tone: paler, distant layers go first, haze often lies between, and dark
 * ground, grass or curtains close the front. Ridges hand back their height function, which grass,
 * pines and furrows use to follow the slope. The helpers draw their chance from the same canvas as
 * the scenes, so swapping calls also changes the details of what comes after.
 */
import { type Canvas, INK } from "./canvas";
import { cottage, nightSky, type Paint, type Pictures } from "./motifs";

const { black, haze, moon, foam, flame } = INK;

/**
 * Spreads the trunks over equal slots like pines does. Each runs from above the upper edge down to
 * 0.86 of the height and then flares within 60 to twice its width.
 */
function trunks(c: Canvas, count: number, [thin, thick]: [number, number], fill: string) {
  for (let index = 0; index < count; index += 1) {
    const x = ((index + c.between(0.1, 0.9)) * c.width) / count;
    const wide = c.between(thin, thick);
    const lean = c.between(-30, 30);
    c.add(
      `<path d="M${x + lean} -10h${wide * 0.7}L${x + wide} ${c.height * 0.86}q${wide * 0.1} 30 ${wide * 0.5} 60h${-wide * 2}q${wide * 0.4} -30 ${wide * 0.5} -60Z" fill="${fill}"/>`,
    );
  }
}

/** A window seen from the bed, with whatever the night shows behind it. */
function paneOf(c: Canvas, outside: Paint, [left, top, wide, high]: [number, number, number, number]) {
  // The viewBox repeats the window's place and size, so outside paints in the coordinates of the
  // whole picture and is only cut off at the edges. It gets the same canvas, which keeps the ids
  // of its gradients distinct.
  c.add(`<svg x="${left}" y="${top}" width="${wide}" height="${high}" viewBox="${left} ${top} ${wide} ${high}">`);
  outside(c);
  c.add("</svg>");
  const bar = `fill="#0A0E1C"`;
  // The bars come after the closing tag, so they lie over the view.
  c.add(`<rect x="${left + wide / 2 - 7}" y="${top}" width="14" height="${high}" ${bar}/>`);
  c.add(`<rect x="${left}" y="${top + high * 0.4}" width="${wide}" height="12" ${bar}/>`);
  // The line is 26 thick and runs 12 outside the window, so it reaches one pixel inwards and hides
  // the cut edge.
  c.add(
    `<rect x="${left - 12}" y="${top - 12}" width="${wide + 24}" height="${high + 24}" fill="none" stroke="#0D1327" stroke-width="26"/>`,
  );
}

const fireflies: (c: Canvas, count: number, top: number) => void = (c, count, top) => {
  for (let index = 0; index < count; index += 1) {
    // Stays 60 away from the sides and above 0.86 of the height, which is about 880 in a picture
    // of 1024.
    const [x, y] = [c.between(60, c.width - 60), c.between(top, c.height * 0.86)];
    c.glow(x, y, c.between(14, 34), flame, 0.7);
    c.add(`<circle cx="${x}" cy="${y}" r="${c.between(1.6, 3.4)}" fill="#FFE2B0" opacity="0.85"/>`);
  }
};

export const land: Pictures = {
  "sound-scene-forest"(c) {
    c.sky("#15233A", "#29455A", "#3E6470", "#14252F");
    c.glow(560, 380, 520, foam, 0.42);
    // Three rows of trunks come nearer by being fewer, thicker and darker, with mist laid between
    // them.
    trunks(c, 13, [12, 26], "#34565F");
    c.haze({ y: 200, height: 700, color: foam, opacity: 0.4, billows: [2, 4], torn: 0.3 });
    trunks(c, 8, [26, 46], "#1C343F");
    c.haze({ y: 480, height: 440, color: foam, opacity: 0.4, billows: [2, 5], torn: 0.4 });
    trunks(c, 4, [64, 100], "#0B161F");
    const floor = c.ridge(880, 30, "#08111A");
    c.grass(220, floor, [40, 130], "#08111A", 0.1);
    // A slant of 0 lets these short drops fall straight down.
    c.rain(60, [10, 26], 0.5, 0);
  },
  "sound-scene-wind"(c) {
    nightSky(c);
    c.moon(300, 230, 30);
    c.ridge(620, 120, c.shade("#40538A", "#2B3A66"), { waves: 1.6, rough: 2 });
    c.haze({ y: 480, height: 300, color: haze, opacity: 0.5 });
    c.ridge(760, 90, c.shade("#26345C", "#151E3A"), { waves: 1.4, rough: 2 });
    for (let gust = 0; gust < 26; gust += 1) {
      // Gusts may begin left of the picture or run out on the right, so that they do not all start
      // and stop in view. The black ridge that follows covers any that dip too low.
      const [x, y, long] = [c.between(-160, 700), c.between(230, 760), c.between(260, 620)];
      c.add(
        `<path d="M${x} ${y}c${long * 0.3} ${-60} ${long * 0.6} 44 ${long} ${-24}" fill="none" stroke="${moon}" stroke-width="${c.between(1.2, 4)}" stroke-linecap="round" opacity="${c.between(0.08, 0.34)}"/>`,
      );
    }
    c.ridge(900, 50, black, { waves: 1.5, rough: 2 });
    // With a lean of 0.75, a blade of 100 has its tip 57 to 93 to the right of its foot.
    c.grass(260, () => 915, [50, 120], black, 0.75);
  },
  "sound-scene-wind-grass"(c) {
    nightSky(c);
    c.moon(730, 300, 52);
    c.ridge(690, 60, c.shade("#34466F", "#25345A"), { waves: 2 });
    // The three rows of grass must stay in this order: each stands lower, grows taller and is
    // darker than the one before it.
    c.grass(420, () => 800, [120, 240], "#2C4158", 0.55);
    c.haze({ y: 600, height: 260, color: foam, opacity: 0.25 });
    c.grass(340, () => 910, [180, 330], "#172638", 0.6);
    c.grass(240, () => 1040, [260, 470], "#080D18", 0.62);
  },
  "sound-scene-countryside"(c) {
    nightSky(c);
    c.moon(250, 200, 28);
    c.ridge(520, 70, c.shade("#3C5077", "#2A3B5F"), { waves: 2 });
    c.haze({ y: 430, height: 220, color: haze, opacity: 0.5 });
    c.ridge(640, 50, c.shade("#27424F", "#1A2E3F"), { waves: 1.7, rough: 2 });
    cottage(c, 660, 640, 120);
    for (const [x, size] of [
      [820, 84],
      [880, 60],
      [520, 54],
    ] as const)
      c.add(
        `<rect x="${x - 4}" y="600" width="8" height="50" fill="#0C1524"/><ellipse cx="${x}" cy="${600 - size * 0.4}" rx="${size * 0.62}" ry="${size * 0.78}" fill="${c.shade("#25404A", "#0E1A28")}"/>`,
      );
    const field = c.ridge(730, 34, c.shade("#1E3640", "#0A121F"), { waves: 1.4, rough: 1 });
    // The furrows lie 14 apart at the top and 110 apart at the bottom, so they fan out towards the
    // viewer: row 1 runs from 614 to 710. Rows left of zero and far to the right fill the lower
    // corners.
    for (let row = -14; row < 26; row += 1)
      c.add(
        `<path d="M${600 + row * 14} ${field(600) + 16}L${600 + row * 110} 1030" stroke="#35545A" stroke-width="4" opacity="0.4"/>`,
      );
    c.grass(220, () => 1030, [60, 150], "#070C16");
    fireflies(c, 9, 730);
  },
  "sound-scene-wind-chimney"(c) {
    c.sky("#10162B", "#161E39", "#131A31", "#0A0E1C");
    paneOf(
      c,
      (pane) => {
        pane.add(`<rect width="1024" height="1024" fill="${pane.shade("#1B2748", "#3B4D80", "#52669B")}"/>`);
        pane.stars(50, 500);
        // These places are inside the window, which spans 300 to 730 across and 150 to 740 down.
        pane.moon(600, 290, 36);
        pane.pines(9, pane.ridge(700, 50, "#17213C"), [90, 200], "#17213C");
      },
      [300, 150, 430, 590],
    );
    c.add(`<path d="M300 760L120 1024H820L730 760Z" fill="${moon}" opacity="0.07"/>`);
    // The fold number, 0 or 1, picks the lighter or darker top colour, so that neighbouring folds
    // stand apart. Each call makes a new gradient.
    const cloth = (shift: number) =>
      c.shade([shift ? "#5C6C9F" : "#7A8ABB", 0.8], ["#46558A", 0.72], ["#27325A", 0.85]);
    for (const [x, fold] of [
      [190, 0],
      [238, 1],
      [286, 0],
      [330, 1],
    ] as const)
      c.add(
        `<path d="M${x} 110C${x + 10} 380 ${x + 60 + fold * 30} 560 ${x + 84 + fold * 44} 850Q${x + 130} 880 ${x + 170} 840C${x + 110} 560 ${x + 70} 380 ${x + 62} 110Z" fill="${cloth(fold)}"/>`,
      );
    // The right curtain is laid from the outside inwards, so each fold overlaps the one nearer the
    // wall.
    for (const [x, fold] of [
      [846, 0],
      [800, 1],
      [752, 0],
    ] as const)
      c.add(
        `<path d="M${x} 110C${x + 4} 400 ${x - 12} 600 ${x - 8} 860H${x + 70}C${x + 66} 600 ${x + 66} 380 ${x + 58} 110Z" fill="${cloth(fold)}"/>`,
      );
    // The rod comes after the cloth and ends at 112, covering the upper edges at 110.
    c.add(`<rect x="150" y="94" width="770" height="18" rx="9" fill="#0A0E1C"/>`);
  },
  "sound-scene-crickets"(c) {
    nightSky(c);
    c.glow(512, 400, 430, haze, 0.5);
    c.moon(512, 400, 150, 0.5);
    c.grass(120, () => 1040, [240, 480], "#16243A", 0.2);
    c.add(
      `<path d="M150 1030C300 800 520 650 900 560" fill="none" stroke="#0A101D" stroke-width="22" stroke-linecap="round"/>`,
    );
    // The insect is drawn around its own zero point, then turned by 24 degrees and moved onto the
    // stalk, which also climbs to the right. The turn is applied before the move, so 520 and 640
    // place it directly.
    c.add(
      `<g transform="translate(520 640) rotate(-24)" fill="#070A14" stroke="#070A14" stroke-linecap="round" stroke-linejoin="round"><path d="M-150 -14C-110 -66 30 -76 92 -56Q134 -42 128 -16Q110 10 60 8H-60Z"/><g fill="none" stroke-width="9"><path d="M-10 -10L-96 -132L-168 14M36 0L20 44M76 0L84 42"/><path d="M120 -44C180 -130 250 -140 320 -112M116 -48C150 -150 210 -190 280 -196" stroke-width="4"/></g></g>`,
    );
    c.grass(110, () => 1050, [160, 380], "#070B15", 0.3);
  },
  "sound-scene-night-insects"(c) {
    nightSky(c);
    c.ridge(560, 60, c.shade("#30456A", "#22345A"), { waves: 2 });
    c.haze({ y: 460, height: 300, color: foam, opacity: 0.35 });
    c.add(`<path d="M742 780C752 640 736 560 750 470" stroke="#0B1322" stroke-width="30" fill="none"/>`);
    // Five overlapping discs make the crown. They share one flat colour, so no seams show between
    // them.
    for (const [x, y, r] of [
      [750, 380, 130],
      [660, 440, 96],
      [846, 440, 100],
      [720, 300, 90],
      [800, 310, 84],
    ] as const)
      c.add(`<circle cx="${x}" cy="${y}" r="${r}" fill="#0E192B"/>`);
    // The ridge is painted before the grass that stands on it, and in the same colour, so the
    // blades grow out of it without a line.
    c.grass(320, c.ridge(770, 30, "#12243A"), [60, 150], "#12243A");
    fireflies(c, 30, 420);
    // Comes after the fireflies, so that the lowest ones shine from behind the blades.
    c.grass(220, () => 1040, [140, 300], "#070C17");
  },
};
