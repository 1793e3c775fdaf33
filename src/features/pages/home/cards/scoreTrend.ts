/*
 * Turns nights into seven dated slots, then slots into the points and smooth lines of a small
 * chart. A day without a score stays null all the way into the points, and that null is what
 * breaks the line, so a gap is not drawn as a low score. Points come back beside the paths,
 * because a day that stands alone has a point but no line.
 */
import { isCivilDate, rollCivilDays } from "@/core/time";
import { byNightDate, watchedMinutes } from "@/features/nights/sleep/nightAnalysis";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { smoothLine } from "@/features/nights/sleepCharts/smoothLine";
import { buildReportStageTrends } from "@/features/nights/sleepCharts/stageTrends";

export interface ScoreSlot {
  date: NightDate;
  /** A day such as "3/5". */
  label: string;
  score: number | null;
}

interface TrendPoint {
  x: number;
  y: number;
  score: number | null;
}

const DAYS = 7;
const SIDE = 7;
const TOP = 7;
const BOTTOM = 8;
const LOWEST = 40;

/** The seven days that end with this one, or with the newest night; none when there is neither. */
export function buildSevenNightScoreSlots(nights: readonly SleepNight[], endDate?: NightDate): ScoreSlot[] {
  // The filter makes a new array, so sorting leaves the caller's nights as they were.
  const known = nights.filter((night) => isCivilDate(night.nightDate) && watchedMinutes(night) > 0).sort(byNightDate);
  const end = endDate ?? known.at(-1)?.nightDate ?? "";
  if (!isCivilDate(end)) return [];
  const measured = buildReportStageTrends(known, DAYS).find(({ key }) => key === "score")?.points ?? [];
  const scores = new Map(measured.map(({ nightDate, value }) => [nightDate, value]));
  return Array.from({ length: DAYS }, (_, index) => {
    // Index 0 is six days before the end and index 6 is the end itself.
    const date = rollCivilDays(end, index + 1 - DAYS);
    const [, month, day] = date.split("-").map(Number);
    return { date, label: `${month}/${day}`, score: scores.get(date) ?? null };
  });
}

/** One line for each run of neighbouring days with a score. */
export function buildSmoothTrendPaths(slots: readonly ScoreSlot[], width = 280, height = 72) {
  // A single slot would divide by zero, so it gets step 0 and sits at x 7.
  const step = slots.length > 1 ? (width - 2 * SIDE) / (slots.length - 1) : 0;
  const points = slots.map(({ score }, index): TrendPoint => {
    // With height 72 a score of 70 gives (70 - 40) / 60 = 0.5 and y = 7 + 0.5 * 57 = 35.5. Scores
    // under 40, and null, rest at y 64.
    const share = Math.max(0, Math.min(1, ((score ?? LOWEST) - LOWEST) / (100 - LOWEST)));
    return { x: SIDE + index * step, y: TOP + (1 - share) * (height - TOP - BOTTOM), score };
  });
  // Starts with one empty run so that the first point has somewhere to go; runs left empty by
  // nulls are dropped below.
  const runs: TrendPoint[][] = [[]];
  for (const point of points) {
    if (point.score === null) runs.push([]);
    else runs.at(-1)?.push(point);
  }
  const drawn = runs.filter((run) => run.length > 1).map((run) => smoothLine(run, height));
  return { linePaths: drawn.map(({ line }) => line), areaPaths: drawn.map(({ area }) => area), points };
}
