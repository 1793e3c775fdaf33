import type { Point } from "./trail";

/** Where the finger was, and when by the phone's own clock of touches. */
export interface TouchPoint extends Point {
  readonly at: number;
}

/** What counts as a cut. */
export interface SlashRules {
  /** The most points of a trail; the oldest gives way. */
  keeps: number;
  /** In points of way. */
  shortest: number;
  /** In points of way a millisecond. */
  slowest: number;
}

const SHORTEST_MS = 16;

export const withPoint = (trail: readonly TouchPoint[], point: TouchPoint, keeps: number): TouchPoint[] => [
  ...trail.slice(Math.max(0, trail.length + 1 - keeps)),
  point,
];

const lengthOf = (trail: readonly Point[]): number =>
  trail.reduce((sum, { x, y }, index) => {
    const last = trail[index - 1];
    return last ? sum + Math.hypot(x - last.x, y - last.y) : 0;
  }, 0);

/**
 * Whether a finger that is lifted has cut. Way and time are both those of the trail as it was kept: a long stroke must not
 * seem slow because a fast screen tells more points of it.
 */
export function isSlash(
  trail: readonly TouchPoint[],
  liftedAt: number,
  { shortest, slowest }: SlashRules,
  [low, high]: readonly [low: number, high: number],
): boolean {
  const [first, last] = [trail[0], trail.at(-1)];
  if (!first || !last || trail.length < 2) return false;
  const way = lengthOf(trail);
  const crosses = (a: number, b: number) => Math.max(a, b) >= low && Math.min(a, b) <= high;
  return (
    way >= shortest &&
    way / Math.max(SHORTEST_MS, liftedAt - first.at) >= slowest &&
    crosses(first.x, last.x) &&
    crosses(first.y, last.y)
  );
}
