/*
 * Holds the start values of the pillow's controls and maps a report's numbers onto them for
 * useControls. A number that the report lacks stays undefined, so the control goes on showing its
 * start value. Of all fields only the pressure depends on the chosen side.
 */
import type { QelNumbers } from "../qel/viewFields";
import { flag, type Panel } from "./types";
import type { Controls } from "./useControls";

export const PILLOW_START = {
  side: 0,
  pressure: 1500,
  snoreOn: false,
  sensitivity: 3,
  rhythm: 0,
  stall: 1,
  sleepMinutes: 20,
  heatOn: false,
  heatLevel: 1,
  refillHours: 1,
  quietOn: false,
  startHour: 22,
  startMinute: 0,
  endHour: 7,
  endMinute: 0,
};
/**
 * Derived from the start values: a new control needs one there, and a line in readPillow if
 * reports are to fill it.
 */
export type PillowValues = typeof PILLOW_START;

/** What a report holds of them. */
export const readPillow = (numbers: QelNumbers, { side }: PillowValues): Partial<PillowValues> => ({
  pressure: side === 0 ? numbers.pressureLeft : numbers.pressureRight,
  snoreOn: flag(numbers.snoreStatus),
  sensitivity: numbers.snoreSensitivity,
  rhythm: numbers.snoreMode,
  stall: numbers.sleepStall,
  // 0 is what a stopped pillow tells, not how long somebody wants it to run.
  sleepMinutes: numbers.sleepLevel || undefined,
  heatOn: flag(numbers.heatingStatus),
  heatLevel: numbers.heatingLevel,
  refillHours: numbers.supplementTime,
  quietOn: flag(numbers.timeRangeStatus),
  startHour: numbers.timeRangeStartHour,
  startMinute: numbers.timeRangeStartMinute,
  endHour: numbers.timeRangeEndHour,
  endMinute: numbers.timeRangeEndMinute,
});

export interface PillowTabProps {
  panel: Panel;
  controls: Controls<PillowValues>;
}
