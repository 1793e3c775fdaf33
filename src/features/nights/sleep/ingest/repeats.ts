import { areSleepNightsSaved, getSleepNight, loadSleepNights } from "../nightStore";
import { areObservationsSaved, loadObservations } from "../observationStore";
import type { SleepObservation } from "../types";

/**
 * True when the observation of this key tells the same and its night is built: devices repeat themselves with every
 * reading. What a full phone could not write is tried again here, and counts as new until it is stored.
 */
export async function isToldAlready(key: string, isSame: (known: SleepObservation) => boolean): Promise<boolean> {
  const known = (await loadObservations()).find(({ id }) => id === key);
  if (!known || !isSame(known)) return false;
  await loadSleepNights();
  return getSleepNight(known.nightDate) !== null && (await areObservationsSaved()) && (await areSleepNightsSaved());
}
