/*
 * Paints fires, a candle and a lit cottage in snow for pictures of 1024 by 1024. The scenes build
 * from the back wall or night sky to the floor or foreground, since later shapes cover earlier
 * ones. Where wood burns, the fire comes first and logs then lays the wood over its foot. A flat
 * glow on the ground afterwards ties the light to the floor.
 */
import { type Canvas, INK } from "./canvas";
import { cottage, nightSky, type Pictures } from "./motifs";

const { black, haze, moon, ember, flame } = INK;

/**
 * Lays three logs of the given length, the last one across the other two. Each turns around its
 * own centre, so the shifts stay simple shares of the size; the small ellipse is the cut end and
 * turns with its log.
 */
function logs(c: Canvas, x: number, y: number, size: number) {
  for (const [dx, dy, turn] of [
    [-0.14, 0, 9],
    [0.14, -0.02, -11],
    [0, -0.12, 3],
  ] as const) {
    const [cx, cy] = [x + dx * size, y + dy * size];
    c.add(
      `<g transform="rotate(${turn} ${cx} ${cy})"><rect x="${cx - size * 0.5}" y="${cy - size * 0.07}" width="${size}" height="${size * 0.14}" rx="${size * 0.07}" fill="${c.shade("#6B3A2A", "#2A1820", "#120C14")}"/><ellipse cx="${cx + size * 0.47}" cy="${cy}" rx="${size * 0.035}" ry="${size * 0.062}" fill="#9A5A37"/></g>`,
    );
  }
}

export const fire: Pictures = {
  "sound-scene-fireplace"(c) {
    c.sky("#15131F", "#221A26", "#2A1D26", "#0D0B14");
    for (let row = 0; row < 13; row += 1)
      for (let stone = -1; stone < 8; stone += 1)
        c.add(
          `<rect x="${stone * 140 + (row % 2) * 70 + 4}" y="${row * 80 + 4}" width="132" height="72" rx="12" fill="${c.shade("#3A2C38", "#231A26")}" opacity="${c.between(0.4, 0.8)}"/>`,
        );
    c.add(
      `<path d="M210 880V480C210 300 360 230 512 230S814 300 814 480V880Z" fill="#0B080E" stroke="#4A3540" stroke-width="26"/>`,
    );
    c.fire(512, 800, 380, 380);
    logs(c, 512, 812, 400);
    c.sparks(512, 640, 320, 26);
    // The floor starts at 868 and hides the lower end of the arch, which reaches down to 880.
    c.add(`<rect y="868" width="1024" height="160" fill="${c.shade("#4B3238", "#140E16")}"/>`);
    c.glow(512, 890, 520, ember, 0.4, 0.2);
  },
  "sound-scene-campfire"(c) {
    nightSky(c);
    c.ridge(600, 100, c.shade("#2C3B66", "#1C2849"), { waves: 2.2 });
    // The ridge is kept for its height function, so that the pines stand on the slope just
    // painted.
    const wood = c.ridge(700, 30, "#121A30");
    c.pines(20, wood, [140, 330], "#101729");
    c.add(
      `<path d="M640 800L770 560L900 800Z" fill="${c.shade("#8A5540", "#3B2A38")}"/><path d="M770 560L742 800H798Z" fill="#1A1220"/>`,
    );
    c.ridge(800, 16, c.shade("#2A2330", black), { waves: 2 });
    c.fire(400, 850, 270, 250);
    logs(c, 400, 858, 270);
    c.sparks(410, 680, 460, 40);
    c.glow(420, 880, 480, ember, 0.35, 0.2);
  },
  "sound-scene-hearth-recipe"(c) {
    c.sky("#12111D", "#1F1924", "#271B24", "#0C0A12");
    c.glow(512, 560, 620, ember, 0.4);
    c.add(`<rect x="470" y="-10" width="84" height="260" fill="${c.shade("#17151F", "#2A222C")}"/>`);
    c.add(
      `<rect x="262" y="236" width="500" height="560" rx="34" fill="${c.shade("#35303D", "#17141E")}"/><rect x="240" y="222" width="544" height="30" rx="12" fill="#3F3946"/>`,
    );
    c.add(`<path d="M300 796L280 890M724 796L744 890" stroke="#17141E" stroke-width="26" stroke-linecap="round"/>`);
    // The inner svg is left open on purpose: what follows is cut off at the oven's opening,
    // including the wide glow of the fire. Its viewBox equals its own place and size, so
    // coordinates inside mean the same as outside.
    c.add(
      `<rect x="322" y="322" width="380" height="360" rx="26" fill="#120A0C" stroke="#0B0910" stroke-width="18"/><svg x="331" y="331" width="362" height="342" viewBox="331 331 362 342">`,
    );
    c.fire(512, 650, 260, 300);
    logs(c, 512, 655, 300);
    // Closes the opening. Without it, all later shapes would be cut off too and the markup would
    // be broken.
    c.add("</svg>");
    c.add(
      `<rect x="470" y="722" width="84" height="16" rx="8" fill="#57505F"/><rect y="880" width="1024" height="150" fill="${c.shade("#3E2A30", "#110C14")}"/>`,
    );
    c.glow(512, 895, 440, ember, 0.4, 0.16);
  },
  "sound-scene-fire-loop"(c) {
    c.sky("#0A0910", "#17111A", "#1F1519", "#0B080D");
    c.glow(512, 470, 560, ember, 0.4);
    c.add(`<rect y="790" width="1024" height="240" fill="${c.shade("#2C1D22", "#0D090E")}"/>`);
    c.glow(512, 830, 460, ember, 0.45, 0.2);
    c.add(
      `<path d="M404 560Q512 590 620 560V800Q512 836 404 800Z" fill="${c.shade("#B5713F", "#6B3B2B", "#2A1820")}"/>`,
    );
    c.add(
      `<ellipse cx="512" cy="562" rx="108" ry="24" fill="${c.shade("#7A4A30", "#D08F54")}"/><path d="M512 566Q506 540 513 520" stroke="#120A0C" stroke-width="7" fill="none"/>`,
    );
    // The foot at 542 lies between the ends of the wick, 566 and 520, so the flame wraps around
    // it.
    c.flame(512, 542, 260, 84);
  },
  "sound-recipe-warm-hearth"(c) {
    nightSky(c);
    c.pines(18, c.ridge(600, 60, "#26355F"), [140, 260], "#1D2A4C");
    c.haze({ y: 460, height: 260, color: haze, opacity: 0.4 });
    c.ridge(720, 30, c.shade("#5C6E9E", "#2B3960", "#141C36"), { waves: 1.4, rough: 2 });
    c.haze({ y: 120, height: 420, color: "#8A90B4", opacity: 0.25, billows: [5, 4], torn: 0.5 });
    cottage(c, 520, 760, 330);
    c.glow(520, 800, 420, flame, 0.3, 0.2);
    // These near trees stand on level ground at 900 and only at the sides, leaving the view to the
    // house free.
    c.pines(2, () => 900, [420, 560], "#0A0F1F", [30, 220]);
    c.pines(2, () => 900, [380, 520], "#0A0F1F", [820, 1010]);
    // Painted last, so that the flakes also fall in front of the house and the trees.
    for (let flake = 0; flake < 150; flake += 1)
      c.add(
        `<circle cx="${c.between(0, 1024)}" cy="${c.between(0, 1024)}" r="${c.between(1, 4)}" fill="${moon}" opacity="${c.between(0.15, 0.5)}"/>`,
      );
  },
};
