import { createSerialQueue } from "@/core/async";
import { assertMemoryScope, captureMemoryScope } from "../memoryScope";
import { buildFact, isSameFact, withdrawnFact } from "./buildFact";
import { getUserFactDb, resetUserFactDbForAccountSwitch } from "./factBackend";
import { isFactActive } from "./factFilters";
import { getUserFactsSync, openedFactDb, setOpenedFactDb } from "./ledgerState";
import type { UserFact, UserFactDb, UserFactInput } from "./types";

/** What the app knows about the user. Every write waits for the one before and holds for the account that began it. */
const writes = createSerialQueue();

async function openLedger(scope: number): Promise<UserFactDb> {
  assertMemoryScope(scope);
  const db = openedFactDb() ?? (await getUserFactDb());
  assertMemoryScope(scope);
  setOpenedFactDb(db);
  return db;
}

function write<T>(scope: number, step: (db: UserFactDb) => Promise<T>): Promise<T> {
  return writes.run(async () => {
    const result = await step(await openLedger(scope));
    assertMemoryScope(scope);
    return result;
  });
}

export async function loadUserFactLedger(scope = captureMemoryScope()): Promise<void> {
  assertMemoryScope(scope);
  if (!openedFactDb()) await writes.run(() => openLedger(scope));
}

export const drainFactPersistence = (): Promise<void> => writes.drain();

export async function resetUserFactLedgerForAccountSwitch(): Promise<void> {
  await writes.drain();
  setOpenedFactDb(undefined);
  await resetUserFactDbForAccountSwitch();
}

/** Stores a batch, or nothing of it when one input is no fact; answers the stored facts in the order of the inputs. */
export function upsertUserFacts(inputs: readonly UserFactInput[], scope = captureMemoryScope()): Promise<UserFact[]> {
  return write(scope, async (db) => {
    const changed = new Map<string, UserFact>();
    const facts = inputs.map((input) => {
      const known = changed.get(input.stableKey) ?? db.getByStableKey(input.stableKey);
      const fact = buildFact(input, known);
      if (known && isSameFact(fact, known)) return known;
      changed.set(input.stableKey, fact);
      return fact;
    });
    await db.upsertMany([...changed.values()]);
    return facts;
  });
}

export async function upsertUserFact(input: UserFactInput, scope?: number): Promise<UserFact> {
  const [fact] = await upsertUserFacts([input], scope);
  return fact as UserFact;
}

/** Stores the fact of a memory. A switch on the memory itself counts more than the one on the fact. */
export function projectMemoryFact(input: UserFactInput, scope = captureMemoryScope()): Promise<UserFact> {
  return write(scope, async (db) => {
    const known = db.getByStableKey(input.stableKey);
    const built = buildFact(input, known);
    const fact = { ...built, aiEligible: input.aiEligible ?? (known?.archived || built.aiEligible) };
    if (known && isSameFact(fact, known)) return known;
    await db.upsert(fact);
    return fact;
  });
}

/** Withdraws the facts of memories that are gone. */
export function archiveProjectedFacts(stableKeys: readonly string[], scope = captureMemoryScope()): Promise<void> {
  return write(scope, async (db) => {
    const facts = [...new Set(stableKeys)].map((key) => db.getByStableKey(key));
    await db.upsertMany(facts.flatMap((fact) => (fact && !fact.archived ? [withdrawnFact(fact)] : [])));
  });
}

/** Archives what no longer holds; answers at once how many facts that are. */
export function archiveExpiredFacts(now = Date.now()): number {
  const expired = getUserFactsSync().filter((fact) => !fact.archived && !isFactActive(fact, now));
  if (!expired.length) return 0;
  write(captureMemoryScope(), (db) => {
    const unchanged = expired.filter((fact) => db.getByStableKey(fact.stableKey) === fact);
    return db.upsertMany(unchanged.map((fact) => ({ ...fact, archived: true })));
  }).catch(() => undefined);
  return expired.length;
}

function isNewerFact(remote: UserFact, local: UserFact): boolean {
  const isOff = local.aiEligible && !remote.aiEligible;
  const order = Date.parse(remote.recordedAt) - Date.parse(local.recordedAt) || remote.version - local.version;
  if (order < 0 || (order === 0 && !isOff)) return false;
  return remote.version !== local.version || !isSameFact(remote, local);
}

/** Takes over what another phone knows better. `deletedIds` holds ids and stable keys of facts that are gone. */
export function mergeRemoteFacts(
  remoteFacts: readonly UserFact[],
  deletedIds: ReadonlySet<string>,
  scope = captureMemoryScope(),
): Promise<void> {
  return write(scope, async (db) => {
    const changed = new Map<string, UserFact>();
    for (const remote of remoteFacts) {
      const local = changed.get(remote.stableKey) ?? db.getByStableKey(remote.stableKey);
      if (local && !isNewerFact(remote, local)) continue;
      changed.set(remote.stableKey, { ...remote, ownerId: "local", id: local?.id ?? remote.id });
    }
    const isDeleted = ({ id, stableKey, archived }: UserFact) =>
      !archived && (deletedIds.has(id) || deletedIds.has(stableKey));
    const stored = db.getAll().filter(({ stableKey }) => !changed.has(stableKey));
    for (const fact of [...stored, ...changed.values()]) {
      if (isDeleted(fact)) changed.set(fact.stableKey, withdrawnFact(fact));
    }
    await db.upsertMany([...changed.values()]);
  });
}

/** Switches a fact that no memory stands behind. */
export const switchFactForAi = (stableKey: string, isOn: boolean, scope: number): Promise<UserFact | null> =>
  write(scope, (db) => db.setAiEligible(stableKey, isOn));
