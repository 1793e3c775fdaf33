const rounded = (value: number): number => Math.round(value * 10) / 10;

/** A curve in words, for who can't see it. A value of 0 is none. */
export function rangeText(name: string, values: readonly (number | undefined)[], unit = ""): string {
  const known = values.filter((value) => value !== undefined && value > 0) as number[];
  const latest = known.at(-1);
  if (latest === undefined) return `${name}没有记录`;
  const [low, high] = [Math.min(...known), Math.max(...known)].map(rounded);
  return `${name}最低 ${low}${unit}，最高 ${high}${unit}，最后 ${rounded(latest)}${unit}`;
}
