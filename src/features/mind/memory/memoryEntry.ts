import { asFlag, asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { momentAfter } from "@/core/time";
import { MEMORY_KINDS, MEMORY_SOURCES, type MemoryEntry, type MemoryState } from "./types";

const LONGEST_NAME = 256;
const LONGEST_TEXT = 4096;
const LONGEST_IDENTITY = 300;
const MOST_TAGS = 20;

/** Epoch milliseconds; 0 for anything that names no moment. */
export const timeOf = (value: unknown): number => (typeof value === "string" && Date.parse(value)) || 0;
export const versionTime = ({ updatedAt, createdAt }: MemoryEntry): number => timeOf(updatedAt ?? createdAt);

const asTime = (value: unknown) => (timeOf(value) ? asText(value) : undefined);
const asName = (value: unknown) => (typeof value === "string" && value.length <= LONGEST_NAME ? value : undefined);
const asMark = (value: unknown) => (value === true ? true : undefined);

/** What a memory is known by on every phone. */
export const memoryIdentity = ({ id, stableKey }: Pick<MemoryEntry, "id" | "stableKey">): string =>
  stableKey ? `memory.stable.${stableKey}` : `memory.id.${id}`;

const isMemoryIdentity = (text: string): boolean => /^memory\.(stable|id)\./.test(text);

/** The value as a memory, with its fields in the order of the stored form; `undefined` when it is none. */
export function normalizeEntry(value: unknown): MemoryEntry | undefined {
  const stored = asRecord(value);
  const id = asName(stored?.id);
  const text = asText(stored?.text);
  const kind = asOneOf(stored?.kind, MEMORY_KINDS);
  const source = asOneOf(stored?.source, MEMORY_SOURCES);
  const salience = asNumber(stored?.salience);
  const createdAt = asTime(stored?.createdAt);
  if (!stored || !id || !text?.trim() || text.length > LONGEST_TEXT) return undefined;
  if (!kind || !source || salience === undefined || !createdAt) return undefined;
  const entry: MemoryEntry = {
    id,
    text: text.trim(),
    kind,
    source,
    salience: Math.min(1, Math.max(0, salience)),
    createdAt,
    updatedAt: asTime(stored.updatedAt),
    lastUsedAt: asTime(stored.lastUsedAt),
    followUpAt: asTime(stored.followUpAt),
    tags: asListOf(stored.tags, (tag) => asName(tag) || undefined)?.slice(0, MOST_TAGS),
    pending: asMark(stored.pending),
    stableKey: asName(stored.stableKey),
    followUpDone: asMark(stored.followUpDone),
    aiEligible: asFlag(stored.aiEligible),
    aiDecidedAt: asTime(stored.aiDecidedAt),
    sourceMessageId: asName(stored.sourceMessageId),
    sourceVerified: asMark(stored.sourceVerified),
    inactive: asMark(stored.inactive),
  };
  return withoutGaps(entry);
}

function withoutGaps<T extends object>(record: T): T {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;
}

/** When the user last said whether the AI may use it. Early versions kept no time for that but the memory's own. */
export const decidedAt = ({ aiEligible, aiDecidedAt, updatedAt, createdAt }: MemoryEntry): string | undefined =>
  aiEligible === undefined ? undefined : (aiDecidedAt ?? updatedAt ?? createdAt);

/** A moment that counts as later than the version it replaces, even when the phone's clock went back. */
export const nextVersionAt = (previous: MemoryEntry | undefined): string =>
  momentAfter([previous && (previous.updatedAt ?? previous.createdAt)]);

/** The next version of a memory; a field given as `undefined` is dropped. */
export function revise(entry: MemoryEntry, changes: Partial<MemoryEntry>): MemoryEntry {
  const [updatedAt, aiDecidedAt] = [nextVersionAt(entry), decidedAt(entry)];
  const revised = normalizeEntry({ ...entry, aiDecidedAt, ...changes, updatedAt });
  if (!revised) throw new Error("invalid_memory");
  return revised;
}

/** A stored or received state, in the older form also as a bare list; `undefined` for anything else. */
export function decodeMemoryState(value: unknown): MemoryState | undefined {
  const stored = Array.isArray(value) ? { entries: value } : asRecord(value);
  const entries = asListOf(stored?.entries, normalizeEntry);
  if (!stored || !entries) return undefined;
  const { deletedIds, contextCutoffAt, clearedAt }: Record<string, unknown> = stored;
  const asIdentity = (id: unknown) =>
    typeof id === "string" && id.length <= LONGEST_IDENTITY && isMemoryIdentity(id) ? id : undefined;
  return withoutGaps({
    entries,
    deletedIds: asListOf(deletedIds, asIdentity) ?? [],
    contextCutoffAt: asTime(contextCutoffAt),
    clearedAt: asTime(clearedAt),
  });
}
