/*
 * Holds the fixed list of fact keys with their value type, lifetime and defaults, and checks
 * inputs against it. When a fact is built, its key is looked up first and the definition found is
 * then used to validate the value. Both checks throw, so an unknown key or a wrong type ends the
 * build before there is a fact.
 */
import type { FactDomain, FactValueType } from "./types";

export interface FactKeyDefinition {
  key: string;
  domain: FactDomain;
  valueType: FactValueType;
  /**
   * Used only when the input names no unit of its own, as is ttlDays.
   */
  unit?: string;
  /** How many days the fact holds, counted from the observation; without it the fact never expires. */
  ttlDays?: number;
  /**
   * The last resort: a stored fact's switch comes first, then the input's.
   */
  defaultAiEligible: boolean;
  /**
   * Taken when the input brings no salience; the rows stay between 0 and 1.
   */
  defaultSalience: number;
}

type Options = Pick<FactKeyDefinition, "unit" | "ttlDays">;

/**
 * The key is made of domain and name, so the two can't disagree: "behavior" and "nap.minutes" give
 * "behavior.nap.minutes". Options left out leave no unit or ttlDays property at all.
 */
const row = (
  domain: FactDomain,
  name: string,
  valueType: FactValueType,
  defaultSalience: number,
  options: Options = {},
): FactKeyDefinition => ({
  key: `${domain}.${name}`,
  domain,
  valueType,
  ...options,
  defaultAiEligible: true,
  defaultSalience,
});

/** Every key that a fact may have. */
const REGISTRY: readonly FactKeyDefinition[] = [
  row("identity", "nickname", "string", 0.7),
  row("identity", "age_range", "string", 0.4),
  row("identity", "gender", "string", 0.3),
  row("concern", "main", "string", 0.85),
  row("concern", "bedtime_mood", "string", 0.75),
  row("concern", "sleep_type", "string", 0.6),
  row("sleep", "last_night.duration_min", "number", 0.9, { unit: "min", ttlDays: 90 }),
  row("sleep", "last_night.latency_min", "number", 0.85, { unit: "min", ttlDays: 90 }),
  row("sleep", "last_night.score", "number", 0.7, { ttlDays: 90 }),
  row("vitals", "night.hr_avg", "number", 0.65, { unit: "bpm", ttlDays: 90 }),
  row("behavior", "nap.minutes", "number", 0.8, { unit: "min", ttlDays: 30 }),
  row("behavior", "caffeine.after_14", "boolean", 0.8, { ttlDays: 30 }),
  row("behavior", "stress.level", "number", 0.75, { ttlDays: 30 }),
  row("behavior", "stress.mention", "string", 0.7, { ttlDays: 30 }),
  row("behavior", "attribution.tag", "string", 0.55, { ttlDays: 30 }),
  row("preference", "memory.item", "string", 0.75),
  row("commitment", "memory.item", "string", 0.8),
  row("episode", "memory.item", "string", 0.65, { ttlDays: 90 }),
  row("relationship", "memory.item", "string", 0.7),
  row("pattern", "correlation.headline", "string", 0.6, { ttlDays: 90 }),
  row("preference", "companion.style", "string", 0.8),
  row("preference", "personality.tone", "string", 0.65),
  row("constraint", "sleep.subjective_estimated", "boolean", 0.5, { ttlDays: 90 }),
];

/**
 * Keys must be unique in the list, as a later row would silently take the place of an earlier one
 * here.
 */
const byKey = new Map(REGISTRY.map((definition) => [definition.key, definition]));

export const getFactKeyDefinition = (key: string): FactKeyDefinition | undefined => byKey.get(key);
export const listRegisteredFactKeys = (): string[] => REGISTRY.map(({ key }) => key);

/**
 * For callers that can't go on without a definition; getFactKeyDefinition answers undefined
 * instead.
 */
export function assertRegisteredFactKey(key: string): FactKeyDefinition {
  const definition = byKey.get(key);
  if (!definition) throw new Error(`UserFact key not registered: ${key}`);
  return definition;
}

/**
 * What fits no other type falls through to "string", null and undefined included. NaN and Infinity
 * do so too, and therefore fail for a key that expects a number. Arrays count as "json".
 */
export function inferValueType(value: unknown): FactValueType {
  if (typeof value === "number" && Number.isFinite(value)) return "number";
  if (typeof value === "boolean") return "boolean";
  return typeof value === "object" && value !== null ? "json" : "string";
}

/**
 * Compares the type alone; ranges aren't checked, so a stress level of 50 would pass.
 */
export function validateFactValue({ key, valueType }: FactKeyDefinition, value: unknown): void {
  const inferred = inferValueType(value);
  if (inferred === valueType) return;
  throw new Error(`UserFact value type mismatch for ${key}: expected ${valueType}, got ${inferred}`);
}
