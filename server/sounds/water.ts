import { between, bubble, call, many, swell } from "./grains";
import type { Loop } from "./loop";
import { mix } from "./mix";
import type { Recipe, Studio } from "./studio";

/** One place where water runs over a stone: its bubbles come in bursts, as the water finds its way. */
function gurgle({ random, wander, strew }: Studio, from: number, to: number, perSecond: number): Loop {
  const sizes = many(50, () => bubble(between(random, from, to), 0.08));
  return strew(sizes, { perSecond, spread: 4, where: wander(0.35, (r) => 0.1 + 0.9 * r ** 2) });
}

export const stream: Recipe = (studio) =>
  mix(
    [
      studio
        .pink()
        .highPass(250)
        .lowPass(2800)
        .times(studio.wander(0.6, (r) => 0.7 + 0.6 * r)),
      0.7,
    ],
    [gurgle(studio, 4, 9, 50), 0.7],
    [gurgle(studio, 2, 4.5, 180), 0.8],
    [gurgle(studio, 1, 2.4, 400), 0.6],
  );

/** The fall itself roars, and the pool below it bubbles. */
export const waterfall: Recipe = (studio) =>
  mix(
    [
      studio
        .pink()
        .highPass(150)
        .lowPass(4000)
        .times(studio.wander(0.25, (r) => 0.85 + 0.3 * r)),
      1,
    ],
    [
      studio
        .pink()
        .bandPass(330, 0.6)
        .times(studio.wander(0.12, (r) => r)),
      0.5,
    ],
    [gurgle(studio, 3, 9, 90), 0.6],
    [gurgle(studio, 0.9, 2.6, 500), 0.5],
  );

/** Shallow and quick: fine bubbles, nearly as even as noise. */
export const brook: Recipe = (studio) =>
  mix(
    [
      studio
        .pink()
        .highPass(450)
        .lowPass(5000)
        .times(studio.wander(0.8, (r) => 0.85 + 0.3 * r)),
      0.8,
    ],
    [gurgle(studio, 1.5, 3.8, 130), 0.7],
    [gurgle(studio, 0.8, 1.9, 600), 0.8],
  );

/** Each wave swells, breaks and runs out over the sand, where its foam hisses longest. */
export const beach: Recipe = ({ seconds, random, silence, pink, wander, strew }) => {
  const [swelling, breaking, foam] = [silence(), silence(), silence()];
  const count = Math.round(seconds / 10);
  for (let wave = 0; wave < count; wave++) {
    const start = ((wave + 0.3 * random()) / count) * seconds;
    const size = between(random, 0.55, 1);
    swelling.put(swell(3.4, 7), start, size);
    breaking.put(swell(1.5, 5), start + 2.4, size ** 1.3);
    foam.put(swell(2, 9), start + 2.8, size);
  }
  const fizz = many(40, () => bubble(between(random, 0.55, 1.4), 0.05));
  return mix(
    [pink().highPass(150).lowPass(1800), 0.5],
    [pink().highPass(80).lowPass(500).times(swelling), 0.7],
    [pink().highPass(250).lowPass(2200).times(breaking), 1],
    [
      pink()
        .highPass(1600)
        .lowPass(6000)
        .times(foam)
        .times(wander(0.05, (r) => 0.7 + 0.6 * r)),
      0.7,
    ],
    [strew(fizz, { perSecond: 900, spread: 5, where: foam }), 0.4],
  );
};

/** The same shore, and gulls far out: when they cry, how high, how loud. */
export const gulls: Recipe = (studio) => {
  const { seconds, random, silence } = studio;
  const birds = silence();
  for (const [start, pitch, loudness] of [
    [0.05, 1, 1],
    [0.31, 1.12, 0.5],
    [0.58, 0.94, 0.7],
  ] as const) {
    const cries = 3 + Math.floor(random() * 3);
    for (let cry = 0; cry < cries; cry++) {
      const high = pitch * between(random, 0.96, 1.04) * (1 - 0.03 * cry);
      const glide = [760, 1250, 1180, 1020, 820].map((hertz) => hertz * high);
      const voice = call(between(random, 0.32, 0.45), glide, [1, 0.8, 0.5, 0.2]);
      birds.put(voice, start * seconds + cry * 0.52, loudness * (1 - 0.12 * cry));
    }
  }
  return mix([beach(studio), 1], [birds.lowPass(2600).echo(0.8, 2.5), 0.4]);
};
