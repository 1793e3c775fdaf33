import { type QelNumbers, UNKNOWN } from "../qel/viewFields";

type Value = number | undefined;

export const dash = (value: Value): string => (value === undefined ? UNKNOWN : String(value));
/** Nobody's heart beats at 0: the bed has measured nothing. */
export const rateText = (value: Value): string => (value && value > 0 ? String(value) : UNKNOWN);
/** The first that tells more than 0, else the first that tells anything. */
export const firstNum = (...values: Value[]): Value =>
  values.find((value) => value !== undefined && value > 0) ?? values.find((value) => value !== undefined);

export function presenceWord(value: Value, yes = "有", no = "无"): string {
  if (value === undefined) return UNKNOWN;
  return value ? yes : no;
}

/** What a bed does or feels at this moment; a silent one keeps its air, its posture and its warmth at most. */
const PASSING = /^(?:person|motorRun|heat[LR]$|heatingStatus|airMode|gasbagStatus|snore[LR]$|sleepPerson)/;

/** What may be said of a bed: of one that has fallen silent nothing that can have changed since. */
export const trueNumbers = (numbers: QelNumbers, online: boolean): QelNumbers =>
  online ? numbers : Object.fromEntries(Object.entries(numbers).filter(([name]) => !PASSING.test(name)));

export interface ShownRates {
  heart: Value;
  breath: Value;
  /** Measured just now; else by the last report of the night, or before the bed fell silent. */
  isLive: boolean;
}

interface RateSources {
  live: readonly [heart: Value, breath: Value];
  /** What the night's report tells. */
  report: readonly [heart: Value, breath: Value];
  online: boolean;
  inBed?: boolean;
}

/** An empty bed has no rates, though the night's report still holds some. */
export function pickRates({ live, report, online, inBed }: RateSources): ShownRates {
  if (online && inBed === false) return { heart: undefined, breath: undefined, isLive: true };
  const [heart, breath] = live.map((value, index) => firstNum(value, report[index]) || undefined);
  return { heart, breath, isLive: online && live.some((value) => value !== undefined && value > 0) };
}
