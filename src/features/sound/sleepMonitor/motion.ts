import type { Acceleration } from "@/platform/accelerometer.types";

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
