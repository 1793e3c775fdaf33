import { type Grain, RATE } from "./loop";
import type { Random } from "./studio";

export const many = (count: number, make: () => Grain): Grain[] => Array.from({ length: count }, make);
export const between = (random: Random, low: number, high: number): number => low * (high / low) ** random();

function render(seconds: number, at: (second: number) => number): Grain {
  const grain = new Float32Array(Math.ceil(seconds * RATE));
  for (let i = 0; i < grain.length; i++) grain[i] = at(i / RATE);
  return grain;
}

/** A bubble that closes in water: the smaller, the higher and shorter it rings, and its pitch rises. */
export function bubble(millimetres: number, rise = 0.1): Grain {
  const radius = millimetres / 1000;
  const fading = 0.13 / radius + 0.0072 * radius ** -1.5;
  const hertz = 3 / radius;
  return render(6 / fading, (t) => {
    const phase = 2 * Math.PI * hertz * (t + (rise * fading * t * t) / 2);
    return Math.sin(phase) * Math.exp(-fading * t) * (1 - Math.exp(-t * hertz));
  });
}

interface Knock {
  /** Between which frequencies the thing rings, in hertz. */
  from: number;
  to: number;
  /** Until it has fallen by about 9 dB. */
  seconds: number;
  partials?: number;
}

/** Something hit: a handful of tones that die away together. Many close ones sound like a burst of noise. */
export function knock(random: Random, { from, to, seconds, partials = 10 }: Knock): Grain {
  const tones = Array.from({ length: partials }, () => ({
    turn: 2 * Math.PI * between(random, from, to),
    start: random() * 2 * Math.PI,
    fading: between(random, 0.7, 1.4) / seconds,
  }));
  const end = seconds * 6;
  return render(end, (t) => {
    let sum = 0;
    for (const { turn, start, fading } of tones) sum += Math.sin(turn * t + start) * Math.exp(-fading * t);
    return (sum * (1 - Math.exp(-t * from * 4)) * (1 - t / end)) / Math.sqrt(partials);
  });
}

/** Rises and, more slowly, dies away: for whatever comes and goes. */
export const swell = (rise: number, fall: number): Grain =>
  render(rise + fall, (t) => {
    const left = t < rise ? t / rise : 1 - (t - rise) / fall;
    return t < rise ? left * left * (3 - 2 * left) : left * left * left;
  });

/** A tone of an animal: its pitch glides through the given frequencies at even steps. */
export function call(seconds: number, hertz: readonly number[], partials: readonly number[] = [1]): Grain {
  let phase = 0;
  return render(seconds, (t) => {
    const place = (t / seconds) * (hertz.length - 1);
    const step = Math.min(Math.floor(place), hertz.length - 2);
    const [from, to] = [hertz[step]!, hertz[step + 1]!];
    phase += (2 * Math.PI * (from + (to - from) * (place - step))) / RATE;
    let sum = 0;
    for (let i = 0; i < partials.length; i++) sum += partials[i]! * Math.sin(phase * (i + 1));
    return sum * Math.sin((t / seconds) * Math.PI) ** 0.7;
  });
}
