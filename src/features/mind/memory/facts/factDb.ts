import { momentAfter } from "@/core/time";
import { queryFacts } from "./factFilters";
import type { UserFact, UserFactDb } from "./types";

/** What lies behind the facts in memory. */
export interface FactStorage {
  load(): Promise<UserFact[]>;
  /** Each fact in the place of the one with its stable key; all of them or none. */
  write(facts: readonly UserFact[]): Promise<void>;
  clear(): Promise<void>;
}

const newestFirst = (a: UserFact, b: UserFact) =>
  a.observedAt === b.observedAt ? 0 : a.observedAt < b.observedAt ? 1 : -1;

/** Holds every fact in memory, one for each stable key, and shows a change once it is stored. */
export function createFactDb(storage: FactStorage, isDurable: boolean): UserFactDb {
  const facts = new Map<string, UserFact>();
  /** In the order of every query; sorted again only after a write. */
  let ordered: UserFact[] | undefined;

  function show(changed: readonly UserFact[]): void {
    ordered = undefined;
    for (const fact of changed) {
      if (facts.get(fact.stableKey)?.id !== fact.id) facts.delete(fact.stableKey);
      facts.set(fact.stableKey, fact);
    }
  }

  async function upsertMany(changed: readonly UserFact[]): Promise<void> {
    if (!changed.length) return;
    await storage.write(changed);
    show(changed);
  }

  return {
    isDurable,
    async init() {
      show(await storage.load());
    },
    upsert: (fact) => upsertMany([fact]),
    upsertMany,
    getByStableKey: (stableKey) => facts.get(stableKey),
    getAll: () => [...facts.values()],
    count: () => facts.size,
    query(query, now) {
      ordered ??= [...facts.values()].sort(newestFirst);
      return queryFacts(ordered, query, now);
    },
    async setAiEligible(stableKey, aiEligible) {
      const fact = facts.get(stableKey);
      if (!fact) return null;
      const now = momentAfter([fact.recordedAt, fact.aiDecidedAt]);
      const switched = { ...fact, aiEligible, aiDecidedAt: now, version: fact.version + 1, recordedAt: now };
      await upsertMany([switched]);
      return switched;
    },
    async reset() {
      await storage.clear();
      facts.clear();
      ordered = undefined;
    },
  };
}

/** A ledger in memory alone, where no database can be opened; its facts end with the app. */
export function createMemoryUserFactDb(): UserFactDb {
  const nothing = async () => undefined;
  return createFactDb({ load: async () => [], write: nothing, clear: nothing }, false);
}
