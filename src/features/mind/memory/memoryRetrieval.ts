import { filterFactsForAi, isMemoryFact } from "./facts/factFilters";
import { queryUserFacts } from "./facts/ledgerState";
import type { FactDomain, UserFact } from "./facts/types";
import { isMemoryActive } from "./memoryAvailability";
import { timeOf } from "./memoryEntry";
import { MAX_ACTIVE_MEMORIES } from "./memoryMerge";
import { getMemoriesSync } from "./memoryState";
import { memoryTokenOverlap, tokenizeForMemory } from "./memoryTokens";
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
const LEAST_SCORE = 0.05;
const DEFAULT_LIMIT = 6;

interface RetrievalOptions {
  limit?: number;
}

/** Memories and facts never change, so each text is taken apart once. */
const tokens = new WeakMap<MemoryEntry | UserFact, string[]>();

function tokensOf(item: MemoryEntry | UserFact): string[] {
  const known = tokens.get(item);
  if (known) return known;
  const found = tokenizeForMemory("displayText" in item ? item.displayText : item.text);
  tokens.set(item, found);
  return found;
}

/** A fact as the prompts see it, among the memories; never stored. */
export function factToMemoryEntry(fact: UserFact): MemoryEntry {
  const entry: MemoryEntry = {
    id: fact.id,
    kind: OWN_KINDS.find((kind) => kind === fact.domain) ?? "fact",
    text: fact.displayText,
    source: fact.source.type === "memory_explicit" ? "user" : "chat",
    salience: fact.salience,
    createdAt: fact.observedAt,
    stableKey: fact.stableKey,
  };
  tokens.set(entry, tokensOf(fact));
  return entry;
}

export function retrieveRelevantFactsAsMemories(query: string, { limit = DEFAULT_LIMIT }: RetrievalOptions = {}) {
  const wanted = tokenizeForMemory(query);
  if (!wanted.length) return [];
  const facts = queryUserFacts({ domain: DOMAINS }).filter((fact) => !isMemoryFact(fact));
  const scored = filterFactsForAi(facts).flatMap((fact) => {
    const overlap = memoryTokenOverlap(wanted, tokensOf(fact));
    const score = overlap && overlap + 0.1 * fact.salience;
    return score > LEAST_SCORE ? [{ fact, score }] : [];
  });
  scored.sort((a, b) => b.score - a.score);
  return scored.slice(0, limit).map(({ fact }) => factToMemoryEntry(fact));
}

/** The memories and facts that have to do with what the user said, best first. */
export function retrieveRelevantMemories(query: string, { limit = DEFAULT_LIMIT }: RetrievalOptions = {}) {
  const wanted = tokenizeForMemory(query);
  if (!wanted.length || limit < 1) return [];
  const now = Date.now();
  const memories = getMemoriesSync().filter((entry) => isMemoryActive(entry, now));
  const ranked = [...memories, ...retrieveRelevantFactsAsMemories(query, { limit: MAX_ACTIVE_MEMORIES })]
    .map((entry) => ({ entry, overlap: memoryTokenOverlap(wanted, tokensOf(entry)) }))
    .filter(({ overlap }) => overlap > 0)
    .sort(
      (a, b) =>
        b.overlap - a.overlap ||
        b.entry.salience - a.entry.salience ||
        timeOf(b.entry.createdAt) - timeOf(a.entry.createdAt),
    );
  return mergeMemoryRetrieval(
    [],
    ranked.map(({ entry }) => entry),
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
