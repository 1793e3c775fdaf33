export const SPARK_WIDTH = 280;
export const SPARK_HEIGHT = 88;
const SIDE = 6;
const TOP = 8;

interface SparkPoint {
  x: number;
  y: number;
  /** Absent where nothing was measured. */
  v?: number;
}

export interface SparkPath {
  /** "" for fewer than two values. */
  line: string;
  area: string;
  points: SparkPoint[];
}

const at = (x: number, y: number) => `${x.toFixed(2)} ${y.toFixed(2)}`;

/** A soft line through the values in their order, its lowest at the bottom; what is missing is passed over. */
export function sparkFromValues(
  values: readonly (number | undefined)[],
  width = SPARK_WIDTH,
  height = SPARK_HEIGHT,
): SparkPath {
  const valid = values.filter((value) => value !== undefined && value > 0) as number[];
  const least = Math.min(...valid);
  const range = Math.max(...valid) - least;
  const step = values.length > 1 ? (width - 2 * SIDE) / (values.length - 1) : 0;
  const middle = height / 2;
  const points = values.map((v, slot): SparkPoint => {
    const x = SIDE + slot * step;
    if (v === undefined || !(v > 0)) return { x, y: middle };
    return { x, y: range > 0 ? TOP + (1 - (v - least) / range) * (height - 2 * TOP) : middle, v };
  });

  const drawn = points.filter(({ v }) => v !== undefined);
  const [first, last] = [drawn[0], drawn.at(-1)];
  if (!first || !last || drawn.length < 2) return { line: "", area: "", points };
  const curves = drawn.slice(1).map((to, index) => {
    const from = drawn[index] ?? to;
    const before = drawn[index - 1] ?? from;
    const after = drawn[index + 2] ?? to;
    const leave = at(from.x + (to.x - before.x) / 6, from.y + (to.y - before.y) / 6);
    const arrive = at(to.x - (after.x - from.x) / 6, to.y - (after.y - from.y) / 6);
    return `C${leave} ${arrive} ${at(to.x, to.y)}`;
  });
  const line = `M${at(first.x, first.y)}${curves.join("")}`;
  return { line, area: `${line}L${at(last.x, height)}L${at(first.x, height)}Z`, points };
}
