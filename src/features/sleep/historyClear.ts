import { loadPrivacyConsent } from "@/features/consent/consentStore";
import { canApplySyncDomain } from "@/features/consent/gates";
import { pullBootstrap } from "@/features/sync/pull";
import { runWithoutSyncPush } from "@/features/sync/syncScope";
import {
  createSleepHistoryBoundary,
  duringSleepHistoryRestore,
  loadSleepHistoryBoundary,
  setSleepHistoryBoundary,
} from "./historyBoundary";
import { clearSleepNights, resetSleepNightsMemory } from "./nightStore";
import { clearSleepObservations, resetObservationsMemory } from "./observationStore";
import { reloadSleepConsumption } from "./sleepRecords";

/** Empties the phone's sleep history; the cloud keeps its copy, and older nights stay out until they are fetched again. */
export const clearLocalSleepHistory = (): Promise<void> =>
  runWithoutSyncPush(async () => {
    const previous = await loadSleepHistoryBoundary();
    if (!(await setSleepHistoryBoundary(createSleepHistoryBoundary()))) {
      await setSleepHistoryBoundary(previous);
      throw new Error("sleep history not cleared");
    }
    const cleared = [await clearSleepNights(), await clearSleepObservations()];
    if (cleared.includes(false)) {
      await setSleepHistoryBoundary(previous);
      resetSleepNightsMemory();
      resetObservationsMemory();
      await reloadSleepConsumption();
      throw new Error("sleep history not cleared");
    }
    await reloadSleepConsumption();
  });

/** Fetches the cloud's copy back; true when it came and the clear is forgotten. */
export async function resumeSleepHistoryCloudSync(): Promise<boolean> {
  const [, boundary] = await Promise.all([loadPrivacyConsent(), loadSleepHistoryBoundary()]);
  if (!boundary || !canApplySyncDomain("sleep_nights")) return false;
  try {
    return await duringSleepHistoryRestore(async () => {
      const isPulled = (await pullBootstrap()) && canApplySyncDomain("sleep_nights");
      return isPulled && setSleepHistoryBoundary(null);
    });
  } finally {
    // Without success the boundary stands again, and what was fetched must not show.
    if (await loadSleepHistoryBoundary()) resetSleepNightsMemory();
    await reloadSleepConsumption();
  }
}
