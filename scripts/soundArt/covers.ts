/*
 * Maps picture names to functions that paint a scene onto the canvas they receive, starting with
 * the sky and adding nearer things over it. The coordinates are fixed for 800 by 450, the size
 * index.ts gives to every name in this object. Nothing is returned, as the canvas gathers the
 * shapes until index.ts finishes it.
 */
import { INK } from "./canvas";
import { nightSky, type Pictures } from "./motifs";

const { night, deep, haze, moon, foam, flame, black } = INK;

/** Pictures for audio that brings none of its own. */
export const covers: Pictures = {
  vl_home_tonight_meditation(c) {
    nightSky(c);
    c.moon(560, 120, 26);
    c.ridge(250, 40, c.shade("#3D4F80", "#2B3A63"), { waves: 2.4 });
    c.water(265, c.shade("#33466F", "#0D1427"), { x: 560, color: moon, wide: 130, opacity: 0.5 });
    c.haze({ y: 190, height: 150, color: haze, opacity: 0.5 });
    // From the bottom up, each as shift, height, and half width and half height. Neighbours
    // overlap by a few pixels: the lowest begins at 364 and the next ends at 369.
    const stones = [
      [0, 388, 96, 24],
      [-8, 350, 68, 19],
      [6, 319, 48, 15],
      [0, 294, 30, 12],
    ] as const;
    for (const [dx, y, rx, ry] of stones)
      c.add(
        `<ellipse cx="${300 + dx}" cy="${y}" rx="${rx}" ry="${ry}" fill="${c.shade("#5D6E9E", "#222D4E", "#0C1122")}"/>`,
      );
    // A glow in black is a shadow, pressed flat to lie under the stones.
    c.glow(300, 414, 190, black, 0.7, 0.14);
  },
  vl_home_tonight_white_noise(c) {
    c.sky(night, deep, "#20406A", night);
    c.glow(520, 130, 380, foam, 0.34);
    for (let fold = 0; fold < 8; fold += 1)
      c.ridge(150 + fold * 42, 26 + fold * 3, c.shade([foam, 0.26 - fold * 0.025], ["#1D3558", 0.8], [night, 1]), {
        waves: 1.8,
        rough: 1,
      });
  },
  vl_home_tonight_sleep_goods(c) {
    c.sky("#11162B", "#1C2140", "#272849", "#0C0F1D");
    c.glow(620, 170, 320, flame, 0.36);
    c.add(
      `<path d="M590 196L604 128H650L664 196Z" fill="${c.shade("#C98F55", "#8F5A3E")}"/><path d="M627 196V300" stroke="${black}" stroke-width="7"/>`,
    );
    c.add(`<rect x="560" y="298" width="180" height="160" rx="8" fill="${c.shade("#2B2B46", "#12142A")}"/>`);
    c.add(
      `<path d="M60 250C70 196 130 186 230 190S420 190 432 244C444 300 420 330 250 330S48 312 60 250Z" fill="${c.shade("#7C88B8", "#444F80", "#2A3259")}"/>`,
    );
    c.add(`<path d="M-10 330C140 270 330 282 540 330V460H-10Z" fill="${c.shade("#4A4F86", "#23284C", "#11142A")}"/>`);
    c.add(`<path d="M-10 362C150 306 330 314 540 362" fill="none" stroke="#6870A8" stroke-width="3" opacity="0.5"/>`);
  },
  vl_home_tonight_morning_checkin(c) {
    c.sky("#171C3A", "#3A3960", "#765A78", "#B48578");
    c.glow(470, 262, 340, "#E5AE86", 0.6, 0.7);
    c.haze({ y: 60, height: 180, color: "#D0A4A4", opacity: 0.35, billows: [2, 6] });
    c.ridge(270, 44, c.shade("#6C5C86", "#46456F"), { waves: 2.2 });
    c.haze({ y: 220, height: 130, color: "#C9A6B4", opacity: 0.4, billows: [2, 4] });
    // The inner ridge is painted first, as arguments are worked out before the call, and its line
    // then carries the trees.
    c.pines(26, c.ridge(330, 34, "#2A2E52", { waves: 2 }), [30, 66], "#2A2E52");
    c.ridge(400, 22, "#11152B", { waves: 1.6 });
    c.add(`<rect width="800" height="450" fill="${night}" opacity="0.25"/>`);
  },
};
