import type { HealthWearVitals } from "@/platform/healthwearModule.types";

const BODY = ["heartRate", "spo2", "hrv", "temperature", "respiratoryRate", "stress", "sbp", "dbp"] as const;
const FACTS = ["battery", "charging", "firmwareVersion"] as const;

export type BodyValues = Pick<HealthWearVitals, (typeof BODY)[number]>;

/** What is known of the linked band and its wearer. */
export interface HeldVitals extends HealthWearVitals {
  /** When the values were measured or last changed: the band tells what it holds again and again. */
  vitalsAt?: number;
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
  // One half of a blood pressure says nothing.
  const isPressure = news.some((name) => name === "sbp" || name === "dbp");
  return pick(told, isPressure ? [...news, "sbp", "dbp"] : news);
}

export const mergeVitals = (held: HeldVitals, told: HealthWearVitals, news: BodyValues): HeldVitals => ({
  ...held,
  ...pick(told, FACTS),
  ...(told.charging === false && { charging: false }),
  ...news,
  ...(hasBodyValues(news) && { vitalsAt: Date.now() }),
});
