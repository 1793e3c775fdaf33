/**
 * Marks the account whose memories, facts and conversation are loaded. Whatever waits takes the scope along and asks
 * after each wait whether it still holds, so that nothing of one account is written into another.
 */
let generation = 0;
let resets = 0;
const listeners = new Set<() => void>();

export const captureMemoryScope = (): number => generation;
export const isMemoryScopeCurrent = (scope: number): boolean => resets === 0 && scope === generation;

/** True while nobody's account data is being removed: readers without a scope of their own ask this. */
export const isMemoryReadable = (): boolean => isMemoryScopeCurrent(generation);

export function assertMemoryScope(scope: number): void {
  if (!isMemoryScopeCurrent(scope)) throw new Error("memory_session_changed");
}

export function invalidateMemoryScope(): void {
  generation += 1;
  for (const listener of [...listeners]) listener();
}

/** The listener must not fail; subscribed twice, it is called once. */
export function subscribeMemoryScopeInvalidated(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** Until the returned function is called, no scope is current; calling it again does nothing. */
export function beginMemoryAccountReset(): () => void {
  invalidateMemoryScope();
  resets += 1;
  let isOver = false;
  return () => {
    if (isOver) return;
    isOver = true;
    invalidateMemoryScope();
    resets -= 1;
  };
}

/** A value that lasts while the app runs, and that no other account finds than the one for which it was set. */
export function createScopedValue<Value>(initial: Value) {
  let held = { value: initial, scope: generation };
  return {
    get: (): Value => (isMemoryScopeCurrent(held.scope) ? held.value : initial),
    set(value: Value): void {
      held = { value, scope: generation };
    },
  };
}

/** Runs an account reset with the memory closed, however it ends. */
export async function withMemoryClosed<T>(task: () => Promise<T>): Promise<T> {
  const end = beginMemoryAccountReset();
  try {
    return await task();
  } finally {
    end();
  }
}
