import { mulberry32 } from "@/core/hash";
import { type Grain, Loop, RATE } from "./loop";

export type Random = () => number;

interface Strewing {
  perSecond: number;
  /** The higher, the fewer loud ones among many soft ones. */
  spread?: number;
  /** From 0 to 1: how many of them fall at which time. */
  where?: Loop;
}

/** What a sound is made of: everything as long as the sound itself, and repeatable by its seed. */
export function openStudio(seconds: number, seed: number, rate = RATE) {
  const random = mulberry32(seed);
  const length = Math.round(seconds * rate);
  const silence = () => new Loop(new Float32Array(length), rate);

  /** Even noise, as loud at all frequencies. */
  function white(): Loop {
    const loop = silence();
    for (let i = 0; i < length; i++) loop.samples[i] = 2 * random() - 1;
    return loop;
  }

  let noise: Loop | undefined;
  /** Noise as nature makes it, the deeper the stronger. All of it is one noise, begun anywhere: nobody can tell. */
  function pink(): Loop {
    noise ??= white().pinken();
    return noise.turned(random() * seconds);
  }

  /** Wanders from one chosen value to the next, softly, and back to the first. */
  function wander(everySeconds: number, choose: (random: number) => number): Loop {
    const loop = silence();
    const values = Array.from({ length: Math.max(2, Math.round(seconds / everySeconds)) }, () => choose(random()));
    const step = length / values.length;
    values.forEach((from, at) => {
      const to = values[(at + 1) % values.length]!;
      const [start, end] = [Math.round(at * step), Math.round((at + 1) * step)];
      for (let i = start; i < end; i++) {
        const t = (i - start) / (end - start);
        loop.samples[i] = from + (to - from) * t * t * (3 - 2 * t);
      }
    });
    return loop;
  }

  function strew(grains: readonly Grain[], { perSecond, spread = 3, where }: Strewing): Loop {
    const loop = silence();
    for (let left = perSecond * seconds; left > 0; left--) {
      const second = random() * seconds;
      if (where && random() > where.samples[Math.floor(second * rate)]!) continue;
      const gain = random() ** spread;
      loop.put(grains[Math.floor(random() * grains.length)]!, second, random() < 0.5 ? gain : -gain);
    }
    return loop;
  }

  return { seconds, random, silence, white, pink, wander, strew };
}

export type Studio = ReturnType<typeof openStudio>;
export type Recipe = (studio: Studio) => Loop;
