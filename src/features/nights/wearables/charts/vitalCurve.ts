import { localClock, MINUTE_MS, twoDigits } from "@/core/time";

export const [WIDTH, HEIGHT] = [340, 100];
export const [LEFT, RIGHT, BASE] = [36, 12, 96];
const RISE = 86;
/** Room above the highest value and below the lowest. */
const SPARE = 2;
const MOST_LABELS = 5;

interface Place {
  x: number;
  y: number;
}

const xOf = (index: number, count: number) =>
  LEFT + (count <= 1 ? 1 / 2 : index / (count - 1)) * (WIDTH - LEFT - RIGHT);

/** Each value keeps the place of its time; 0 is a time without a sample. */
export function placeValues(values: readonly number[]): Place[] {
  const measured = values.filter((value) => value > 0);
  const least = Math.min(...measured) - SPARE;
  const most = Math.max(...measured) + SPARE;
  return values.flatMap((value, index) =>
    value > 0 ? [{ x: xOf(index, values.length), y: BASE - ((value - least) / (most - least)) * RISE }] : [],
  );
}

/** One smooth line through all places. */
export function curveThrough([first, ...rest]: readonly Place[]): string {
  if (!first) return "";
  let from = first;
  const parts = rest.map((to) => {
    const middle = (from.x + to.x) / 2;
    const part = `C${(from.x + middle) / 2} ${from.y} ${(to.x + middle) / 2} ${to.y} ${to.x} ${to.y}`;
    from = to;
    return part;
  });
  return [`M${first.x} ${first.y}`, ...parts].join("");
}

/** Times along the base line, by their place in per cent of the width. */
export function timeLabels(count: number, startTimeMs: number, intervalMinutes: number) {
  const step = Math.max(1, Math.ceil(count / MOST_LABELS));
  if (!startTimeMs) return [];
  return Array.from({ length: Math.ceil(count / step) }, (_, label) => {
    const { hour, minute } = localClock(startTimeMs + label * step * intervalMinutes * MINUTE_MS);
    return { text: `${twoDigits(hour)}:${twoDigits(minute)}`, left: (100 * xOf(label * step, count)) / WIDTH };
  });
}
