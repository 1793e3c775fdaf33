import type { JsonRecord } from "@/core/read";
import { parseIbRegular, SNORE_SENSITIVITY } from "../qel/commandTables";
import type { QelNumbers } from "../qel/viewFields";
import { type Heights, heightsIn } from "./motorHeights";
import { flag, type Panel } from "./types";
import type { Controls } from "./useControls";

interface AirValues {
  side: number;
  /** The chosen one of the eight airbags; the other mattress has one a side. */
  zone: number;
  pressure: number;
  airMode: number;
  airMinutes: number;
}

const AIR = { side: 0, zone: 1, airMode: 2, airMinutes: 20 };

const readAir = (numbers: QelNumbers, { side }: AirValues, highestMode: number): Partial<AirValues> => {
  const mode = side === 1 ? numbers.airModeR : numbers.airModeL;
  return {
    airMode: mode !== undefined && mode >= 1 && mode <= highestMode ? mode : undefined,
    // 0 is what a mattress at rest tells, not how long somebody wants it to run.
    airMinutes: (side === 1 ? numbers.airMinR : numbers.airMinL) || undefined,
  };
};

export interface IswbValues extends AirValues {
  heatOn: boolean;
  heatLevel: number;
  maxPressure: number;
}

export const ISWB_START: IswbValues = { ...AIR, pressure: 2000, heatOn: false, heatLevel: 1, maxPressure: 6000 };

export const readIswb = (numbers: QelNumbers, values: IswbValues): Partial<IswbValues> => {
  const isRight = values.side === 1;
  return {
    ...readAir(numbers, values, 5),
    pressure: isRight ? numbers.pressureRight : numbers.pressureLeft,
    heatOn: flag(isRight ? numbers.heatR : numbers.heatL),
    heatLevel: isRight ? numbers.heatLevelR : numbers.heatLevelL,
    maxPressure: numbers.sleepMaxPressure,
  };
};

/** A height is left out until it is known. */
export interface IbValues extends AirValues, Heights {
  snoreOn: boolean;
  sensitivity: number;
  snoreSide: number;
  snoreHeight: number;
  /** The posture that was chosen last, if nothing else moved the bed since. */
  posture: string;
  wakeOn: boolean;
  wakeDays: readonly number[];
  wakeHour: number;
  wakeMinute: number;
  wakeSide: number;
}

export const IB_START: IbValues = {
  ...AIR,
  pressure: 3000,
  snoreOn: false,
  sensitivity: 3,
  snoreSide: 0,
  snoreHeight: 1350,
  posture: "",
  wakeOn: false,
  wakeDays: [0, 1, 1, 1, 1, 1, 0],
  wakeHour: 7,
  wakeMinute: 0,
  wakeSide: 0,
};

/** Nothing when the mattress tells a value that no chip has. */
export function snoreOfSide(numbers: QelNumbers, side: number): Partial<IbValues> {
  const told = side === 1 ? numbers.snoreSensR : numbers.snoreSensL;
  const known = SNORE_SENSITIVITY.find(({ value }) => value === told);
  return known ? { sensitivity: known.value } : {};
}

/** When one side is woken; nothing when the mattress doesn't tell. */
export function wakeUpOfSide(state: JsonRecord, side: number): Partial<IbValues> {
  const regular = parseIbRegular(side === 1 ? state.RightRegularTime : state.LeftRegularTime);
  if (!regular) return {};
  const { days, hour, minute, enable } = regular;
  return { wakeOn: enable, wakeDays: days, wakeHour: hour, wakeMinute: minute };
}

export const readIb = (numbers: QelNumbers, state: JsonRecord, values: IbValues): Partial<IbValues> => ({
  ...readAir(numbers, values, 4),
  ...heightsIn(numbers),
  ...snoreOfSide(numbers, values.snoreSide),
  ...wakeUpOfSide(state, values.wakeSide),
  pressure: numbers[`bag${values.zone}`],
});

export interface IswbTabProps {
  panel: Panel;
  controls: Controls<IswbValues>;
}

export interface IbTabProps {
  panel: Panel;
  controls: Controls<IbValues>;
}

/** For the tabs that both mattresses have. */
export interface AirTabProps {
  panel: Panel;
  values: AirValues;
  change(change: Partial<AirValues>): void;
}
