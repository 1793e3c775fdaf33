import { createEmitter } from "@/core/emitter";
import { getSleepHistoryClearBoundary } from "@/features/nights/sleep/historyBoundary";
import { isMemoryOfClearedNights } from "./clearedNights";
import { memoryIdentity, timeOf } from "./memoryEntry";
import { isMemoryReadable } from "./memoryScope";
import type { MemoryEntry, MemoryState } from "./types";

/** The memories as they were last stored. Only the store replaces them; this file stands apart so that all may read. */
let state: MemoryState = emptyMemoryState();
let contextCutoff = 0;
let active: readonly MemoryEntry[] = [];
/** The memories that don't rest, and under which clear of the nights that was found. */
let awake: { entries: readonly MemoryEntry[]; clear: unknown } | undefined;
const NONE: readonly MemoryEntry[] = [];
const shown = createEmitter();
export const subscribeMemories = shown.subscribe;
let byIdentity = new Map<string, MemoryEntry>();

export function emptyMemoryState(): MemoryState {
  return { entries: [], deletedIds: [] };
}

export function showMemoryState(next: MemoryState): void {
  // A clock that ran ahead has noted a moment to come: until then nothing that is said would count.
  if (next.contextCutoffAt !== state.contextCutoffAt)
    contextCutoff = Math.min(timeOf(next.contextCutoffAt), Date.now());
  state = next;
  active = next.entries.filter(({ inactive }) => !inactive);
  awake = undefined;
  byIdentity = new Map(active.map((entry) => [memoryIdentity(entry), entry]));
  shown.emit();
}

/** The whole state, with retired and deleted memories; not to be changed. */
export const getMemoriesForSync = (): MemoryState => state;
export function getMemoriesSync(): readonly MemoryEntry[] {
  if (!isMemoryReadable()) return NONE;
  const clear = getSleepHistoryClearBoundary();
  if (!awake || awake.clear !== clear) {
    awake = { entries: clear ? active.filter((entry) => !isMemoryOfClearedNights(entry)) : active, clear };
  }
  return awake.entries;
}
export const getMemoryForFact = (identity: string): MemoryEntry | undefined =>
  isMemoryReadable() ? byIdentity.get(identity) : undefined;

/** Epoch milliseconds; 0 when nothing was ever taken back. */
export const getMemoryContextCutoff = (): number => contextCutoff;
