import type { HealthWearVitals } from "@/platform/healthwearModule.types";
import { type VitalTimes, withTimes } from "../bridge/vitalTimes";

const BODY = ["heartRate", "spo2", "hrv", "temperature", "respiratoryRate", "stress", "sbp", "dbp"] as const;
const PRESSURE: readonly (keyof BodyValues)[] = ["sbp", "dbp"];
const FACTS = ["battery", "charging", "firmwareVersion"] as const;

export type BodyValues = Pick<HealthWearVitals, (typeof BODY)[number]>;

/** What is known of the linked band and its wearer. */
export interface HeldVitals extends HealthWearVitals {
  /** When the values were measured or last changed: the band tells what it holds again and again. */
  vitalsAt?: number;
  vitalTimes?: VitalTimes;
}

/** 0 is no value. */
const pick = (told: HealthWearVitals, names: readonly (keyof HealthWearVitals)[]): HealthWearVitals =>
  Object.fromEntries(names.flatMap((name) => (told[name] ? [[name, told[name]]] : [])));

export const measuredValues = (told: HealthWearVitals): BodyValues => pick(told, BODY);
export const hasBodyValues = (values: BodyValues): boolean => BODY.some((name) => values[name]);

/** The values that the band tells for the first time. On its charger it still tells those of its last wearer. */
export function newBodyValues(held: HeldVitals, told: HealthWearVitals): BodyValues {
  if (told.charging ?? held.charging) return {};
  const news = BODY.filter((name) => told[name] !== held[name]);
  const values = pick(
    told,
    news.filter((name) => !PRESSURE.includes(name)),
  );
  // One half of a blood pressure says nothing, and the first one that is heard may be weeks old.
  const isPressure = held.sbp !== undefined && news.some((name) => PRESSURE.includes(name));
  return isPressure ? { ...values, ...pick(told, PRESSURE) } : values;
}

export const mergeVitals = (held: HeldVitals, told: HealthWearVitals, news: BodyValues): HeldVitals => ({
  ...pick(told, PRESSURE),
  ...held,
  ...pick(told, FACTS),
  ...(told.charging === false && { charging: false }),
  ...news,
  ...(hasBodyValues(news) && { vitalsAt: Date.now(), vitalTimes: withTimes(held.vitalTimes, news) }),
});
