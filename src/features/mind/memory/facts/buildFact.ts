import { randomBase36 } from "@/core/ids";
import { DAY_MS, momentAfter } from "@/core/time";
import { assertRegisteredFactKey, inferValueType, validateFactValue } from "./factKeys";
import type { UserFact, UserFactInput } from "./types";

const OWNER_ID = "local";
export const getLocalOwnerId = (): string => OWNER_ID;

const createFactId = () => `fact_${Date.now().toString(36)}_${randomBase36()}`;

/** The next version of the stored fact, or the first one. Fails for an input that no fact may be made of. */
export function buildFact(input: UserFactInput, stored: UserFact | undefined): UserFact {
  const definition = assertRegisteredFactKey(input.key);
  validateFactValue(definition, input.value);
  const { domain, key, value, stableKey, displayText } = input;
  const { observedAt, source } = input.isLasting && stored?.value === value ? stored : input;
  const observed = Date.parse(observedAt);
  if (Number.isNaN(observed)) throw new Error("invalid_fact_observation_time");
  const unit = input.unit ?? definition.unit;
  const ttlDays = input.ttlDays ?? definition.ttlDays;
  return {
    id: stored?.id ?? createFactId(),
    ownerId: OWNER_ID,
    domain,
    key,
    value,
    valueType: input.valueType ?? inferValueType(value),
    ...(unit !== undefined && { unit }),
    observedAt,
    recordedAt: momentAfter([stored?.recordedAt]),
    ...(ttlDays !== undefined && { expiresAt: new Date(observed + ttlDays * DAY_MS).toISOString() }),
    source,
    confidence: input.confidence ?? stored?.confidence ?? "medium",
    stableKey,
    // What the user switched off stays off, however often the fact is seen again.
    aiEligible: stored?.aiEligible ?? input.aiEligible ?? definition.defaultAiEligible,
    ...(stored?.aiDecidedAt && { aiDecidedAt: stored.aiDecidedAt }),
    displayText,
    salience: input.salience ?? definition.defaultSalience,
    version: (stored?.version ?? 0) + 1,
    archived: false,
  };
}

/** A deleted fact: its row stays, so that the deletion reaches the other phones. */
export const withdrawnFact = (fact: UserFact): UserFact => ({
  ...fact,
  value: null,
  displayText: "",
  aiEligible: false,
  archived: true,
  version: fact.version + 1,
  recordedAt: momentAfter([fact.recordedAt]),
});

export const isWithdrawn = ({ archived, displayText }: UserFact): boolean => archived && displayText === "";

/** What a fact says, as one text: the same on every phone. */
export const contentOf = ({ source, ...fact }: UserFact) =>
  JSON.stringify([
    fact.domain,
    fact.key,
    fact.value,
    fact.valueType,
    fact.unit,
    fact.observedAt,
    fact.expiresAt,
    [source.type, source.refType, source.refId, source.label],
    fact.confidence,
    fact.stableKey,
    fact.aiEligible,
    fact.displayText,
    fact.contentHash,
    fact.salience,
    fact.archived,
  ]);

/** True when both facts say the same, whenever and however often they were stored. */
export const isSameFact = (a: UserFact, b: UserFact): boolean => contentOf(a) === contentOf(b);
