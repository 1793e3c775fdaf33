import { addMinutesHm, civilDaysBetween } from "./planClock";
import { BASELINE_DAYS } from "./planRules";

export const PLAN_TOTAL_DAYS = 42;
export const SETTLEMENT_DAYS: readonly number[] = [14, 21, 28, 35];
export const CARE_DAYS: readonly number[] = [3, 7, 10];
export const PAUSE_MAX_DAYS = 14;
export const PAUSE_KEEP_WINDOW_DAYS = 7;
export const DEFAULT_BED_TIME = "23:00";

/** Days of the plan count from 1. */
export const planDayIndex = (startDate: string, today: string, pausedDays = 0): number =>
  Math.max(1, civilDaysBetween(startDate, today) + 1 - Math.max(0, pausedDays));
export const planWeekIndex = (day: number): number => Math.min(6, Math.max(1, Math.ceil(day / 7)));
export const isSettlementDay = (day: number): boolean => SETTLEMENT_DAYS.includes(day);
export const settlementDaysFrom = (firstDay: number): number[] => [7, 14, 21, 28].map((days) => firstDay + days);
export const completionDayFrom = (firstDay: number): number => firstDay + PLAN_TOTAL_DAYS - BASELINE_DAYS;

/** Of several overdue settlements only the latest is still to be made. */
export function dueSettlementDay(firstDay: number, day: number, settledDays: number[]): number | null {
  const lastSettled = Math.max(0, ...settledDays);
  return settlementDaysFrom(firstDay).findLast((due) => due <= day && due > lastSettled) ?? null;
}

export function resumeRule(pausedDays: number): "keep_window" | "rebaseline_3" | "expired" {
  if (pausedDays <= PAUSE_KEEP_WINDOW_DAYS) return "keep_window";
  return pausedDays <= PAUSE_MAX_DAYS ? "rebaseline_3" : "expired";
}

export interface PlanTimes {
  track: string | null;
  status: string | null;
  wakeAnchor: string | null;
  earliestBedTime: string | null;
  baselineBedTime: string | null;
}

/** When the user is meant to go to bed: by the window on the full track, else as in the baseline week. */
export function planBedTime({ track, status, earliestBedTime, baselineBedTime }: PlanTimes): {
  time: string;
  isWindow: boolean;
} {
  if (status === "active" && track === "full" && earliestBedTime) return { time: earliestBedTime, isWindow: true };
  return { time: baselineBedTime || DEFAULT_BED_TIME, isWindow: false };
}

export function nightModeWindow(plan: PlanTimes): { start: string; end: string } {
  const { time, isWindow } = planBedTime(plan);
  return { start: addMinutesHm(time, isWindow ? -30 : -60), end: plan.wakeAnchor ?? "" };
}

/** Three values or more, the last three of them rising. */
export function isRelapseSignal(values: number[]): boolean {
  const [first = Number.NaN, second = Number.NaN, third = Number.NaN] = values.slice(-3);
  return first < second && second < third;
}
