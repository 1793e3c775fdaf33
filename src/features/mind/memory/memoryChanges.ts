/*
 * Computes each change to the memories as a step from one state to the next, together with an
 * answer for the caller. Nothing here loads or saves, and a step that finds nothing to do hands
 * back the very state it was given. Deleted identities stay behind in `deletedIds`, which
 * `addition` consults before it writes.
 */
import { createId } from "@/core/ids";
import { DAY_MS, momentAfter } from "@/core/time";
import { decidedAt, memoryIdentity, nextVersionAt, normalizeEntry, revise, timeOf, versionTime } from "./memoryEntry";
import { mergeStates } from "./memoryMerge";
import type { MemoryChange } from "./memoryStore";
import { isOfAnotherDay } from "./toldOn";
import type { MemoryEntry, MemoryState } from "./types";

/**
 * `updatedAt` and `aiDecidedAt` are missing on purpose: `addition` derives them from the known
 * entry.
 */
export type MemoryInput = Pick<MemoryEntry, "text" | "kind" | "source" | "salience"> &
  Partial<
    Pick<MemoryEntry, "id" | "createdAt" | "tags" | "stableKey" | "followUpAt" | "aiEligible" | "sourceMessageId">
  > & {
    /**
     * `normalizeEntry` keeps these three marks only when true, so a false is stored as no mark at
     * all.
     */
    pending?: boolean;
    followUpDone?: boolean;
    sourceVerified?: boolean;
  };

/**
 * A retired entry still needs some text, since `normalizeEntry` rejects a blank one.
 */
const RETIRED_TEXT = "已失效";
const isoNow = () => new Date().toISOString();

/** The present, or the moment after the last clearing: a new memory must not fall to it. */
const afterClearing = ({ clearedAt }: MemoryState) =>
  new Date(Math.max(Date.now(), timeOf(clearedAt) + 1)).toISOString();

/**
 * Without duplicates and sorted, the list is the same whatever the order of the deletions.
 */
const withTombstones = ({ deletedIds }: MemoryState, identities: Iterable<string>) =>
  [...new Set([...deletedIds, ...identities])].sort();

/**
 * Finds `old` by object, not by id, so it must come from this very list.
 */
const replace = (entries: readonly MemoryEntry[], old: MemoryEntry, next: MemoryEntry) =>
  entries.map((entry) => (entry === old ? next : entry));

/** Changes every entry that `update` answers with another one; without any, the state stays the same. */
function updateEntries(state: MemoryState, update: (entry: MemoryEntry) => MemoryEntry): MemoryState {
  const entries = state.entries.map(update);
  // Compares objects, not contents: `update` must return the entry itself to leave it alone, as an
  // equal copy counts as a change.
  return entries.every((entry, index) => entry === state.entries[index]) ? state : { ...state, entries };
}

function findExisting({ entries }: MemoryState, input: MemoryInput): MemoryEntry | undefined {
  const { stableKey, source, kind, pending = false } = input;
  // A stable key decides alone; if no entry has it, the text is not tried.
  if (stableKey) return entries.find((entry) => entry.stableKey === stableKey);
  // Stored texts are trimmed, so the input must be too before they are compared.
  const text = input.text.trim();
  return entries.find(
    (entry) =>
      entry.source === source && entry.kind === kind && (entry.pending ?? false) === pending && entry.text === text,
  );
}

/** A pattern is written again once a day, or the AI would take it for an old one, and so is "tomorrow" said on another day. */
function isUnchanged(known: MemoryEntry, next: MemoryEntry): boolean {
  if (
    known.inactive ||
    isOfAnotherDay(known) ||
    (known.kind === "pattern" && Date.now() - versionTime(known) >= DAY_MS)
  )
    return false;
  // New tags or another `followUpAt` alone make no new version.
  return (["text", "kind", "sourceVerified", "salience"] as const).every((field) => known[field] === next[field]);
}

/**
 * Adds a memory or writes the next version of the one it matches. That one keeps its id, its
 * creation time and the user's decision about the AI, whatever the input says.
 */
export const addition =
  (input: MemoryInput) =>
  (state: MemoryState): MemoryChange<MemoryEntry> => {
    const known = findExisting(state, input);
    const isSaidAnew = known !== undefined && isOfAnotherDay(known);
    const added = normalizeEntry({
      ...input,
      id: known?.id ?? input.id ?? createId("mem"),
      createdAt: known?.createdAt ?? input.createdAt ?? afterClearing(state),
      updatedAt: nextVersionAt(known),
      aiEligible: known?.aiEligible ?? input.aiEligible,
      aiDecidedAt: known && decidedAt(known),
      followUpDone: isSaidAnew ? input.followUpDone : (known?.followUpDone ?? input.followUpDone),
      followUpAt: isSaidAnew ? input.followUpAt : (known?.followUpAt ?? input.followUpAt),
    });
    if (!added) throw new Error("invalid_memory");
    const identity = memoryIdentity(added);
    // What was deleted stays deleted: the caller gets the entry, but the state does not take it
    // in. Without a stable key a fresh id makes a new identity, so the same words can be added
    // again.
    if (state.deletedIds.includes(identity)) return { state, result: added };
    if (known && isUnchanged(known, added)) return { state, result: known };
    // The older version goes first, so that the merge does not meet two entries of one identity.
    const others = { ...state, entries: state.entries.filter((entry) => memoryIdentity(entry) !== identity) };
    const merged = mergeStates(others, { entries: [added], deletedIds: [] });
    // The merge may leave the new entry out; without a stable key that is an error, and no state
    // is returned.
    if (!added.stableKey && !merged.entries.includes(added)) throw new Error("memory_capacity");
    return { state: merged, result: added };
  };

