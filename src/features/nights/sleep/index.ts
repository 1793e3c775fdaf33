/*
 * Loads the sleep data in a fixed order and gathers what the rest of the app may use of it. The
 * steps of bootstrapSleepData run one after another, so one that fails rejects the whole and keeps
 * the later ones from running.
 */
import { loadSleepNights, purgeMigratedDemoNights } from "./nightStore";
import { loadObservations } from "./observationStore";
import { reloadSleepConsumption } from "./sleepRecords";

/** Loads the sleep data at the start and tells every screen. */
export async function bootstrapSleepData(): Promise<void> {
  await loadObservations();
  await loadSleepNights();
  // Needs the nights loaded first, and comes before the reload so that the demo ones are gone by
  // then.
  await purgeMigratedDemoNights();
  await reloadSleepConsumption();
}

export { buildConsumptionSleepState } from "./consumptionState";
export { buildSleepNightFromSensor, getLiveRingSleepNight, resolveDisplaySleepNight } from "./displayNight";
export { resolveHomeNightPresentation } from "./homeNight";
export * from "./ingest/bedReports";
export * from "./ingest/nights";
export { ingestDeviceSensorSnapshot } from "./ingest/readings";
export { getNightDateFromDate, legacyDateToNightDate } from "./nightDate";
export {
  getLastSleepNight,
  getRecentSleepNights,
  getSleepNight,
  getSleepNightsSync,
  loadSleepNights,
  purgeMigratedDemoNights,
} from "./nightStore";
export { synthesizeNight, synthesizeNightForDate } from "./nightSynthesizer";
export { loadObservations } from "./observationStore";
export { computeSleepScore } from "./sleepMinutes";
export {
  notifySleepDataUpdated,
  reloadSleepConsumption,
  sleepNightToRecord,
  subscribeSleepData,
  syncSleepHistoryFromNights,
} from "./sleepRecords";
