import { createSerialQueue } from "@/core/async";
import type { StoredState } from "@/core/storedState";
import { assertMemoryScope, captureMemoryScope } from "@/features/mind/memory/memoryScope";

interface Options {
  /** What must be loaded before a change can be judged. */
  load: () => Promise<unknown>;
  /** Called as a change becomes final. */
  onCommit?: () => void;
}

/**
 * Changes a store on behalf of turns that may be overtaken at any moment: nothing is written for an overtaken one, and
 * what was being written meanwhile is taken back. `update` answers undefined where there is nothing to do. Answers
 * whether the change holds; fails when another account took over or the phone could not store, unless the change
 * `mayWait` in memory for a phone that has room again.
 */
export function createGuardedChange<T>(store: StoredState<T>, { load, onCommit }: Options) {
  const changes = createSerialQueue();
  return (
    update: (current: T) => T | undefined,
    isWanted: () => boolean = () => true,
    mayWait = false,
  ): Promise<boolean> => {
    const scope = captureMemoryScope();
    return changes.run(async () => {
      assertMemoryScope(scope);
      await load();
      assertMemoryScope(scope);
      if (!store.isLoaded()) throw new Error("consult_storage_failed");
      const before = store.get();
      const next = isWanted() ? update(before) : undefined;
      if (next === undefined) return false;
      const isStored = await store.change(() => next);
      assertMemoryScope(scope);
      if ((isStored || mayWait) && isWanted()) {
        onCommit?.();
        return true;
      }
      await store.change((current) => (current === next ? before : current));
      if (!isStored && !mayWait) throw new Error("consult_storage_failed");
      return false;
    });
  };
}
