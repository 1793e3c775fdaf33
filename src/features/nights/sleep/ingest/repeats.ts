import { getSleepHistoryClearBoundary } from "../historyBoundary";
import { areSleepNightsSaved, getSleepNight, loadSleepNights } from "../nightStore";
import { areObservationsSaved, loadObservations } from "../observationStore";
import type { SleepObservation } from "../types";

/** Snoring alone tells no beginning of a night: after a clear of the history none is made of it. */
const isBuilt = ({ nightDate, type }: SleepObservation): boolean =>
  getSleepNight(nightDate) !== null || (type === "snore" && getSleepHistoryClearBoundary() !== null);

/**
 * True when the observation of this key tells the same and its night is built: devices repeat themselves with every
 * reading. What a full phone could not write is tried again here, and counts as new until it is stored.
 */
export async function isToldAlready(key: string, isSame: (known: SleepObservation) => boolean): Promise<boolean> {
  const known = (await loadObservations()).find(({ id }) => id === key);
  if (!known || !isSame(known)) return false;
  await loadSleepNights();
  return isBuilt(known) && (await areObservationsSaved()) && (await areSleepNightsSaved());
}
