import { createSerialQueue } from "@/core/async";
import { createLog } from "@/core/log";
import { parseJson } from "@/core/read";
import { registerStore, storeWatcher } from "@/core/storeRegistry";
import type { ShownStore } from "@/core/useStored";
import { loadSleepHistoryBoundary } from "@/features/nights/sleep/historyBoundary";
import { kv } from "@/platform/kv";
import { decodeMemoryState } from "./memoryEntry";
import { reconcileMemoryFacts } from "./memoryFacts";
import { mergeStates } from "./memoryMerge";
import { assertMemoryScope, captureMemoryScope } from "./memoryScope";
import {
  emptyMemoryState,
  getMemoriesForSync,
  getMemoriesSync,
  showMemoryState,
  subscribeMemories,
} from "./memoryState";
import type { MemoryEntry, MemoryState } from "./types";

export { memoryIdentity } from "./memoryEntry";
export { getMemoriesForSync, getMemoriesSync, getMemoryContextCutoff, getMemoryForFact } from "./memoryState";

const KEY = "@velmo_user_memory";
const DOMAIN = "user_memory";
const log = createLog("memory");
const writes = createSerialQueue();
let isLoaded = false;
/** The read under way and the account that it reads for. */
let loading: { scope: number; done: Promise<void> } | undefined;

/** What can't be understood is kept aside; the cloud's copy then comes in before anything is sent over it. */
async function setAside(text: string): Promise<void> {
  log.warn("invalid local data");
  await kv.setItem(`${KEY}.unreadable`, text);
  await storeWatcher()?.lost(DOMAIN);
}

async function read(scope: number): Promise<void> {
  assertMemoryScope(scope);
  const [text] = await Promise.all([kv.getItem(KEY), loadSleepHistoryBoundary()]);
  const stored = text === null ? undefined : decodeMemoryState(parseJson(text));
  if (text !== null && !stored) await setAside(text);
  assertMemoryScope(scope);
  if (stored) showMemoryState(mergeStates(emptyMemoryState(), stored));
  isLoaded = true;
}

async function load(): Promise<void> {
  if (isLoaded) return;
  const scope = captureMemoryScope();
  if (loading?.scope !== scope) {
    const mine = { scope, done: read(scope) };
    loading = mine;
    const forget = () => {
      if (loading === mine) loading = undefined;
    };
    mine.done.then(forget, forget);
  }
  await loading.done;
}

/** Fails while the phone can't read the memories: they are then unknown, not gone. */
export async function loadMemoryStore(): Promise<readonly MemoryEntry[]> {
  await load();
  return getMemoriesSync();
}

/** The memories for screens. */
export const memories: ShownStore<readonly MemoryEntry[]> = {
  get: getMemoriesSync,
  isLoaded: () => isLoaded,
  load: () => loadMemoryStore().catch(getMemoriesSync),
  subscribe: (listener) => subscribeMemories(() => listener(getMemoriesSync())),
};

/** What a write makes of the state; the same state when there is nothing to change. */
export interface MemoryChange<T> {
  state: MemoryState;
  result: T;
}

interface WriteOptions {
  scope?: number;
  /** False for what came from the cloud. */
  push?: boolean;
}

async function save(state: MemoryState): Promise<void> {
  try {
    await kv.setItem(KEY, JSON.stringify(state));
  } catch (failure) {
    log.warn("save failed", failure);
    throw new Error("memory_save_failed");
  }
}

/**
 * The one way in which memories change. Each write sees the one before, is shown once it is stored, and fails with
 * "memory_session_changed" when another account has taken over meanwhile.
 */
export function writeMemories<T>(
  change: (state: MemoryState) => MemoryChange<T>,
  { scope = captureMemoryScope(), push = true }: WriteOptions = {},
): Promise<T> {
  return writes.run(async () => {
    assertMemoryScope(scope);
    await load();
    assertMemoryScope(scope);
    const previous = getMemoriesForSync();
    const { state, result } = change(previous);
    if (state === previous) return result;
    const watcher = push ? storeWatcher() : undefined;
    if ((await watcher?.willStore(DOMAIN)) === false) throw new Error("memory_save_failed");
    assertMemoryScope(scope);
    await save(state);
    assertMemoryScope(scope);
    showMemoryState(state);
    watcher?.stored(DOMAIN);
    await reconcileMemoryFacts(previous, state, scope).catch((failure: unknown) =>
      log.warn("fact projection pending", failure),
    );
    assertMemoryScope(scope);
    return result;
  });
}

/** Merges the memories of another phone into this one's; answers whether the others should get the result. */
export async function applyMemoriesFromSync(payload: unknown): Promise<boolean> {
  const received = decodeMemoryState(payload);
  if (!received) return false;
  const theirs = JSON.stringify(mergeStates(emptyMemoryState(), received));
  return writeMemories(
    (state) => {
      const merged = mergeStates(state, received);
      const text = JSON.stringify(merged);
      return { state: text === JSON.stringify(state) ? state : merged, result: text !== theirs };
    },
    { push: false },
  );
}

export async function drainMemoryPersistence(): Promise<void> {
  await loading?.done.catch(() => undefined);
  await writes.drain();
}

export function resetMemoryStoreMemory(): void {
  isLoaded = false;
  loading = undefined;
  showMemoryState(emptyMemoryState());
}

registerStore({
  key: KEY,
  follows: "account",
  syncDomain: DOMAIN,
  drain: drainMemoryPersistence,
  forget: resetMemoryStoreMemory,
  // Nothing is in memory that is not stored.
  isSaved: async () => true,
  isReadable: () =>
    load().then(
      () => true,
      () => false,
    ),
});
