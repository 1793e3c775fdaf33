export interface DrawnPoint {
  x: number;
  y: number;
}

const at = (x: number, y: number) => `${x.toFixed(2)} ${y.toFixed(2)}`;

/** A soft line through the points, and the area between it and the floor; both "" for fewer than two points. */
export function smoothLine(points: readonly DrawnPoint[], floor: number): { line: string; area: string } {
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last || points.length < 2) return { line: "", area: "" };
  const curves = points.slice(1).map((to, index) => {
    const from = points[index] ?? to;
    const before = points[index - 1] ?? from;
    const after = points[index + 2] ?? to;
    const leave = at(from.x + (to.x - before.x) / 6, from.y + (to.y - before.y) / 6);
    const arrive = at(to.x - (after.x - from.x) / 6, to.y - (after.y - from.y) / 6);
    return `C${leave} ${arrive} ${at(to.x, to.y)}`;
  });
  const line = `M${at(first.x, first.y)}${curves.join("")}`;
  return { line, area: `${line}L${at(last.x, floor)}L${at(first.x, floor)}Z` };
}
