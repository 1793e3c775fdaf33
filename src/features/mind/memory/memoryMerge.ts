import { decidedAt, memoryIdentity, normalizeEntry, timeOf, versionTime } from "./memoryEntry";
import type { MemoryEntry, MemoryState } from "./types";

export const MAX_ACTIVE_MEMORIES = 120;
const PENDING_BONUS = 0.2;

/** Texts have one order on every phone, or two phones would each keep a version of their own. */
const compareTexts = (a: string, b: string) => (a === b ? 0 : a.localeCompare(b, "zh-CN"));

const content = ({ id, text, kind, source, salience, pending }: MemoryEntry) =>
  JSON.stringify([id, text, kind, source, salience, Boolean(pending)]);

/** Which of two versions of one memory wins: the first when the answer is positive. */
export function compareEntries(a: MemoryEntry, b: MemoryEntry): number {
  const wins = (test: (entry: MemoryEntry) => boolean | undefined) =>
    Number(test(a) ?? false) - Number(test(b) ?? false);
  return (
    versionTime(a) - versionTime(b) ||
    wins(({ aiEligible }) => aiEligible === false) ||
    wins(({ inactive }) => inactive) ||
    wins(({ followUpDone }) => followUpDone) ||
    compareTexts(content(a), content(b))
  );
}

/**
 * The winning version, under the user's last word on whether the AI may use it: no rewriting takes that back.
 * What was asked about on one phone isn't asked again on the other.
 */
function joinVersions(known: MemoryEntry, other: MemoryEntry): MemoryEntry {
  const winner = compareEntries(other, known) > 0 ? other : known;
  const difference = timeOf(decidedAt(other)) - timeOf(decidedAt(known));
  const decider = difference > 0 || (difference === 0 && other.aiEligible === false) ? other : known;
  const wasAsked = [known, other].some((entry) => entry.followUpDone && entry.followUpAt === winner.followUpAt);
  const marks = {
    aiEligible: decider.aiEligible,
    aiDecidedAt: decidedAt(decider),
    followUpDone: winner.followUpAt ? wasAsked || undefined : winner.followUpDone,
  };
  const isHeld = (["aiEligible", "followUpDone"] as const).every((name) => winner[name] === marks[name]);
  return isHeld && decidedAt(winner) === marks.aiDecidedAt
    ? winner
    : (normalizeEntry({ ...winner, ...marks }) ?? winner);
}

const later = (a: string | undefined, b: string | undefined) => (timeOf(a) >= timeOf(b) ? a : b);

/** A note counts from its delivery, so that it outlives a clearing that spared it. */
const madeAt = (entry: MemoryEntry) => (entry.kind === "note" ? versionTime(entry) : timeOf(entry.createdAt));

/** The memories worth keeping first. */
function inRetentionOrder(entries: MemoryEntry[]): MemoryEntry[] {
  const ranked = entries.map((entry) => ({
    entry,
    weight: entry.salience + (entry.pending ? PENDING_BONUS : 0),
    createdAt: timeOf(entry.createdAt),
  }));
  ranked.sort((a, b) => b.weight - a.weight || b.createdAt - a.createdAt || compareTexts(a.entry.id, b.entry.id));
  return ranked.map(({ entry }) => entry);
}

/** Brings two states together; where both are equal, the first one's stays. */
export function mergeStates(first: MemoryState, second: MemoryState): MemoryState {
  const clearedAt = later(first.clearedAt, second.clearedAt);
  const contextCutoffAt = later(first.contextCutoffAt, second.contextCutoffAt);
  const deleted = new Set([...first.deletedIds, ...second.deletedIds]);
  const versions = [...first.entries, ...second.entries].map((entry) => ({ entry, identity: memoryIdentity(entry) }));
  for (const { entry, identity } of versions) {
    if (!entry.pending && madeAt(entry) <= timeOf(clearedAt)) deleted.add(identity);
  }

  const winners = new Map<string, MemoryEntry>();
  for (const { entry, identity } of versions) {
    const known = winners.get(identity);
    if (!deleted.has(identity)) winners.set(identity, known ? joinVersions(known, entry) : entry);
  }
  const ordered = inRetentionOrder([...winners.values()]);
  const active = ordered.filter(({ inactive }) => !inactive);
  // What a feature derives may be derived again once there is room; nothing else may come back.
  for (const entry of active.slice(MAX_ACTIVE_MEMORIES)) if (!entry.stableKey) deleted.add(memoryIdentity(entry));
  return {
    entries: [...active.slice(0, MAX_ACTIVE_MEMORIES), ...ordered.filter(({ inactive }) => inactive)],
    deletedIds: [...deleted].sort(),
    ...(contextCutoffAt && { contextCutoffAt }),
    ...(clearedAt && { clearedAt }),
  };
}
