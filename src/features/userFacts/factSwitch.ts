import { setMemoryAiEligible } from "@/features/memory/memoryOperations";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/memory/memoryScope";
import { scheduleSyncPush } from "@/features/sync/syncService";
import { getUserFactByStableKey } from "./ledgerState";
import type { UserFact } from "./types";
import { switchFactForAi } from "./userFactLedger";

/**
 * Lets the AI use a fact or not; null when there is no such fact. The switch of a memory's fact is the memory's own:
 * its store writes the fact, so this must not hold the ledger meanwhile.
 */
export async function setUserFactAiEligible(stableKey: string, enabled: boolean): Promise<UserFact | null> {
  const scope = captureMemoryScope();
  if (stableKey.startsWith("memory.") && (await setMemoryAiEligible(stableKey, enabled, scope))) {
    return getUserFactByStableKey(stableKey) ?? null;
  }
  const fact = await switchFactForAi(stableKey, enabled, scope);
  if (fact && isMemoryScopeCurrent(scope)) scheduleSyncPush("user_facts");
  return fact;
}
