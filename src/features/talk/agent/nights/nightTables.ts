import type { SleepRecord } from "@/features/nights/sleep/types";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import type { ToolAnswer } from "../agentTypes";

export const LOCAL = "本地睡眠记录";
export const MISSING = "—";
const percent = (ratio: number): string => `${Math.round(ratio * 100)}%`;

/** What was not measured is a dash, never a zero. */
export const nightCells = ({ date, score, duration, deepRatio, metricAvailability: has }: SleepRecord): string[] => [
  date,
  has.score ? String(Math.round(score)) : MISSING,
  has.duration ? formatSleepDuration(duration) : MISSING,
  has.deepRatio ? percent(deepRatio) : MISSING,
];

/** A table without the columns in which no night has a value. */
export function withoutGaps(columns: string[], rows: string[][]): { columns: string[]; rows: string[][] } {
  const known = (cells: string[]) => cells.filter((_, index) => rows.some((row) => row[index] !== MISSING));
  return { columns: known(columns), rows: rows.map(known) };
}

export const problem = (summary: string, message: string, suggest: string, followUpChips?: string[]): ToolAnswer => ({
  summary,
  payload: { kind: "error", message, suggest },
  followUpChips,
});
