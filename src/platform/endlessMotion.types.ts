/** How a moved thing stands at one moment. Lengths are in points, angles in degrees. */
export interface MotionFrame {
  opacity?: number;
  translateY?: number;
  scale?: number;
  rotate?: number;
}

/** One turn of a movement that repeats: its frames lie evenly apart, and each names the same values. */
export interface MotionPlan {
  ms: number;
  frames: readonly MotionFrame[];
}

/** The frames of a movement that never stops short; `at` is told where in the turn it is, from 0 to 1. */
export function planMotion(ms: number, at: (turn: number) => MotionFrame, count = 24): MotionPlan {
  return { ms, frames: Array.from({ length: count + 1 }, (_, index) => at(index / count)) };
}

/** From 0 to 1 and back within a turn, as a breath goes. */
export const swell = (turn: number): number => (1 - Math.cos(2 * Math.PI * turn)) / 2;
