import type { CrpVitals } from "@/platform/crpModule.types";

const BODY = ["heartRate", "spo2", "hrv", "stress", "temperature"] as const;
const FACTS = ["battery", "charging", "wearing", "measured", "fromMonitor"] as const;

export type BodyValues = Pick<CrpVitals, (typeof BODY)[number]>;

/** What is known of the linked ring and its wearer. */
export interface HeldVitals extends CrpVitals {
  /** When the values were measured or last changed: the ring tells what it holds again and again. */
  vitalsAt?: number;
}

const pick = <Name extends keyof CrpVitals>(told: CrpVitals, names: readonly Name[]): Pick<CrpVitals, Name> =>
  Object.fromEntries(names.flatMap((name) => (told[name] == null ? [] : [[name, told[name]]]))) as never;

/** The values that the ring tells for the first time; 0 is none. Off the finger it still tells those of its last wearer. */
export function newBodyValues(held: HeldVitals, told: CrpVitals): BodyValues {
  const names = BODY.filter((name) => told[name]);
  const isNews = told.measured || (told.wearing !== false && names.some((name) => told[name] !== held[name]));
  return isNews ? pick(told, names) : {};
}

export const hasBodyValues = (values: BodyValues): boolean => BODY.some((name) => values[name]);

export function mergeVitals(held: HeldVitals, told: CrpVitals): HeldVitals {
  const news = newBodyValues(held, told);
  return { ...held, ...pick(told, FACTS), ...news, ...(hasBodyValues(news) && { vitalsAt: Date.now() }) };
}
