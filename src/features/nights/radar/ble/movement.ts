const MOST = 255;
const SHORTEST = 8;
const RECENT = 10;
/** So many samples before the recent ones tell how much this sleeper's waves always change. */
const BASE = 22;
const SHORTEST_WITH_BASE = 24;
/** The change from sample to sample that breath and heart make by themselves. */
const CALM = 5;
const MARGIN = 1.15;
const SCALE = 14;

const clamp = (value: number) => Math.max(0, Math.min(MOST, value));

/** How much neighbours differ on average. */
export function meanAbsDelta(values: readonly number[]): number {
  if (values.length < 2) return 0;
  const sum = values.slice(1).reduce((total, value, place) => total + Math.abs(value - (values[place] ?? 0)), 0);
  return sum / (values.length - 1);
}

/** 0 to 255: how much more a wave changes than it did just before. */
export function waveMotionScore(samples: readonly number[]): number {
  if (samples.length < SHORTEST) return 0;
  const recent = meanAbsDelta(samples.slice(-RECENT));
  const base = samples.length < SHORTEST_WITH_BASE ? CALM : meanAbsDelta(samples.slice(-RECENT - BASE, -RECENT));
  return clamp(Math.round((recent - Math.max(base * MARGIN, CALM)) * SCALE));
}

/** The sleeper's motion, 0 to 255, by what the radar tells of it and by both of its waves. */
export const liveMovement = (
  packetMovement: number,
  breathWave: readonly number[] = [],
  heartWave: readonly number[] = [],
): number => Math.max(clamp(packetMovement), waveMotionScore(breathWave), waveMotionScore(heartWave));
