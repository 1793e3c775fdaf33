import { toSimplified } from "@/core/simplified";
import { DAY_MS } from "@/core/time";
import { isMemoryActive } from "./memoryAvailability";
import {
  addition,
  aiSwitch,
  deliverNotes,
  followUpsDone,
  type MemoryInput,
  removal,
  retirement,
  rewording,
} from "./memoryChanges";
import { timeOf } from "./memoryEntry";
import { assertMemoryScope, captureMemoryScope, createScopedValue } from "./memoryScope";
import { getMemoriesSync } from "./memoryState";
import { loadMemoryStore, writeMemories } from "./memoryStore";
import type { MemoryEntry } from "./types";

export { isMemoryActive, isMemoryAvailableForAi } from "./memoryAvailability";

const NOTE_SALIENCE = 0.65;
const FOLLOW_UP_WINDOW_MS = 14 * DAY_MS;

/** Answers the memory as it stands now; saying the same again adds none. */
export const addMemory = (input: MemoryInput, scope?: number): Promise<MemoryEntry> =>
  writeMemories(addition(input), { scope });

export const upsertMemoryByKey = (stableKey: string, input: MemoryInput, scope?: number): Promise<MemoryEntry> =>
  addMemory({ ...input, stableKey }, scope);

export async function addPendingNoteMemory(text: string): Promise<void> {
  if (text.trim()) await addMemory({ text, kind: "note", source: "note", salience: NOTE_SALIENCE, pending: true });
}

/** Delivers the waiting notes; they stay as memories. */
export const consumePendingNotes = (): Promise<string[]> => writeMemories(deliverNotes);
export const updateMemoryText = (id: string, text: string): Promise<boolean> => writeMemories(rewording(id, text));

/** The memory that was deleted last, and when: who did it by mistake wants it back. */
export const lastForgotten = createScopedValue<{ text: string; at: number } | undefined>(undefined);

export async function deleteMemory(id: string): Promise<boolean> {
  const memory = getMemoriesSync().find((entry) => entry.id === id);
  const isRemoved = await writeMemories(removal((entry) => entry.id === id));
  if (isRemoved && memory) lastForgotten.set({ text: memory.text, at: Date.now() });
  return isRemoved;
}

export async function clearAllMemories({ keepPending = false } = {}): Promise<void> {
  await writeMemories(removal(({ pending }) => !(keepPending && pending), true));
}

export const setMemoryAiEligible = (identity: string, isOn: boolean, scope?: number): Promise<boolean> =>
  writeMemories(aiSwitch(identity, isOn), { scope });
export const markFollowUpDone = (ids: readonly string[]): Promise<void> => writeMemories(followUpsDone(ids));

/** Retires the derived memories of a family that no longer hold. */
export const pruneDerivedMemories = (prefix: string, kept: ReadonlySet<string>, scope?: number): Promise<void> =>
  writeMemories(retirement(prefix, kept), { scope });

/** The memories that a request to forget may mean: those of exactly this text, else those that contain it. */
export function findMemoriesToForget(query: string): MemoryEntry[] {
  const plain = (text: string) => toSimplified(text).toLowerCase();
  const wanted = plain(query.trim());
  // "last" stands for a request that names nothing.
  if (!wanted || query === "last") return [];
  const candidates = getMemoriesSync().filter(({ pending }) => !pending);
  const exact = candidates.filter(({ text }) => plain(text) === wanted);
  return exact.length ? exact : candidates.filter(({ text }) => plain(text).includes(wanted));
}

/** Forgets the one memory that is meant; none when it could be several. */
export async function forgetMatchingMemory(query: string): Promise<MemoryEntry | null> {
  const scope = captureMemoryScope();
  await loadMemoryStore();
  assertMemoryScope(scope);
  const [match, ...others] = findMemoriesToForget(query);
  if (!match || others.length) return null;
  const isRemoved = await writeMemories(
    removal(({ id }) => id === match.id),
    { scope },
  );
  if (isRemoved) lastForgotten.set({ text: match.text, at: Date.now() });
  return isRemoved ? match : null;
}

export const getPendingNotesSync = (): MemoryEntry[] => getMemoriesSync().filter(({ pending }) => pending);

/** What the companion may ask after now, the earliest first. */
export function getDueFollowUpMemories(): MemoryEntry[] {
  const now = Date.now();
  const isDue = (entry: MemoryEntry) => {
    const at = timeOf(entry.followUpAt);
    return !entry.followUpDone && at > now - FOLLOW_UP_WINDOW_MS && at <= now && isMemoryActive(entry, now);
  };
  return getMemoriesSync()
    .filter(isDue)
    .sort((a, b) => timeOf(a.followUpAt) - timeOf(b.followUpAt));
}

/** Newest first. */
export const listMemoriesForUi = (memories = getMemoriesSync()): MemoryEntry[] =>
  [...memories].sort((a, b) => timeOf(b.createdAt) - timeOf(a.createdAt));

export const countStoredMemories = (): number => getMemoriesSync().filter(({ pending }) => !pending).length;
