/*
 * Ties the memories, the user's facts and the attributions to the app as one feature. Each of the
 * three sync domains pairs a collector with a check of the data's shape and a function that
 * applies it. The rest names the work that waits for a session, what a reset stops and clears, and
 * the page, whose code is imported on demand.
 */
import type { Feature } from "@/core/feature";
import { asRecord } from "@/core/read";
import { syncDerivedPatternMemories } from "./derivedMemories";
import {
  applyAttributionsFromSync,
  attributionMergeShape,
  getAttributionHistory,
  isAttributionHistory,
} from "./facts/attributionStore";
import { backfillFromLegacyStores, drainFactBackfill } from "./facts/factBackfill";
import { resetUserFactLedgerForAccountSwitch } from "./facts/userFactLedger";
import { applyUserFactsFromSync, getUserFactsForSync } from "./facts/userFactsSync";
import { applyMemoriesFromSync, getMemoriesForSync, loadMemoryStore } from "./memoryStore";

/**
 * Asks for no fields: `applyUserFactsFromSync` itself answers false to a record without a list of
 * facts.
 */
const isRecord = (data: unknown) => asRecord(data) !== undefined;

declare module "@/ui/pages" {
  interface Pages {
    memory: undefined;
  }
}

export const memory: Feature = {
  // These wait for the session: a new one ends what the memory has under way.
  afterSession: [backfillFromLegacyStores, syncDerivedPatternMemories],
  domains: {
    user_memory: {
      // The store is loaded here first, whereas `getUserFactsForSync` loads its own ledger.
      async collect() {
        await loadMemoryStore();
        return getMemoriesForSync();
      },
      accepts: isRecord,
      apply: applyMemoriesFromSync,
    },
    user_facts: { collect: getUserFactsForSync, accepts: isRecord, apply: applyUserFactsFromSync },
    attributions: {
      collect: getAttributionHistory,
      accepts: isAttributionHistory,
      shape: attributionMergeShape,
      apply: applyAttributionsFromSync,
    },
  },
  reset: { stop: drainFactBackfill, clear: resetUserFactLedgerForAccountSwitch },
  pages: { memory: () => import("./ui/VelmoMemoryScreen") },
};
