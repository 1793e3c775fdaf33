import type { Loop } from "./loop";

/**
 * How loud a sound is to an ear at night, which hardly hears what is deep.
 * Of a sound that comes and goes, the loud seconds count most.
 */
export function loudnessOf(loop: Loop): number {
  const heard = loop.copy().highPass(282, 1 / 3).samples;
  const blocks = Math.floor(heard.length / loop.rate);
  let sum = 0;
  for (let block = 0; block < blocks; block++) {
    let power = 0;
    for (let i = block * loop.rate; i < (block + 1) * loop.rate; i++) power += heard[i]! ** 2;
    sum += (power / loop.rate) ** 2;
  }
  return (sum / blocks) ** 0.25;
}

/** Puts parts together, each as loud to the ear as its number says. */
export function mix(first: [part: Loop, loudness: number], ...others: [part: Loop, loudness: number][]): Loop {
  const whole = first[0].times(first[1] / loudnessOf(first[0]));
  for (const [part, loudness] of others) whole.add(part, loudness / loudnessOf(part));
  return whole;
}
