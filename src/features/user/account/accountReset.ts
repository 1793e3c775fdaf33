/*
 * Takes an account's data off the phone. A reset closes the insight scope, sets the skip-push
 * marker and then works inside the sync-less wrapper: "stop" steps first, then draining the
 * stores, "clear" steps, removal of the keys and forgetting what is in memory. The steps and the
 * wrapper come in through setResetSteps; until that is called there are no steps and the wrapper
 * just runs its task.
 */
import { beginAccountDataReset } from "@/core/accountReset";
import type { ResetPhase } from "@/core/feature";
import { createLog } from "@/core/log";
import { SET_ASIDE } from "@/core/storedState";
import { findStores, type RegisteredStore, registeredStores } from "@/core/storeRegistry";
import { kv } from "@/platform/kv";
import { isAccountScopedStorageKey, isProtectedAccountStorageKey, KNOWN_ACCOUNT_KEYS } from "./accountKeys";
import { removeDeletedOwners } from "./deletedOwners";
import { closeSleepInsightScope } from "./insightScope";
import { markSkipSyncPushAfterAccountReset } from "./markers";

const log = createLog("account-isolation");

interface ResetStep {
  name: string;
  phase: ResetPhase;
  run(): Promise<unknown> | unknown;
}

/** The features' own steps, beyond their stores, which register themselves. */
let steps: readonly ResetStep[] = [];
let withoutSync = <T>(task: () => Promise<T>): Promise<T> => task();

export function setResetSteps(table: readonly ResetStep[], runWithoutSync: typeof withoutSync): void {
  steps = table;
  withoutSync = runWithoutSync;
}

const followsAccount = ({ follows }: Pick<RegisteredStore, "follows">) => follows === "account";
const accountStores = () => registeredStores().filter(followsAccount);

async function runPhase(phase: ResetPhase): Promise<void> {
  // One after another in table order; a step that throws ends the phase and with it this attempt
  // at the reset.
  for (const step of steps) if (step.phase === phase) await step.run();
}

export async function clearAccountScopedAsyncStorage(): Promise<string[]> {
  const registered = (await findStores(followsAccount)).flatMap(({ key }) => [key, key + SET_ASIDE]);
  const listed = (await kv.getAllKeys()).filter(isAccountScopedStorageKey);
  // The set joins keys named by several sources. The protection filter comes after it, so it also
  // overrules known and registered keys.
  const keys = new Set([...listed, ...KNOWN_ACCOUNT_KEYS, ...registered]);
  const removed = [...keys].filter((key) => !isProtectedAccountStorageKey(key));
  await kv.multiRemove(removed);
  return removed;
}

async function forgetEverything(): Promise<void> {
  for (const store of accountStores()) store.forget();
  for (const step of steps) {
    if (step.phase !== "forget") continue;
    // A step that throws is only logged here, so the later ones still run and the reset goes on to
    // the deleted owners.
    try {
      await step.run();
    } catch (failure) {
      log.warn("memory reset skipped", step.name, failure);
    }
  }
}

/** Writes under way must land before the keys go, or they would bring the former account back. */
async function clearPhone(): Promise<void> {
  await Promise.all(accountStores().map((store) => store.drain()));
  await runPhase("clear");
  await clearAccountScopedAsyncStorage();
  await forgetEverything();
  await removeDeletedOwners();
}

/** Removes the former account from the phone; false when something of it may be left. */
export async function resetLocalAccountData(): Promise<boolean> {
  closeSleepInsightScope();
  markSkipSyncPushAfterAccountReset();
  const release = beginAccountDataReset();
  try {
    return await withoutSync(async () => {
      try {
        await runPhase("stop");
        await clearPhone();
        return true;
      } catch (failure) {
        log.warn("reset failed", failure);
      }
      // The second try runs all of clearPhone again from its start, but not the "stop" steps.
      try {
        await clearPhone();
        return true;
      } catch (failure) {
        log.warn("second reset failed", failure);
        return false;
      }
    });
  } finally {
    release();
  }
}
