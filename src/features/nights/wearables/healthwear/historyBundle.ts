/*
 * Turns the raw history of a band into typed values, accepting numbers as text, missing parts and
 * values nested under `latest`. `parseHistoryBundle` reads the whole and calls itself for each
 * stored night, so a night goes through the same rules as the bundle. `newestNight` then works on
 * the parsed result: it prefers the summary at the top and turns to the list for what the summary
 * lacks. Nothing here keeps state or changes its input.
 */
import { asArray, asFlag, asListOf, asNumeric, asRecord } from "@/core/read";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import type {
  HealthWearCapabilityFlags,
  HealthWearSleepSummary,
  HealthWearVitals,
} from "@/platform/healthwearModule.types";

export interface HealthWearTrendSeries {
  /** Epoch milliseconds, one for each value. */
  timestamps: number[];
  /** 0 where nothing was measured. */
  values: number[];
}

export interface HealthWearTrends
  extends Partial<Record<"heartRate" | "spo2" | "hrv" | "stress" | "temperature", HealthWearTrendSeries>> {
  /**
   * Both pressures share one list of times, so the same index in all three belongs to one
   * measurement.
   */
  bloodPressure?: { timestamps: number[]; sbp: number[]; dbp: number[] };
}

export interface HealthWearWorkout {
  startTimeMs?: number;
  steps?: number;
  calories?: number;
  durationSec?: number;
}

/** All that a band has recorded, with its newest values. */
export interface HealthWearHistoryBundle
  extends HealthWearSleepSummary,
    Omit<HealthWearVitals, "mac" | "firmwareVersion"> {
  bloodSugar?: number;
  uricAcid?: number;
  cholesterol?: number;
  trends?: HealthWearTrends;
  capabilities?: HealthWearCapabilityFlags;
  /**
   * Passed on as it came, without any check.
   */
  types?: unknown;
  workoutHistory?: HealthWearWorkout[];
  comprehensiveRecords?: unknown[];
  physiotherapyHistory?: unknown[];
}

/**
 * Used twice: to read these values from raw data, and to pick a night out of a whole bundle in
 * `newestNight`.
 */
const SLEEP = [
  "totalMinutes",
  "deepMinutes",
  "lightMinutes",
  "remMinutes",
  "awakeMinutes",
  "startTimeMs",
  "endTimeMs",
] as const satisfies readonly (keyof DeviceSleepNight)[];
/** Values that may stand in `latest` instead. */
const SCALARS = [
  ...SLEEP,
  "heartRate",
  "spo2",
  "hrv",
  "steps",
  "temperature",
  "stress",
  "sbp",
  "dbp",
  "respiratoryRate",
  "bloodSugar",
  "uricAcid",
  "cholesterol",
] as const satisfies readonly (keyof HealthWearHistoryBundle)[];
/**
 * Blood pressure isn't among them, because it has two lists of values and is read apart.
 */
const CURVES = ["heartRate", "spo2", "hrv", "stress", "temperature"] as const;

/**
 * Null becomes 0 so that it keeps its place in the list; dropping it would shift the later values
 * against their times. Anything but a list gives an empty one.
 */
const numbersOf = (list: unknown): number[] => asListOf(list, (item) => (item === null ? 0 : asNumeric(item))) ?? [];

function readTrends(raw: unknown): HealthWearTrends | undefined {
  const told = asRecord(raw);
  if (!told) return undefined;
  // A name whose curve is no record is left out altogether, while a record without usable lists
  // yields empty ones.
  const curves = CURVES.flatMap((name) => {
    const curve = asRecord(told[name]);
    return curve ? [[name, { timestamps: numbersOf(curve.timestamps), values: numbersOf(curve.values) }]] : [];
  });
  const pressure = asRecord(told.bloodPressure);
  const { timestamps, sbp, dbp } = pressure ?? {};
  return {
    ...Object.fromEntries(curves),
    ...(pressure && {
      bloodPressure: { timestamps: numbersOf(timestamps), sbp: numbersOf(sbp), dbp: numbersOf(dbp) },
    }),
  };
}

const readWorkout = (raw: unknown): HealthWearWorkout => {
  const told = asRecord(raw) ?? {};
  return {
    startTimeMs: asNumeric(told.startTimeMs),
    steps: asNumeric(told.steps),
    calories: asNumeric(told.calories),
    durationSec: asNumeric(told.durationSec),
  };
};

export function parseHistoryBundle(raw: unknown): HealthWearHistoryBundle {
  const told = asRecord(raw) ?? {};
  const latest = asRecord(told.latest) ?? {};
  // `??` falls back to `latest` only on null or undefined: steps of 0 at the top win over 500 in
  // `latest`.
  const scalars = SCALARS.map((name) => [name, asNumeric(told[name] ?? latest[name])]);
  // Scalars without a value get no key at all. The fields named below always have their key, even
  // when it holds undefined, and aren't looked for in `latest`.
  return {
    ...Object.fromEntries(scalars.filter(([, value]) => value !== undefined)),
    sleepHistory: asArray(told.sleepHistory)?.map(parseHistoryBundle),
    battery: asNumeric(told.battery),
    charging: asFlag(told.charging),
    trends: readTrends(told.trends),
    capabilities: asRecord(told.capabilities),
    types: told.types,
    workoutHistory: asArray(told.workoutHistory)?.map(readWorkout),
    comprehensiveRecords: asArray(told.comprehensiveRecords),
    physiotherapyHistory: asArray(told.physiotherapyHistory),
  };
}

/** The nights that the band keeps, each with some sleep in it. */
export const nightsOf = ({ sleepHistory = [] }: HealthWearSleepSummary): DeviceSleepNight[] =>
  sleepHistory.filter(({ totalMinutes = 0 }) => totalMinutes > 0);

/** The newest night. The band may leave its times, or all of it, to the list of its nights. */
export function newestNight(told: HealthWearSleepSummary): DeviceSleepNight | null {
  // `nightsOf` filters into a new array, so sorting leaves the caller's list alone. A night
  // without an end time counts as 0 and goes last.
  const [latest = null] = nightsOf(told).sort((a, b) => (b.endTimeMs ?? 0) - (a.endTimeMs ?? 0));
  const night: DeviceSleepNight = Object.fromEntries(SLEEP.map((name) => [name, told[name] ?? undefined]));
  // A summary without sleep gives way to the list, or to null if that has no night either.
  if ((night.totalMinutes ?? 0) <= 0) return latest;
  // Both times are replaced together, even if the summary has a start, so that they come from the
  // same night. 400 minutes without an end, with a listed night from 1000 to 2000, become 400
  // minutes from 1000 to 2000.
  return night.endTimeMs ? night : { ...night, startTimeMs: latest?.startTimeMs, endTimeMs: latest?.endTimeMs };
}
