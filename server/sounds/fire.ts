import { between, knock, many } from "./grains";
import type { Loop } from "./loop";
import { mix } from "./mix";
import type { Recipe, Studio } from "./studio";

/** Flames flutter: deep, soft, many times a second. */
const flames = ({ pink, wander }: Studio, highest: number): Loop =>
  pink()
    .lowPass(highest)
    .highPass(90)
    .times(wander(0.09, (r) => 0.3 + r))
    .times(wander(1.4, (r) => 0.6 + 0.6 * r));

const hiss = ({ pink, wander }: Studio): Loop =>
  pink()
    .highPass(1400)
    .lowPass(5500)
    .times(wander(0.5, (r) => 0.3 + 0.7 * r ** 2));

interface Wood {
  perSecond: number;
  from: number;
  to: number;
  longest: number;
}

/** Sap bursts in wood: sharp cracks that come in flurries, very few of them loud. */
function crackle({ random, wander, strew }: Studio, { perSecond, from, to, longest }: Wood): Loop {
  const cracks = many(60, () => knock(random, { from, to, seconds: between(random, 0.0007, longest), partials: 8 }));
  return strew(cracks, { perSecond, spread: 5, where: wander(0.4, (r) => 0.08 + 0.92 * r ** 3) });
}

export const fireplace: Recipe = (studio) =>
  mix(
    [flames(studio, 420), 0.7],
    [hiss(studio), 0.25],
    [crackle(studio, { perSecond: 60, from: 700, to: 5000, longest: 0.005 }), 0.8],
    [crackle(studio, { perSecond: 8, from: 300, to: 1800, longest: 0.016 }), 0.5],
  );

/** Larger and in the open: more flame, more sparks. */
export const campfire: Recipe = (studio) =>
  mix(
    [flames(studio, 650), 0.8],
    [hiss(studio), 0.45],
    [crackle(studio, { perSecond: 130, from: 900, to: 6500, longest: 0.004 }), 1],
    [crackle(studio, { perSecond: 12, from: 400, to: 3000, longest: 0.014 }), 0.6],
  );

/** Behind a closed door: the draught in the pipe, the wood only dully. */
export const stove: Recipe = (studio) =>
  mix(
    [flames(studio, 450), 1],
    [
      studio
        .pink()
        .bandPass(310, 2)
        .times(studio.wander(2.5, (r) => 0.5 + 0.5 * r)),
      0.5,
    ],
    [crackle(studio, { perSecond: 50, from: 250, to: 1600, longest: 0.01 }).lowPass(1300), 0.9],
  );

/** One even little flame. */
export const smallFlame: Recipe = (studio) =>
  mix(
    [flames(studio, 900), 1],
    [hiss(studio), 0.4],
    [crackle(studio, { perSecond: 70, from: 1000, to: 6000, longest: 0.003 }), 0.5],
  );
