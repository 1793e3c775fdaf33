import { createSerialQueue } from "@/core/async";
import { getApiToken } from "@/features/user/account/session";
import { insightOwnerKey } from "@/features/user/account/token";
import { adoptOwner } from "./syncStorage";

/** The session that a pull or push began with; every step that waited tests it again. */
export interface SyncScope {
  token: string;
  generation: number;
  /** Set by a pull that got no answer: whatever else began with it would wait as long for nothing. */
  isUnanswered?: boolean;
}

let generation = 0;
let suppressions = 0;
const cancelled = new Set<() => void>();

/** Applied pulls and the bookkeeping of pushes, one after another. */
export const applyQueue = createSerialQueue();

export const syncGeneration = (): number => generation;
export const isSyncSuppressed = (): boolean => suppressions > 0;

/** A session that can't be read is none. */
const readToken = () => getApiToken().catch(() => null);

export async function captureScope(): Promise<SyncScope | null> {
  const scope = { token: (await readToken()) ?? "", generation };
  const owner = scope.token && insightOwnerKey(scope.token);
  return owner && suppressions === 0 && (await adoptOwner(owner)) && (await isCurrentScope(scope)) ? scope : null;
}

export async function isCurrentScope(scope: SyncScope): Promise<boolean> {
  const token = await readToken();
  return suppressions === 0 && scope.generation === generation && token === scope.token;
}

/** `forget` drops what waits for its time whenever the session changes. */
export const onSyncCancelled = (forget: () => void) => void cancelled.add(forget);

/** Makes every scheduled push and every running step stale. */
export function cancelPendingSyncPushes(): void {
  generation += 1;
  for (const forget of cancelled) forget();
}

/** Runs a task during which nothing is pulled, pushed or scheduled. */
export async function runWithoutSyncPush<T>(task: () => Promise<T>): Promise<T> {
  suppressions += 1;
  try {
    cancelPendingSyncPushes();
    await applyQueue.drain();
    return await task();
  } finally {
    suppressions -= 1;
  }
}
