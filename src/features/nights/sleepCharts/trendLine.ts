import type { ReportStageTrend, StageTrendPoint } from "./stageTrends";

/** The drawing's own units. */
export const WIDTH = 300;
export const HEIGHT = 72;
/** The room above the highest point, for its value. */
export const HEAD = 16;
export const MARGIN = 8;
export const BASE = 66;
const RISE = 58;

interface Place {
  point: StageTrendPoint;
  x: number;
  y: number;
}

/** The scale begins at nothing, so that a small change looks small; a lone night has nothing to be compared with. */
export function placePoints({ points, windowDays }: Pick<ReportStageTrend, "points" | "windowDays">): Place[] {
  const top = Math.max(1, ...points.map(({ value }) => value));
  return points.map((point) => ({
    point,
    x: windowDays <= 1 ? WIDTH / 2 : MARGIN + (point.dayOffset / (windowDays - 1)) * (WIDTH - 2 * MARGIN),
    y: BASE - (point.value / top) * (points.length > 1 ? RISE : MARGIN),
  }));
}

/** What lies under such a curve. */
export const areaUnder = (curve: string): string => `${curve}V${BASE}H${curve.slice(1, curve.indexOf(" "))}Z`;

/** One curve between each two nights in a row that the same source measured: nothing is drawn across a gap. */
export function curvesBetween(places: readonly Place[]): string[] {
  return places.flatMap((to, index) => {
    const from = places[index - 1];
    const isJoined =
      from?.point.sourceKey &&
      from.point.sourceKey === to.point.sourceKey &&
      to.point.dayOffset - from.point.dayOffset === 1;
    if (!isJoined) return [];
    const middle = (from.x + to.x) / 2;
    return [`M${from.x} ${from.y}C${middle} ${from.y} ${middle} ${to.y} ${to.x} ${to.y}`];
  });
}
