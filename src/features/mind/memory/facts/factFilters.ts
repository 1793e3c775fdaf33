import { isFactOfClearedNight, isMemoryOfClearedNights } from "../clearedNights";
import { isMemoryActive } from "../memoryAvailability";
import { getMemoryContextCutoff, getMemoryForFact } from "../memoryState";
import type { UserFact, UserFactQuery } from "./types";

/** True for the fact of a memory, which lives and dies with it. */
export const isMemoryFact = ({ stableKey }: Pick<UserFact, "stableKey">): boolean => stableKey.startsWith("memory.");

export const isFactExpired = ({ expiresAt }: UserFact, now = Date.now()): boolean =>
  expiresAt !== undefined && Date.parse(expiresAt) <= now;

function hasItsMemory(fact: UserFact): boolean {
  const memory = getMemoryForFact(fact.stableKey);
  return memory !== undefined && !memory.pending && memory.text === fact.displayText;
}

/** Whether a fact is still true, but not to be used or shown on this phone for now. */
export function isFactAtRest(fact: UserFact): boolean {
  const memory = isMemoryFact(fact) ? getMemoryForFact(fact.stableKey) : undefined;
  return memory ? isMemoryOfClearedNights(memory) : isFactOfClearedNight(fact);
}

export const isFactActive = (fact: UserFact, now = Date.now()): boolean =>
  !isFactAtRest(fact) && !fact.archived && (!isMemoryFact(fact) || hasItsMemory(fact)) && !isFactExpired(fact, now);

export const filterActiveFacts = (facts: readonly UserFact[], now = Date.now()): UserFact[] =>
  facts.filter((fact) => isFactActive(fact, now));

/** Whether a fact was learned from the conversation, so that it ends where the user has taken the conversation back. */
const isFromConversation = ({ source, key }: UserFact) =>
  source.type === "chat_user" || source.type === "chat_tool" || key === "pattern.correlation.headline";

export function filterFactsForAi(facts: readonly UserFact[], now = Date.now()): UserFact[] {
  const cutoff = getMemoryContextCutoff();
  return facts.filter((fact) => {
    if (!fact.aiEligible || !isFactActive(fact, now)) return false;
    if (isFromConversation(fact) && Date.parse(fact.recordedAt) <= cutoff) return false;
    const memory = isMemoryFact(fact) ? getMemoryForFact(fact.stableKey) : undefined;
    return !memory || isMemoryActive(memory, now);
  });
}

/** `facts` come newest observation first, and so does the answer. */
export function queryFacts(facts: readonly UserFact[], query: UserFactQuery, now: number): UserFact[] {
  const { domain, key, keys, includeArchived, includeExpired, observedAfter, observedBefore } = query;
  const domains = typeof domain === "string" ? [domain] : domain;
  const isWanted = (fact: UserFact) =>
    includeArchived || includeExpired
      ? (includeArchived || !fact.archived) && (includeExpired || !isFactExpired(fact, now))
      : isFactActive(fact, now);
  const matches = (fact: UserFact) =>
    (!domains || domains.includes(fact.domain)) &&
    (!key || fact.key === key) &&
    (!keys || keys.includes(fact.key)) &&
    (!query.aiEligibleOnly || fact.aiEligible) &&
    (!observedAfter || fact.observedAt >= observedAfter) &&
    (!observedBefore || fact.observedAt <= observedBefore) &&
    isWanted(fact);
  return facts.filter(matches).slice(0, query.limit);
}
