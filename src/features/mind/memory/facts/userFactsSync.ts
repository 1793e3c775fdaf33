import { asFlag, asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { assertMemoryScope, captureMemoryScope } from "../memoryScope";
import { getLocalOwnerId, isWithdrawn } from "./buildFact";
import { isFactExpired, isMemoryFact } from "./factFilters";
import { getFactKeyDefinition, inferValueType } from "./factKeys";
import { getUserFactsSync } from "./ledgerState";
import type { FactValue, UserFact, UserFactSource } from "./types";
import { loadUserFactLedger, mergeRemoteFacts } from "./userFactLedger";

export interface UserFactsSyncPayload {
  facts: UserFact[];
  /** Ids and stable keys of facts that are deleted everywhere. */
  deletedIds: string[];
  version: 2;
}

/** The deletions of all phones; they stand as long as the account does. */
const deletions = createStoredState<string[]>({
  key: "@velmo_user_facts_sync_deleted_v2",
  storage: kv,
  follows: "account",
  syncDomain: "user_facts",
  empty: () => [],
  decode: (stored) => asListOf(stored, asText),
});

async function loadDeletions(): Promise<string[]> {
  const list = await deletions.load();
  if (!deletions.isLoaded()) throw new Error("user_facts_deletions_unreadable");
  return list;
}

/** Memories travel by themselves, and what is said of a night's data holds only on its phone. */
const travels = (fact: Pick<UserFact, "domain" | "stableKey">) => fact.domain !== "constraint" && !isMemoryFact(fact);

/** Each night leaves ten facts, which hold for some weeks. After years nearly all are past, but a "no" to the AI stands. */
const isPast = (fact: UserFact) => isFactExpired(fact) && fact.aiEligible && fact.aiDecidedAt === undefined;

export async function getUserFactsForSync(): Promise<UserFactsSyncPayload> {
  await loadUserFactLedger();
  const facts = getUserFactsSync().filter((fact) => travels(fact) && !isPast(fact));
  const withdrawn = facts.filter(isWithdrawn).map(({ stableKey }) => stableKey);
  const deleted = new Set([...(await loadDeletions()), ...withdrawn]);
  return {
    facts: facts.filter(({ id, stableKey }) => !deleted.has(id) && !deleted.has(stableKey)),
    deletedIds: [...deleted].sort(),
    version: 2,
  };
}

const isDate = (value: unknown) => !Number.isNaN(Date.parse(asText(value) ?? ""));

/** A fact of another phone, or of an older version of the app; `undefined` when this one could not have made it. */
function readRemoteFact(value: unknown): UserFact | undefined {
  const remote = asRecord(value);
  const source = asRecord(remote?.source);
  const definition = getFactKeyDefinition(asText(remote?.key) ?? "");
  const id = asText(remote?.id);
  const stableKey = asText(remote?.stableKey);
  const displayText = asText(remote?.displayText);
  const aiEligible = asFlag(remote?.aiEligible);
  const salience = asNumber(remote?.salience);
  const version = asNumber(remote?.version);
  if (!remote || !definition || !id || !stableKey || displayText === undefined || aiEligible === undefined) return;
  if (asText(source?.type) === undefined || salience === undefined) return;
  if (version === undefined || !Number.isInteger(version) || version < 1) return;
  if (!isDate(remote.observedAt) || !isDate(remote.recordedAt)) return;
  const expiresAt = remote.expiresAt ?? undefined;
  if (expiresAt !== undefined && !isDate(expiresAt)) return;
  const archived = remote.archived === true;
  const factValue = (remote.value ?? null) as FactValue;
  if (inferValueType(factValue) !== definition.valueType && !(archived && factValue === null)) return;
  const fact: UserFact = {
    id,
    ownerId: getLocalOwnerId(),
    domain: definition.domain,
    key: definition.key,
    value: factValue,
    valueType: definition.valueType,
    ...(asText(remote.unit) !== undefined && { unit: asText(remote.unit) }),
    observedAt: String(remote.observedAt),
    recordedAt: String(remote.recordedAt),
    ...(expiresAt !== undefined && { expiresAt: String(expiresAt) }),
    source: source as unknown as UserFactSource,
    confidence: asOneOf(remote.confidence, ["high", "medium", "low"]) ?? "medium",
    stableKey,
    aiEligible,
    ...(isDate(remote.aiDecidedAt) && { aiDecidedAt: String(remote.aiDecidedAt) }),
    displayText,
    ...(asText(remote.contentHash) !== undefined && { contentHash: asText(remote.contentHash) }),
    salience,
    version,
    archived,
  };
  return travels(fact) ? fact : undefined;
}

/**
 * Merges the server's facts; a payload without a list of facts changes nothing. Answers whether the others should get the
 * result.
 */
export async function applyUserFactsFromSync(data: unknown): Promise<boolean> {
  const facts = asListOf(asRecord(data)?.facts, readRemoteFact);
  if (!facts) return false;
  const scope = captureMemoryScope();
  const known = await loadDeletions();
  assertMemoryScope(scope);
  const deleted = new Set([...known, ...(asListOf(asRecord(data)?.deletedIds, asText) ?? [])]);
  const isAhead = await mergeRemoteFacts(facts, deleted, scope);
  assertMemoryScope(scope);
  if (deleted.size > known.length && !(await deletions.change(() => [...deleted], { push: false }))) {
    throw new Error("user_facts_deletions_unsaved");
  }
  return isAhead;
}
