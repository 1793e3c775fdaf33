import { smoothLine } from "@/features/nights/sleepCharts/smoothLine";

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
  return { ...smoothLine(drawn, height), points };
}
