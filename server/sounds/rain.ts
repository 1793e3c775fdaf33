import { between, bubble, knock, many, swell } from "./grains";
import { mix } from "./mix";
import type { Random, Recipe } from "./studio";

const bubbles = (random: Random, from: number, to: number, rise?: number) =>
  many(40, () => bubble(between(random, from, to), rise));

/** A downpour on stone: dense patter before the roar of all the drops further away. */
export const terrace: Recipe = ({ random, pink, wander, strew }) => {
  const stone = many(60, () => knock(random, { from: 900, to: 6500, seconds: between(random, 0.0012, 0.005) }));
  const far = pink()
    .highPass(350)
    .lowPass(5500)
    .times(wander(2.5, (r) => 0.9 + 0.2 * r));
  return mix(
    [far, 1],
    [strew(stone, { perSecond: 1500, spread: 6 }), 0.9],
    [strew(stone, { perSecond: 40, spread: 2 }), 0.35],
    [strew(bubbles(random, 0.9, 2.6), { perSecond: 120, spread: 5 }), 0.35],
  );
};

/** Rain around the house, and now and then a storm that rolls along behind the hills. */
export const thunder: Recipe = ({ seconds, random, silence, pink, wander, strew }) => {
  const leaves = many(40, () => knock(random, { from: 600, to: 3800, seconds: between(random, 0.002, 0.006) }));
  const rolls = silence();
  for (const [start, strength] of [
    [0.1, 1],
    [0.57, 0.55],
  ] as const)
    for (let roll = 0, after = 0; roll < 7; roll++, after += between(random, 0.6, 2)) {
      const loudness = strength * between(random, 0.4, 1) * 0.8 ** roll;
      rolls.put(swell(between(random, 0.7, 1.6), between(random, 1.2, 3.3)), start * seconds + after, loudness);
    }
  const rumble = pink().highPass(60).lowPass(240).times(rolls);
  const murmur = pink()
    .bandPass(330, 0.8)
    .times(rolls)
    .times(wander(0.25, (r) => r));
  const rain = pink()
    .highPass(250)
    .lowPass(3600)
    .times(wander(4, (r) => 0.8 + 0.4 * r));
  return mix(
    [rain, 1],
    [strew(leaves, { perSecond: 900, spread: 6 }), 0.7],
    [mix([rumble, 1], [murmur, 1]).echo(0.5, 3), 0.65],
  );
};

/** From the inside: dull drumming on the roof, clear taps on the glass, the rain itself shut out. */
export const carWindow: Recipe = ({ random, pink, strew }) => {
  const roof = many(50, () =>
    knock(random, { from: 190, to: 800, seconds: between(random, 0.008, 0.02), partials: 6 }),
  );
  const glass = many(60, () =>
    knock(random, { from: 800, to: 3400, seconds: between(random, 0.002, 0.007), partials: 8 }),
  );
  return mix(
    [pink().lowPass(700).highPass(110), 0.7],
    [strew(roof, { perSecond: 160, spread: 5 }), 0.9],
    [strew(glass, { perSecond: 80, spread: 5 }), 0.8],
  );
};

/** Big drops into standing water: each a small splash, and a bubble that rings after it. */
export const puddle: Recipe = ({ random, pink, strew }) => {
  const splash = many(40, () => knock(random, { from: 1300, to: 6000, seconds: between(random, 0.002, 0.006) }));
  return mix(
    [pink().highPass(450).lowPass(4500), 0.5],
    [strew(bubbles(random, 1.7, 5.5, 0.22), { perSecond: 30, spread: 3 }), 1],
    [strew(bubbles(random, 0.9, 2.2, 0.14), { perSecond: 160, spread: 4 }), 0.5],
    [strew(splash, { perSecond: 260, spread: 5 }), 0.5],
  );
};

/** Fine rain on taut cloth right above the head. */
export const umbrella: Recipe = ({ random, pink, strew }) => {
  const cloth = many(60, () =>
    knock(random, { from: 350, to: 2300, seconds: between(random, 0.003, 0.008), partials: 8 }),
  );
  return mix(
    [pink().highPass(400).lowPass(4200), 0.6],
    [strew(cloth, { perSecond: 420, spread: 5 }).lowPass(2600), 1],
    [strew(cloth, { perSecond: 30, spread: 2 }).bandPass(480, 1.2), 0.4],
  );
};
