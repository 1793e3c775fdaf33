import { isAccountDataResetting } from "@/core/accountReset";
import { withTimeLimit } from "@/core/async";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { canApplySyncDomain } from "@/features/user/consent/gates";
import { pullBootstrap } from "@/features/user/sync/pull";
import { pushDomain } from "@/features/user/sync/push";
import { runWithoutSyncPush } from "@/features/user/sync/syncScope";
import {
  getLocalVersion,
  isUnjoined,
  isUnsent,
  loadUnsentDomains,
  markUnjoined,
} from "@/features/user/sync/syncStorage";
import { kv } from "@/platform/kv";
import {
  createSleepHistoryBoundary,
  duringSleepHistoryRestore,
  LOCAL_SLEEP_HISTORY_BOUNDARY_KEY,
  loadSleepHistoryBoundary,
  resetSleepHistoryBoundaryMemory,
  setSleepHistoryBoundary,
} from "./historyBoundary";
import { drainSleepNightPersistence, dropClearedNights, resetSleepNightsMemory, SLEEP_NIGHTS_KEY } from "./nightStore";
import { drainSleepObservationPersistence, resetObservationsMemory, SLEEP_OBSERVATIONS_KEY } from "./observationStore";
import { reloadSleepConsumption } from "./sleepRecords";

const LAST_PUSH_LIMIT_MS = 4000;

/** How much of the phone's history the cloud could give back. What it still lacks is sent first, where that may be. */
export async function findCloudCopy(): Promise<"whole" | "part" | "none"> {
  const waiting = await loadUnsentDomains();
  if (waiting.includes("sleep_nights")) {
    await withTimeLimit(pushDomain("sleep_nights"), LAST_PUSH_LIMIT_MS).catch(() => undefined);
  }
  if (!(await getLocalVersion("sleep_nights"))) return "none";
  return isUnsent("sleep_nights") || isUnjoined("sleep_nights") ? "part" : "whole";
}

/** Empties the phone's sleep history; the cloud keeps its copy, and older nights stay out until they are fetched again. */
export const clearLocalSleepHistory = (): Promise<void> =>
  runWithoutSyncPush(async () => {
    await Promise.all([drainSleepNightPersistence(), drainSleepObservationPersistence()]);
    if (isAccountDataResetting()) throw new Error("sleep history not cleared");
    // All goes in one write: a phone that dies meanwhile has cleared all of it or nothing.
    await kv.multiSet([
      [SLEEP_NIGHTS_KEY, "[]"],
      [SLEEP_OBSERVATIONS_KEY, "[]"],
      [LOCAL_SLEEP_HISTORY_BOUNDARY_KEY, JSON.stringify(createSleepHistoryBoundary())],
    ]);
    resetSleepHistoryBoundaryMemory();
    resetSleepNightsMemory();
    resetObservationsMemory();
    await reloadSleepConsumption();
  });

/** Fetches the cloud's copy back; true when it came and the clear is forgotten. */
export async function resumeSleepHistoryCloudSync(): Promise<boolean> {
  const [, boundary] = await Promise.all([loadPrivacyConsent(), loadSleepHistoryBoundary()]);
  if (!boundary || !canApplySyncDomain("sleep_nights")) return false;
  // Nothing goes over the cloud's copy before that has come in whole.
  if (!(await markUnjoined("sleep_nights"))) return false;
  try {
    return await duringSleepHistoryRestore(async () => {
      const isPulled = (await pullBootstrap()) && canApplySyncDomain("sleep_nights");
      return isPulled && !isUnjoined("sleep_nights") && setSleepHistoryBoundary(null);
    });
  } finally {
    // Without success the boundary stands again, and what was fetched must not show.
    if (await loadSleepHistoryBoundary()) await dropClearedNights();
    await reloadSleepConsumption();
  }
}
