import { createEmitter } from "@/core/emitter";

/** The surface that the line is drawn on; it is stretched to the place there is. */
export const [WIDTH, HEIGHT] = [320, 132];
const MOST_KEPT = 3000;
const MOST_DRAWN = 250;
const STEP = WIDTH / (MOST_DRAWN - 1);
const HIGHEST = 500;
const MARGIN = 4;
/** After a longer silence the line doesn't crawl. */
const LONGEST_PACE_MS = 1000;
/** The line stays a packet behind, so that it never has to wait for a late one. */
const RESERVE = 2;

/**
 * The newest samples of the run, or those of a record. A run's come in packets, a few a second: the line goes on evenly
 * between them.
 */
export interface Wave {
  readonly samples: readonly number[];
  /** Samples that were still to be drawn when the last packet had come, and how long the line takes for them. */
  readonly owed: number;
  readonly paceMs: number;
  readonly at: number;
}

export const NO_WAVE: Wave = { samples: [], owed: 0, paceMs: 0, at: 0 };

/** How many samples the line is behind. */
const owedAt = ({ owed, paceMs, at }: Wave, now: number): number =>
  paceMs ? owed * Math.min(1, Math.max(0, 1 - (now - at) / paceMs)) : 0;

export function extendWave(wave: Wave, packet: readonly number[], now: number): Wave {
  const gap = Math.min(RESERVE * (now - wave.at), LONGEST_PACE_MS);
  return {
    samples: [...wave.samples, ...packet].slice(-MOST_KEPT),
    owed: owedAt(wave, now) + packet.length,
    paceMs: wave.paceMs ? 0.8 * wave.paceMs + 0.2 * gap : wave.at && gap,
    at: now,
  };
}

const heightOf = (sample: number): number => {
  const part = (Math.min(HIGHEST, Math.max(-HIGHEST, sample)) + HIGHEST) / (2 * HIGHEST);
  return HEIGHT - MARGIN - part * (HEIGHT - 2 * MARGIN);
};

/** With the newest sample at the right edge. What is still to be drawn needs as many more on the left. */
export function lineOf({ samples, owed }: Wave): string {
  const drawn = samples.slice(-(MOST_DRAWN + Math.ceil(owed)));
  const placeOf = (index: number) => WIDTH - (drawn.length - 1 - index) * STEP;
  return drawn
    .map((sample, index) => `${index ? "L" : "M"}${placeOf(index).toFixed(1)} ${heightOf(sample).toFixed(1)}`)
    .join("");
}

/** How far to the right the line stands from where it will be. */
export const shiftAt = (wave: Wave, now: number): number => owedAt(wave, now) * STEP;

/** The wave is kept apart from the rest of what the panel shows: it changes with each packet. */
export function createWave() {
  const changes = createEmitter();
  let wave = NO_WAVE;
  const set = (next: Wave) => {
    wave = next;
    changes.emit();
  };
  return {
    get: () => wave,
    subscribe: changes.subscribe,
    add(packet: readonly number[]): void {
      if (packet.length) set(extendWave(wave, packet, Date.now()));
    },
    show: (samples: readonly number[]): void => set({ ...NO_WAVE, samples }),
  };
}

export type WaveStore = ReturnType<typeof createWave>;
