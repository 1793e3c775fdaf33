/** In points, from the stage's upper left corner. */
export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface SlashScar {
  readonly id: string;
  readonly points: readonly Point[];
}

/** Thins a trail, evenly by its points and not by its way: where the finger was slow, it stays fine. */
export function resampleTrail(points: readonly Point[], count = 14): Point[] {
  if (points.length <= Math.max(2, count)) return [...points];
  return Array.from({ length: count }, (_, index) => {
    const at = (index / (count - 1)) * (points.length - 1);
    const from = points[Math.floor(at)] as Point;
    const to = points[Math.min(points.length - 1, Math.floor(at) + 1)] as Point;
    const part = at - Math.floor(at);
    return { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part };
  });
}

/** Small sparks on both sides of a stroke. */
export function sparkPositions(points: readonly Point[], count: number): Point[] {
  if (points.length < 2 || count <= 0) return [];
  const thinned = resampleTrail(points, Math.max(count + 2, 5));
  const { length } = thinned;
  return Array.from({ length: count }, (_, index) => {
    const at = Math.min(length - 2, Math.max(1, Math.floor(((index + 1) / (count + 1)) * (length - 1))));
    const here = thinned[at] as Point;
    const next = thinned[at + 1] ?? (thinned[at - 1] as Point);
    const [dx, dy] = [next.x - here.x, next.y - here.y];
    const way = Math.hypot(dx, dy) || 1;
    const distance = (index % 2 === 0 ? 1 : -1) * (5 + (index % 3) * 3.5);
    return { x: here.x - (dy / way) * distance, y: here.y + (dx / way) * distance };
  });
}
