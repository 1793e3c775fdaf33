import type { UserFactInput } from "./facts/types";
import { archiveProjectedFacts, projectMemoryFact } from "./facts/userFactLedger";
import { memoryIdentity } from "./memoryEntry";
import { captureMemoryScope } from "./memoryScope";
import { getMemoryForFact } from "./memoryState";
import type { MemoryEntry, MemoryKind, MemorySource, MemoryState } from "./types";

/** Kinds with a fact domain of their own; all others are preferences. */
const DOMAINS: Partial<Record<MemoryKind, UserFactInput["domain"]>> = {
  commitment: "commitment",
  episode: "episode",
  relationship: "relationship",
};
const LABELS: Partial<Record<MemorySource, string>> = { user: "你让我记住的", chat: "对话提炼" };

function factOf(memory: MemoryEntry): UserFactInput {
  const { id, kind, source, text, salience, createdAt, aiEligible } = memory;
  const domain = DOMAINS[kind] ?? "preference";
  const isTold = source === "user";
  return {
    domain,
    key: `${domain}.memory.item`,
    value: text,
    observedAt: (kind === "pattern" && memory.updatedAt) || createdAt,
    aiEligible,
    stableKey: memoryIdentity(memory),
    displayText: text,
    confidence: isTold ? "high" : "medium",
    salience,
    source: {
      type: isTold ? "memory_explicit" : "memory_inferred",
      refType: "memory",
      refId: id,
      label: LABELS[source] ?? "Velmo整理",
    },
  };
}

/** Shows a memory among the facts. A note that still waits is none, and an older version is no longer one. */
export async function emitFactFromMemory(memory: MemoryEntry, scope = captureMemoryScope()): Promise<void> {
  if (memory.pending || getMemoryForFact(memoryIdentity(memory)) !== memory) return;
  await projectMemoryFact(factOf(memory), scope);
}

export const archiveMemoryFacts = archiveProjectedFacts;

/** Brings the facts in line with what one write has changed in the memories. */
export async function reconcileMemoryFacts(previous: MemoryState, next: MemoryState, scope: number): Promise<void> {
  const active = next.entries.filter(({ inactive }) => !inactive);
  const kept = new Set(active.map(memoryIdentity));
  const known = new Set(previous.deletedIds);
  const gone = [
    ...next.deletedIds.filter((identity) => !known.has(identity)),
    ...previous.entries.map(memoryIdentity).filter((identity) => !kept.has(identity)),
  ];
  if (gone.length) await archiveMemoryFacts(gone, scope);
  const unchanged = new Set(previous.entries);
  for (const memory of active) if (!unchanged.has(memory)) await emitFactFromMemory(memory, scope);
}
