import type { CrpVitals } from "@/platform/crpModule.types";
import { type VitalTimes, withTimes } from "../bridge/vitalTimes";

const BODY = ["heartRate", "spo2", "hrv", "stress", "temperature"] as const;
const FACTS = ["battery", "charging", "wearing", "measured", "fromMonitor"] as const;

export type BodyValues = Pick<CrpVitals, (typeof BODY)[number]>;

/** What is known of the linked ring and its wearer. */
export interface HeldVitals extends CrpVitals {
  /** When the values were measured or last changed: the ring tells what it holds again and again. */
  vitalsAt?: number;
  vitalTimes?: VitalTimes;
  /** What it told off the finger: the values of its last wearer. */
  idle?: BodyValues;
}

const pick = <Name extends keyof CrpVitals>(told: CrpVitals, names: readonly Name[]): Pick<CrpVitals, Name> =>
  Object.fromEntries(names.flatMap((name) => (told[name] == null ? [] : [[name, told[name]]]))) as never;

/** Off the finger or on its charger it still tells the values of its last wearer. */
const isIdle = (held: HeldVitals, told: CrpVitals) =>
  !told.measured && (told.wearing === false || (told.charging ?? held.charging) === true);

/** The values that the ring tells for the first time; 0 is none. */
export function newBodyValues(held: HeldVitals, told: CrpVitals): BodyValues {
  const names = BODY.filter((name) => told[name]);
  const isNew = (name: (typeof BODY)[number]) => ![held[name], held.idle?.[name]].includes(told[name]);
  const isNews = told.measured || (!isIdle(held, told) && names.some(isNew));
  return isNews ? pick(told, names) : {};
}

export const hasBodyValues = (values: BodyValues): boolean => BODY.some((name) => values[name]);

export function mergeVitals(held: HeldVitals, told: CrpVitals): HeldVitals {
  const news = newBodyValues(held, told);
  const idle = isIdle(held, told) ? { ...held.idle, ...pick(told, BODY) } : held.idle;
  const times = { vitalsAt: Date.now(), vitalTimes: withTimes(held.vitalTimes, news) };
  return { ...held, ...pick(told, FACTS), ...news, idle, ...(hasBodyValues(news) && times) };
}
