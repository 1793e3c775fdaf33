/*
 * Paints bands or rings of soft colour for steady noise, with a single octave in each ridge so
 * that the lines stay calm. Three scenes differ only in the colours, count and rise they give to
 * folds; the fourth builds circles instead.
 */
import { type Canvas, INK } from "./canvas";
import type { Pictures } from "./motifs";

const { black, night, deep, rose } = INK;

/** Folds of sound: one calm line repeated until it becomes a place. */
function folds(c: Canvas, back: string, light: string, count: number, rise: number) {
  c.sky(night, deep, back, night);
  c.glow(c.width * 0.62, c.height * 0.3, 620, light, 0.42);
  for (let fold = 0; fold < count; fold += 1) {
    // Runs from 0 at the back to 1 at the front, so count must be at least 2. With 11 folds each
    // step is 0.1.
    const part = fold / (count - 1);
    c.ridge(
      c.height * (0.3 + part * 0.66),
      rise * (0.7 + part),
      c.shade([light, 0.5 - part * 0.3], [back, 0.8], [night, 1], [night, 1]),
      {
        waves: 1.6 + part * 0.5,
        rough: 1,
      },
    );
  }
}

export const noise: Pictures = {
  "sound-scene-noise-pink": (c) => folds(c, "#3B2C52", rose, 7, 74),
  "sound-scene-noise-brown": (c) => folds(c, "#33262F", "#8A624E", 5, 120),
  "sound-scene-noise-white": (c) => folds(c, "#232D49", "#66749F", 11, 40),
  "sound-scene-noise-mask"(c) {
    c.sky(night, "#151A34", "#241F3B", night);
    c.glow(512, 470, 560, "#7A6AA8", 0.35);
    // The widest ring comes first, 694 in radius, and the smallest last at 122, so the inner ones
    // build up over it while their edges grow clearer.
    for (let ring = 12; ring > 0; ring -= 1)
      c.add(
        `<circle cx="512" cy="470" r="${70 + ring * 52}" fill="${c.shade(["#8577B5", 0.1], ["#1A1A35", 0.22])}" stroke="#9B8FCB" stroke-width="1.6" stroke-opacity="${0.36 - ring * 0.025}"/>`,
      );
    c.add(`<circle cx="512" cy="470" r="92" fill="${c.shade("#38335E", "#13142A")}"/>`);
    c.ridge(760, 60, c.shade("#2A2547", night), { waves: 1.5, rough: 1 });
    c.ridge(880, 50, c.shade("#17172F", black), { waves: 1.4, rough: 1 });
  },
};
