import { isMemoryReadable } from "../memoryScope";
import type { UserFact, UserFactDb, UserFactQuery } from "./types";

/** The opened ledger. Only `userFactLedger` opens and closes it; this file stands apart so that all may read. */
let db: UserFactDb | undefined;

export const openedFactDb = (): UserFactDb | undefined => db;
export function setOpenedFactDb(next: UserFactDb | undefined): void {
  db = next;
}

const readable = () => (isMemoryReadable() ? db : undefined);

/** Every fact, archived ones included; none while the ledger is closed. */
export const getUserFactsSync = (): UserFact[] => readable()?.getAll() ?? [];
export const getUserFactByStableKey = (stableKey: string): UserFact | undefined =>
  readable()?.getByStableKey(stableKey);

/** Nothing may be used while nobody can say what the user keeps from the AI. */
export const mayAiUseFact = (stableKey: string): boolean =>
  readable() !== undefined && getUserFactByStableKey(stableKey)?.aiEligible !== false;

/** The facts that still hold, newest observation first, unless the query asks for more. */
export const queryUserFacts = (query: UserFactQuery = {}, now = Date.now()): UserFact[] =>
  readable()?.query(query, now) ?? [];
