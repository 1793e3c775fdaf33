import { setMemoryAiEligible } from "../memoryOperations";
import { captureMemoryScope } from "../memoryScope";
import { storeForAllPhones } from "./emitUserFacts";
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
  return storeForAllPhones(() => switchFactForAi(stableKey, enabled, scope));
}
