import { createSerialQueue } from "@/core/async";
import { loadSleepHistoryBoundary } from "@/features/nights/sleep/historyBoundary";
import { assertMemoryScope, captureMemoryScope } from "../memoryScope";
import { buildFact, contentOf, isSameFact, withdrawnFact } from "./buildFact";
import { getUserFactDb, resetUserFactDbForAccountSwitch } from "./factBackend";
import { isFactActive, isFactAtRest } from "./factFilters";
import { getUserFactsSync, openedFactDb, setOpenedFactDb } from "./ledgerState";
import type { UserFact, UserFactDb, UserFactInput } from "./types";

/** What the app knows about the user. Every write waits for the one before and holds for the account that began it. */
const writes = createSerialQueue();

async function openLedger(scope: number): Promise<UserFactDb> {
  assertMemoryScope(scope);
  // Without the boundary of the cleared nights nobody can tell which facts rest.
  await loadSleepHistoryBoundary();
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
      if (known && isSameFact(fact, known) && !isFactAtRest(known)) return known;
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
  const expired = getUserFactsSync().filter(
    (fact) => !fact.archived && !isFactAtRest(fact) && !isFactActive(fact, now),
  );
  if (!expired.length) return 0;
  write(captureMemoryScope(), (db) => {
    const unchanged = expired.filter((fact) => db.getByStableKey(fact.stableKey) === fact);
    return db.upsertMany(unchanged.map((fact) => ({ ...fact, archived: true })));
  }).catch(() => undefined);
  return expired.length;
}

function isNewerFact(remote: UserFact, local: UserFact): boolean {
  const order = Date.parse(remote.recordedAt) - Date.parse(local.recordedAt) || remote.version - local.version;
  // Of two facts of one moment both phones must take the same one.
  return order > 0 || (order === 0 && contentOf(remote) > contentOf(local));
}

/** When the user last switched the fact. Early versions kept no time for it, and there only a "no" is surely his. */
const decidedAt = ({ aiEligible, aiDecidedAt, archived, recordedAt }: UserFact): number =>
  Date.parse(aiDecidedAt ?? (aiEligible || archived ? "" : recordedAt)) || 0;

/** The newer fact, under the user's last word on whether the AI may use it: learning it again does not take that back. */
function joinFacts(remote: UserFact, local: UserFact): UserFact {
  const fact = isNewerFact(remote, local) ? { ...remote, ownerId: local.ownerId, id: local.id } : local;
  const { aiEligible, aiDecidedAt } = decidedAt(remote) > decidedAt(local) ? remote : local;
  const isHeld = fact.archived || (fact.aiEligible === aiEligible && fact.aiDecidedAt === aiDecidedAt);
  return isHeld ? fact : { ...fact, aiEligible, aiDecidedAt };
}

/**
 * Takes over what another phone knows better; answers whether that phone lets the AI use what this one keeps from it, or
 * the other way round. `deletedIds` holds ids and stable keys of facts that are gone.
 */
export function mergeRemoteFacts(
  remoteFacts: readonly UserFact[],
  deletedIds: ReadonlySet<string>,
  scope = captureMemoryScope(),
): Promise<boolean> {
  return write(scope, async (db) => {
    const changed = new Map<string, UserFact>();
    let isAhead = false;
    for (const remote of remoteFacts) {
      const local = changed.get(remote.stableKey) ?? db.getByStableKey(remote.stableKey);
      const fact = local ? joinFacts(remote, local) : remote;
      isAhead ||= fact.aiEligible !== remote.aiEligible;
      if (fact !== local) changed.set(remote.stableKey, fact);
    }
    const isDeleted = ({ id, stableKey, archived }: UserFact) =>
      !archived && (deletedIds.has(id) || deletedIds.has(stableKey));
    const stored = db.getAll().filter(({ stableKey }) => !changed.has(stableKey));
    for (const fact of [...stored, ...changed.values()]) {
      if (isDeleted(fact)) changed.set(fact.stableKey, withdrawnFact(fact));
    }
    await db.upsertMany([...changed.values()]);
    return isAhead;
  });
}

/** Switches a fact that no memory stands behind. */
export const switchFactForAi = (stableKey: string, isOn: boolean, scope: number): Promise<UserFact | null> =>
  write(scope, (db) => db.setAiEligible(stableKey, isOn));
