/*
 * Clears, counts and exports the health data that the measurement store, the ECG store and the
 * exported files hold between them. Deleting goes through all three at once and then starts a
 * sync, while an export reads the summaries and, on request, the waves.
 */
import { pushDomain } from "@/features/user/sync/push";
import { clearEcgSessions, getEcgHistory, getEcgSession, getEcgSummariesForSync } from "./ecgStore";
import { dropHealthExports } from "./exportFiles";
import { clearMeasurements, countMeasurements, getMeasureSummariesForSync } from "./measureStore";
import type { EcgSession, MeasureSession } from "./types";

/** Answers whether everything is gone for good, exported files included. The account's other phones and the cloud follow at once. */
export async function clearAllLocalHealthData(): Promise<boolean> {
  // A failed removal of files is turned into false, so that it neither rejects the whole nor keeps
  // the two pushes below from starting.
  const cleared = await Promise.all([
    clearMeasurements(),
    clearEcgSessions(),
    dropHealthExports().then(
      () => true,
      () => false,
    ),
  ]);
  void pushDomain("health_measure_summaries");
  void pushDomain("ecg_summaries");
  return cleared.every(Boolean);
}

export async function countHealthRecords(): Promise<{ measurements: number; ecgs: number }> {
  const [measurements, { length: ecgs }] = await Promise.all([countMeasurements(), getEcgHistory()]);
  return { measurements, ecgs };
}

export interface HealthExportBundle {
  exportedAt: string;
  version: 1;
  measureSessions: MeasureSession[];
  ecgSummaries: EcgSession[];
  /** Samples by session. */
  ecgWaves?: Record<string, number[]>;
}

async function readWaves(): Promise<Record<string, number[]>> {
  const waves: Record<string, number[]> = {};
  // Turned round, so that the waves stand oldest first. Sessions are read one after another, and
  // one without samples gets no entry.
  for (const { id } of (await getEcgHistory()).reverse()) {
    const { samples = [] } = (await getEcgSession(id)) ?? {};
    if (samples.length) waves[id] = samples;
  }
  return waves;
}

export const buildHealthExportBundle = async (includesWaves: boolean): Promise<HealthExportBundle> => ({
  exportedAt: new Date().toISOString(),
  version: 1,
  measureSessions: await getMeasureSummariesForSync(),
  ecgSummaries: await getEcgSummariesForSync(),
  ...(includesWaves && { ecgWaves: await readWaves() }),
});
