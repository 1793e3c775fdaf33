import { MINUTE_MS } from "@/core/time";
import type { QelNumbers } from "./viewFields";

/** After so long without a look at the bed nobody knows who has lain there since. */
const LONGEST_GAP_MS = 5 * MINUTE_MS;

const SIDES = [
  ["personL", "heartL", "breathL"],
  ["personR", "heartR", "breathR"],
] as const;

/** By serial number: the last rates of each occupied side, and when the bed was last looked at. */
const held = new Map<string, { rates: QelNumbers; at: number }>();

export const qelIbPersonOccupied = (code: unknown): boolean => code === 1 || code === true;

const isRate = (value: number | undefined) => value !== undefined && value > 0;

/**
 * A mattress sends 0 between two good measurements: whoever goes on lying there keeps his last rates, and takes them with
 * him when he gets up.
 */
export function stabilizeIbVitals(numbers: QelNumbers, sn: string): QelNumbers {
  if (!sn) return numbers;
  const now = Date.now();
  const { rates: last = {}, at = now } = held.get(sn) ?? {};
  const known = Math.abs(now - at) <= LONGEST_GAP_MS ? last : {};
  const rates = SIDES.flatMap(([person, ...names]) =>
    names.map((name) => {
      const isThere = qelIbPersonOccupied(numbers[person]);
      return [name, isThere ? [numbers[name], known[name]].find(isRate) : undefined] as const;
    }),
  );
  const kept = Object.fromEntries(rates);
  held.set(sn, { rates: kept, at: now });
  return { ...numbers, ...kept };
}

/** At an account's end: the next user's bed must not begin with the rates of this one. */
export const forgetHeldVitals = (): void => held.clear();
