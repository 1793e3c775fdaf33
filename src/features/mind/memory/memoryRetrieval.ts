import { filterFactsForAi, isMemoryFact } from "./facts/factFilters";
import { queryUserFacts } from "./facts/ledgerState";
import type { FactDomain, UserFact } from "./facts/types";
import { isMemoryActive } from "./memoryAvailability";
import { getMemoriesSync } from "./memoryState";
import { findNearest } from "./sameMatter";
import type { MemoryEntry } from "./types";

const DOMAINS = [
  "preference",
  "commitment",
  "episode",
  "relationship",
  "concern",
  "behavior",
  "pattern",
] as const satisfies FactDomain[];
const OWN_KINDS = ["commitment", "episode", "relationship", "preference"] as const;
const DEFAULT_LIMIT = 6;
/** Even a common character may be all that a question shares with what it asks after: the limit sees to the rest. */
const LEAST_LIKENESS = 0.02;

interface RetrievalOptions {
  limit?: number;
}

/** Facts never change: each is shown as one memory, which is taken apart once. */
const shown = new WeakMap<UserFact, MemoryEntry>();

/** A fact as the prompts see it, among the memories; never stored. */
export function factToMemoryEntry(fact: UserFact): MemoryEntry {
  const entry = shown.get(fact) ?? {
    id: fact.id,
    kind: OWN_KINDS.find((kind) => kind === fact.domain) ?? "fact",
    text: fact.displayText,
    source: fact.source.type === "memory_explicit" ? "user" : "chat",
    salience: fact.salience,
    createdAt: fact.observedAt,
    stableKey: fact.stableKey,
  };
  shown.set(fact, entry);
  return entry;
}

/** The memories and facts that have to do with what the user said, best first. */
export function retrieveRelevantMemories(query: string, { limit = DEFAULT_LIMIT }: RetrievalOptions = {}) {
  const now = Date.now();
  const memories = getMemoriesSync().filter((entry) => isMemoryActive(entry, now));
  const facts = queryUserFacts({ domain: DOMAINS }).filter((fact) => !isMemoryFact(fact));
  const found = findNearest(query, [...memories, ...filterFactsForAi(facts).map(factToMemoryEntry)], LEAST_LIKENESS);
  return mergeMemoryRetrieval(
    [],
    found.map(({ item }) => item),
    limit,
  );
}

/** Joins two ranked lists; what stands in both, or says the same, is named once. */
export function mergeMemoryRetrieval(first: readonly MemoryEntry[], second: readonly MemoryEntry[], limit: number) {
  const taken = new Set<string>();
  const merged: MemoryEntry[] = [];
  for (const entry of [...first, ...second]) {
    if (merged.length >= limit) break;
    const marks = [`key:${entry.stableKey || entry.id}`, `text:${entry.text.trim().toLowerCase()}`];
    if (marks.some((mark) => taken.has(mark))) continue;
    for (const mark of marks) taken.add(mark);
    merged.push(entry);
  }
  return merged;
}