/**
 * Hands over the waiting texts and takes off their mark in the same step, so a second call on the
 * new state finds none.
 */
export function deliverNotes(state: MemoryState): MemoryChange<string[]> {
  const lastUsedAt = isoNow();
  const notes = state.entries.filter(({ pending }) => pending);
  return {
    state: updateEntries(state, (entry) => (entry.pending ? revise(entry, { pending: undefined, lastUsedAt }) : entry)),
    result: notes.map(({ text }) => text),
  };
}

/** What the user rewrites is his own word from then on; nothing derives it again. */
export const rewording =
  (id: string, newText: string) =>
  (state: MemoryState): MemoryChange<boolean> => {
    const known = state.entries.find((entry) => entry.id === id);
    const text = newText.trim();
    if (!known || !text || text === known.text) return { state, result: false };
    // For example, with a clearing at 10:00:00.000 and a clock that shows 09:59, the reworded
    // memory is created at 10:00:00.001.
    const isOlderThanClearing = timeOf(known.createdAt) <= timeOf(state.clearedAt);
    const reworded = revise(known, {
      text: newText,
      source: "user",
      kind: "fact",
      createdAt: isOlderThanClearing ? afterClearing(state) : known.createdAt,
      stableKey: undefined,
      followUpAt: undefined,
      followUpDone: undefined,
    });
    // Without its stable key the memory goes by its id. The old identity becomes a tombstone, or
    // `addition` could bring the derived text back under that key.
    return {
      state: {
        ...state,
        entries: replace(state.entries, known, reworded),
        deletedIds: known.stableKey ? withTombstones(state, [memoryIdentity(known)]) : state.deletedIds,
        contextCutoffAt: isoNow(),
      },
      result: true,
    };
  };

export const removal =
  (isMeant: (entry: MemoryEntry) => boolean, isClearing = false) =>
  (state: MemoryState): MemoryChange<boolean> => {
    // Retired entries are passed over, even in a clearing.
    const meant = state.entries.filter((entry) => !entry.inactive && isMeant(entry));
    // A clearing goes on with nothing to remove, because `clearedAt` must still be set.
    if (!meant.length && !isClearing) return { state, result: false };
    const identities = new Set(meant.map(memoryIdentity));
    const now = isoNow();
    return {
      state: {
        ...state,
        entries: state.entries.filter((entry) => !identities.has(memoryIdentity(entry))),
        deletedIds: withTombstones(state, identities),
        contextCutoffAt: now,
        ...(isClearing && { clearedAt: now }),
      },
      result: true,
    };
  };

/** A mark beside what the memory says: no new version, or it would win over words written on another phone. */
const mark = (entry: MemoryEntry, marks: Partial<MemoryEntry>) => normalizeEntry({ ...entry, ...marks }) ?? entry;

export const aiSwitch =
  (identity: string, isOn: boolean) =>
  (state: MemoryState): MemoryChange<boolean> => {
    const known = state.entries.find((entry) => memoryIdentity(entry) === identity);
    if (!known) return { state, result: false };
    // The decision is dated after the previous one, even if the clock went back.
    const entries = replace(
      state.entries,
      known,
      mark(known, { aiEligible: isOn, aiDecidedAt: momentAfter([decidedAt(known)]) }),
    );
    // Switching on leaves `contextCutoffAt` where it was.
    return { state: { ...state, entries, ...(!isOn && { contextCutoffAt: isoNow() }) }, result: true };
  };

/**
 * Entries already done are returned as they are, so repeating the call changes nothing.
 */
export const followUpsDone =
  (ids: readonly string[]) =>
  (state: MemoryState): MemoryChange<void> => ({
    state: updateEntries(state, (entry) =>
      ids.includes(entry.id) && !entry.followUpDone ? mark(entry, { followUpDone: true }) : entry,
    ),
    result: undefined,
  });

/**
 * Retires the entries under a prefix that are no longer kept: with "p." and a kept "p.a", "p.b"
 * becomes inactive. It leaves no tombstone, so `addition` can revive the key later.
 */
export const retirement =
  (prefix: string, kept: ReadonlySet<string>) =>
  (state: MemoryState): MemoryChange<void> => ({
    state: updateEntries(state, (entry) => {
      const { stableKey = "", inactive } = entry;
      // Without the check for `inactive`, each run would write another version of entries long
      // retired.
      const holds = inactive || !stableKey.startsWith(prefix) || kept.has(stableKey);
      return holds ? entry : revise(entry, { inactive: true, text: RETIRED_TEXT });
    }),
    result: undefined,
  });
