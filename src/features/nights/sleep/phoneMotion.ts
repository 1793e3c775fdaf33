import type { Acceleration } from "@/platform/accelerometer.types";

/**
 * How a phone beside the pillow tells sleep by its movement. Nobody has measured a real one yet: whoever does sets these
 * limits, or the meter's scale.
 */

/** Below these levels of motion somebody sleeps deeply, lightly, or dreams. */
const STAGE_LIMITS = [
  ["deep", 0.015],
  ["light", 0.08],
  ["rem", 0.2],
] as const;

export const classifyStage = (motion: number) => STAGE_LIMITS.find(([, limit]) => motion < limit)?.[0] ?? "awake";

/** The part of a night that a sleeper lies deep at most. */
const MOST_DEEP = 0.5;

/** A phone that tells of more deep sleep hardly moved: it knows how long it lay there and what it heard, nothing else. */
export const isStillPhone = (deepMinutes: number, asleepMinutes: number): boolean =>
  deepMinutes > asleepMinutes * MOST_DEEP;

/**
 * How much the phone moves, 0 for one that lies still however it is turned: the earth's pull is the same in two readings,
 * so only their difference counts.
 */
export function createMotionMeter() {
  let previous: Acceleration | null = null;
  let sum = 0;
  let count = 0;
  return {
    feel(reading: Acceleration) {
      if (previous) {
        sum += Math.hypot(reading.x - previous.x, reading.y - previous.y, reading.z - previous.z);
        count += 1;
      }
      previous = reading;
    },
    /** The mean since the last call; null without readings. */
    take(): number | null {
      const mean = count ? sum / count : null;
      sum = 0;
      count = 0;
      return mean;
    },
  };
}
