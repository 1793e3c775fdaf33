/*
 * Builds three wind sounds from pink noise whose pitch and loudness follow one slow gust curve.
 * Each recipe makes that curve once and hands it to its layers, so they swell together, then mixes
 * them by weight. Loop methods change the loop they are called on, so a curve needed again is
 * copied before it is altered.
 */
import { between, knock, many } from "./grains";
import type { Loop } from "./loop";
import { mix } from "./mix";
import type { Recipe, Studio } from "./studio";

/** Gusts of a few seconds with the restlessness of air in them; about 0 to 1. */
const gusts = ({ wander }: Studio, everySeconds: number): Loop =>
  wander(everySeconds, (r) => 0.2 + 0.8 * r).times(wander(0.7, (r) => 0.75 + 0.35 * r));

/** The harder it blows, the higher it sounds. */
function blow({ pink }: Studio, strength: Loop, calm: number, storm: number, resonance: number): Loop {
  // A copy, because the loop below overwrites it with frequencies while the original is still
  // needed as loudness.
  const hertz = strength.copy();
  // With calm 160 and storm 520, a strength of 0.5 gives 340 Hz.
  for (let i = 0; i < hertz.samples.length; i++) hertz.samples[i] = calm + (storm - calm) * hertz.samples[i]!;
  return pink().sweep(hertz, resonance).times(strength);
}

export const farWind: Recipe = (studio) => {
  const strength = gusts(studio, 4);
  return mix(
    [blow(studio, strength, 160, 520, 1.2), 1],
    [blow(studio, strength, 330, 840, 5), 0.6],
    [studio.pink().lowPass(400).highPass(70), 0.25],
  );
};

export const grass: Recipe = (studio) => {
  const { random, pink, wander, strew } = studio;
  const strength = gusts(studio, 3);
  // Sixty short knocks are made once and strewn many times, which is far cheaper than rendering
  // each rustle.
  const blades = many(60, () => knock(random, { from: 1800, to: 7000, seconds: between(random, 0.003, 0.012) }));
  const rustle = pink()
    .highPass(1800)
    .lowPass(6000)
    .times(wander(0.06, (r) => 0.35 + 0.65 * r))
    .times(wander(0.021, (r) => 0.5 + 0.5 * r))
    .times(strength);
  // The gust acts twice on the blades: it steers where they fall and then how loud they are, so
  // lulls are both sparser and softer.
  return mix(
    [blow(studio, strength, 200, 560, 0.8), 0.6],
    [rustle, 0.8],
    [strew(blades, { perSecond: 500, spread: 5, where: strength }).times(strength), 0.7],
  );
};

/** The gap sings only while it blows hard enough. */
export const draught: Recipe = (studio) => {
  const strength = gusts(studio, 4.5);
  // Squaring presses weak gusts down more than strong ones: 0.5 becomes 0.25, but 0.9 stays at
  // 0.81. The two narrow, ringing layers therefore nearly vanish in a lull.
  const singing = strength.copy().times(strength);
  return mix(
    [studio.pink().lowPass(350).highPass(80).times(strength), 0.6],
    [blow(studio, strength, 180, 450, 1.5), 0.6],
    [blow(studio, strength, 280, 620, 14).times(singing), 0.8],
    [blow(studio, strength, 575, 1270, 18).times(singing), 0.25],
  );
};
