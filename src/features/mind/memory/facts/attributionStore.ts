/*
 * Keeps the tags a user gives to nights, as one stored history that follows the account. Changes
 * go through history.change, and what was read from storage or sync first passes readHistory. An
 * entry's date has no year, so nightOf works it out from savedAt, and reads for one night or the
 * latest nights skip entries whose night is no longer plausible. After a change of tags, the
 * night's tags are also sent out as facts, without the caller waiting for them.
 */
import { createLog } from "@/core/log";
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { manualNightDate } from "@/features/nights/sleep/ingest/nights";
import { isPlausibleNightDate } from "@/features/nights/sleep/nightDate";
import { byId, type MergeShape } from "@/features/user/sync/merge";
import { kv } from "@/platform/kv";
import { emitUserFacts } from "./emitUserFacts";
import { tagLabel } from "./tagCorrelations";

const log = createLog("AttributionStore");

/** The user's own guess at what shaped one night. */
export interface AttributionEntry {
  /** MM-DD, as the night's record has it. */
  date: string;
  tags: string[];
  /**
   * Milliseconds, and more than a record of the change: it decides which year the date belongs to.
   * 0 stands for unknown.
   */
  savedAt: number;
}

export interface AttributionHistory {
  entries: AttributionEntry[];
}

/**
 * An entry needs a date that isn't empty and a list of tags, though that list may be empty. A
 * missing time becomes 0 and doesn't cost the entry.
 */
function readEntry(value: unknown): AttributionEntry | undefined {
  const entry = asRecord(value);
  const date = asText(entry?.date);
  const tags = asListOf(entry?.tags, asText);
  return date && tags ? { date, tags, savedAt: asNumber(entry?.savedAt) ?? 0 } : undefined;
}

function readHistory(value: unknown): AttributionHistory | undefined {
  const entries = asListOf(asRecord(value)?.entries, readEntry);
  return entries && { entries };
}

const history = createStoredState<AttributionHistory>({
  key: "@velmo_attributions",
  storage: kv,
  follows: "account",
  syncDomain: "attributions",
  empty: () => ({ entries: [] }),
  decode: readHistory,
});

/**
 * The key is the bare MM-DD, so the same day of two years counts as one entry.
 */
const byDate = byId<AttributionEntry>(({ date }) => date);
/** Guesses of two phones come together night by night. */
export const attributionMergeShape: MergeShape<AttributionHistory> = {
  split: ({ entries }) => byDate.split(entries),
  unite: (pieces) => ({ entries: byDate.unite(pieces) }),
  blank: { entries: [] },
};

export const isAttributionHistory = (value: unknown): boolean => readHistory(value) !== undefined;
export const getAttributionHistory = (): Promise<AttributionHistory> => history.load();

/** The night of a guess, whose date has no year: that is the one in which it was saved. */
const nightOf = ({ date, savedAt }: AttributionEntry) => manualNightDate(date, savedAt || undefined);
/** What was said a year ago is said of another night. */
const isCurrent = (entry: AttributionEntry) => isPlausibleNightDate(nightOf(entry));

/**
 * An entry from an earlier year answers like no entry at all: an empty list.
 */
const tagsOf = ({ entries }: AttributionHistory, date: string) =>
  entries.find((entry) => entry.date === date && isCurrent(entry))?.tags ?? [];

export const getAttribution = async (date: string): Promise<string[]> => tagsOf(await history.load(), date);

/** The latest nights first. */
export async function getRecentAttributions(limit = 7): Promise<AttributionEntry[]> {
  // filter makes a new array, so the sort leaves the stored order alone. Sorting goes by the full
  // night, not by MM-DD: in January, 01-01 has to come before 12-31. The limit is applied last, to
  // current entries.
  const { entries } = await history.load();
  return entries
    .filter(isCurrent)
    .sort((a, b) => (nightOf(a) < nightOf(b) ? 1 : -1))
    .slice(0, limit);
}

/**
 * Makes one fact for each tag, all with the same time. The stable key joins night and tag, as in
 * behavior.attribution.tag@06-08:noise, so sending the same tag again gives the same key.
 */
export async function emitFactsFromAttribution(date: string, tags: readonly string[]): Promise<void> {
  const observedAt = new Date().toISOString();
  await emitUserFacts(
    tags.map((tag) => ({
      domain: "behavior",
      key: "behavior.attribution.tag",
      value: tagLabel(tag),
      stableKey: `behavior.attribution.tag@${date}:${tag}`,
      displayText: `归因：${tagLabel(tag)}`,
      observedAt,
      confidence: "high",
      source: { type: "attribution", refType: "checkin", refId: date, label: "天气归因卡" },
    })),
  );
}

/** Changes one night's tags; answers the new ones. */
async function changeTags(date: string, update: (tags: string[]) => string[]): Promise<string[]> {
  // The update runs inside the change, on the entries handed to it, and not on a copy read earlier
  // that another change may have overtaken.
  const isStored = await history.change(({ entries }) => {
    // Tags of an earlier year don't carry over: if 06-08 held "noise" from last year, toggling
    // "tea" gives just "tea". The new savedAt moves the entry to the present year.
    const entry = { date, tags: update(tagsOf({ entries }, date)), savedAt: Date.now() };
    const isKnown = entries.some((known) => known.date === date);
    // A known date is replaced in its place, even when its entry is out of date, so there is no
    // second entry for the same MM-DD.
    return { entries: isKnown ? entries.map((known) => (known.date === date ? entry : known)) : [...entries, entry] };
  });
  if (!isStored) log.warn("保存失败:", date);
  // Read back from the state instead of taken from the update, so callers and facts get what the
  // history holds now, also after a failed save.
  const tags = tagsOf(history.get(), date);
  // Not awaited, and its failure is swallowed: the tags are the user's input, and facts that can't
  // be sent must neither delay nor fail the change.
  void emitFactsFromAttribution(date, tags).catch(() => undefined);
  return tags;
}

export async function saveAttribution(date: string, tags: readonly string[]): Promise<void> {
  await changeTags(date, () => [...tags]);
}

export const toggleAttributionTag = (date: string, tag: string): Promise<string[]> =>
  changeTags(date, (tags) => (tags.includes(tag) ? tags.filter((known) => known !== tag) : [...tags, tag]));

export async function deleteAttribution(date: string): Promise<void> {
  // Goes by MM-DD alone, so an entry of an earlier year is removed as well.
  const isStored = await history.change(({ entries }) => ({ entries: entries.filter((entry) => entry.date !== date) }));
  if (!isStored) log.warn("删除失败:", date);
}

/** Data without a list of entries is left alone: nothing could be saved over it again. */
export async function applyAttributionsFromSync(
  data: unknown,
  join: (local: AttributionHistory, remote: AttributionHistory) => AttributionHistory = (_, remote) => remote,
): Promise<void> {
  // Anything unreadable ends here, before the local history is touched. The join then runs inside
  // the change, against the local entries of that moment; without one given, the remote history
  // replaces them whole.
  const remote = readHistory(data);
  if (!remote) return;
  if (!(await history.change((local) => join(local, remote), { push: false }))) log.warn("同步写入失败:");
}
