/** How much each of several good answers counts, the best first. */
const WORTHS = [1, 0.7, 0.5, 0.35];
/** How much a pupil believes his teachers, where the sentence's own label says something else. */
const TRUST = 0.7;

/** One of the things is right, or some of them are, the best first. */
export function compareAll(shares: Float64Array, right: readonly number[], taught: Float64Array | null) {
  const whole = right.reduce((sum, _, place) => sum + WORTHS[place]!, 0) / (taught ? 1 - TRUST : 1);
  for (const [place, thing] of right.entries()) shares[thing]! -= WORTHS[place]! / whole;
  if (taught) for (let thing = 0; thing < shares.length; thing += 1) shares[thing]! -= TRUST * taught[thing]!;
}

/** Each thing by itself. What nobody has judged teaches nothing, unless there are teachers, who have a word on each. */
export function compareAlone(
  shares: Float64Array,
  judged: ReadonlyMap<number, number> | undefined,
  taught: Float64Array | null,
) {
  for (let thing = 0; thing < shares.length; thing += 1) {
    const right = judged?.get(thing);
    if (taught) shares[thing]! -= right === undefined ? taught[thing]! : right * (1 - TRUST) + taught[thing]! * TRUST;
    else if (right === undefined) shares[thing] = 0;
    else shares[thing]! -= right;
  }
}
