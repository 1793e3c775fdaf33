import type { QelNumbers } from "./viewFields";

const SIDES = [
  ["personL", "heartL", "breathL"],
  ["personR", "heartR", "breathR"],
] as const;

/** By serial number: the last rates of each occupied side. */
const held = new Map<string, QelNumbers>();

export const qelIbPersonOccupied = (code: unknown): boolean => code === 1 || code === true;

const isRate = (value: number | undefined) => value !== undefined && value > 0;

/**
 * A mattress sends 0 between two good measurements: whoever goes on lying there keeps his last rates, and takes them with
 * him when he gets up.
 */
export function stabilizeIbVitals(numbers: QelNumbers, sn: string): QelNumbers {
  if (!sn) return numbers;
  const known = held.get(sn) ?? {};
  const rates = SIDES.flatMap(([person, ...names]) =>
    names.map((name) => {
      const isThere = qelIbPersonOccupied(numbers[person]);
      return [name, isThere ? [numbers[name], known[name]].find(isRate) : undefined] as const;
    }),
  );
  const kept = Object.fromEntries(rates);
  held.set(sn, kept);
  return { ...numbers, ...kept };
}

/** At an account's end: the next user's bed must not begin with the rates of this one. */
export const forgetHeldVitals = (): void => held.clear();
