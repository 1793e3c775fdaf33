/*
 * Keeps an atlas of the kinds of seed a user has had, with counts, stages seen and a last note.
 * Changes are built from functions that return the very object they got when nothing is new, and
 * are run by the stored state, which follows the account. Stored and synced data pass through the
 * same reader. Sync has two halves: one gives the atlas out, without notes where consent is
 * lacking, the other unites the server's entries with the phone's.
 */
import { asListOf, asNumberFrom, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { getPrivacyConsentSync, loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { kv } from "@/platform/kv";
import { resolveSeedMeta } from "./catalogue";
import type { SeenStage, SleepAtlas, SleepAtlasEntry } from "./types";

const STAGES: readonly SeenStage[] = ["seed", "sprout", "half", "ready", "harvested", "wither"];
const asCount = asNumberFrom(0, 1e9);

/**
 * ISO times in UTC sort as text in order of time; the sorting of entries and the uniting of two
 * phones rely on it.
 */
const newEntry = (seedId: string): SleepAtlasEntry => ({
  seedId,
  unlockedAt: new Date().toISOString(),
  timesPlanted: 0,
  timesHarvested: 0,
  totalSeEarned: 0,
  stagesSeen: ["seed"],
  sourceEvent: resolveSeedMeta(seedId).source,
});

/** A stored entry; what is missing is as in a new one. */
function readEntry(seedId: string, stored: unknown): SleepAtlasEntry | undefined {
  const record = asRecord(stored);
  if (!record) return undefined;
  const blank = newEntry(seedId);
  const lastResidueNote = asText(record.lastResidueNote);
  // Stages that aren't in the list above are dropped on reading.
  const stages = asListOf(record.stagesSeen, (stage) => asOneOf(stage, STAGES)) ?? [];
  // The id is the key under which the entry lay, whatever the entry itself says. Repeated stages
  // are folded together, and a list left empty becomes that of a new entry, so `stagesSeen` always
  // holds something.
  return {
    seedId,
    unlockedAt: asText(record.unlockedAt) ?? blank.unlockedAt,
    timesPlanted: asCount(record.timesPlanted) ?? 0,
    timesHarvested: asCount(record.timesHarvested) ?? 0,
    totalSeEarned: asCount(record.totalSeEarned) ?? 0,
    stagesSeen: stages.length ? [...new Set(stages)] : blank.stagesSeen,
    sourceEvent: asText(record.sourceEvent) || blank.sourceEvent,
    ...(lastResidueNote && { lastResidueNote }),
  };
}

function readAtlas(stored: unknown): SleepAtlas | undefined {
  const record = asRecord(stored);
  // An entry that is no record is left out and the rest survive.
  const entries = Object.entries(record ?? {}).flatMap(([id, entry]) => readEntry(id, entry) ?? []);
  // Data that is no record at all gives undefined, which callers can tell from an empty atlas.
  return record && Object.fromEntries(entries.map((entry) => [entry.seedId, entry]));
}

/** One entry for each kind of seed that the user ever had. For screens, through `useStored`. */
export const sleepAtlas = createStoredState<SleepAtlas>({
  key: "@velmo_chapter7_sleep_atlas_v1",
  storage: kv,
  follows: "account",
  syncDomain: "sleep_atlas",
  empty: () => ({}),
  decode: readAtlas,
});

export const loadSleepAtlas = (): Promise<SleepAtlas> => sleepAtlas.load();
export const subscribeSleepAtlas = (listener: () => void): (() => void) => sleepAtlas.subscribe(() => listener());

/**
 * Oldest first. `Object.values` makes a fresh array, so sorting it leaves the atlas untouched.
 */
export const atlasEntries = (atlas: SleepAtlas): SleepAtlasEntry[] =>
  Object.values(atlas).sort((a, b) => Number(a.unlockedAt > b.unlockedAt) - Number(a.unlockedAt < b.unlockedAt));

/**
 * Adds only stages not yet there, at the end, and returns the same entry when there are none; the
 * comparison in `changeEntry` depends on that.
 */
const withStages = (entry: SleepAtlasEntry, ...stages: readonly SeenStage[]): SleepAtlasEntry => {
  const fresh = stages.filter((stage) => !entry.stagesSeen.includes(stage));
  return fresh.length ? { ...entry, stagesSeen: [...entry.stagesSeen, ...fresh] } : entry;
};

/**
 * Returns a function from atlas to atlas, fit for the store's `change`. For an unknown kind
 * `known` is undefined, so the new entry is always added, even if the update alters nothing.
 */
const changeEntry = (seedId: string, update: (entry: SleepAtlasEntry) => SleepAtlasEntry) => (atlas: SleepAtlas) => {
  const known = atlas[seedId];
  const next = update(known ?? newEntry(seedId));
  return next === known ? atlas : { ...atlas, [seedId]: next };
};

/**
 * A field that is missing or empty leaves what is stored as it is; it can't erase a note.
 */
export interface AtlasUnlock {
  residueNote?: string | undefined;
  sourceEvent?: string | undefined;
}

function unlocked(entry: SleepAtlasEntry, { residueNote, sourceEvent }: AtlasUnlock): SleepAtlasEntry {
  const next = withStages(entry, "seed");
  // Only words that are given and differ count as a change; unlocking the same seed again with the
  // same note returns the entry itself.
  const isSame =
    (!residueNote || residueNote === next.lastResidueNote) && (!sourceEvent || sourceEvent === next.sourceEvent);
  return isSame
    ? next
    : { ...next, ...(residueNote && { lastResidueNote: residueNote }), ...(sourceEvent && { sourceEvent }) };
}

/** Unlocks seeds, all in one change: the garden tells whatever lies in the bag and stands on its plots. */
export const unlockAtlasSeeds = (seeds: readonly ({ seedId: string } & AtlasUnlock)[]): Promise<boolean> =>
  sleepAtlas.change((atlas) =>
    seeds.reduce((all, { seedId, ...told }) => changeEntry(seedId, (entry) => unlocked(entry, told))(all), atlas),
  );

export const unlockAtlasSeed = (seedId: string, told: AtlasUnlock = {}): Promise<boolean> =>
  unlockAtlasSeeds([{ seedId, ...told }]);

/**
 * Counts at every call, so it must be called once for each planting. A kind not yet in the atlas
 * gets its entry here, with a count of 1.
 */
export const recordAtlasPlanted = (seedId: string, stage: SeenStage = "seed"): Promise<boolean> =>
  sleepAtlas.change(
    changeEntry(seedId, (entry) => ({ ...withStages(entry, stage), timesPlanted: entry.timesPlanted + 1 })),
  );

export function recordAtlasHarvested(seedId: string, earned: number, stage: SeenStage): Promise<boolean> {
  // From "ready" or "half" the stage "harvested" is noted too; any other stage is noted alone,
  // though the harvest still counts below.
  const stages: SeenStage[] = stage === "ready" || stage === "half" ? [stage, "harvested"] : [stage];
  // Negative earnings add nothing, so the total never falls.
  return sleepAtlas.change(
    changeEntry(seedId, (entry) => ({
      ...withStages(entry, ...stages),
      timesHarvested: entry.timesHarvested + 1,
      totalSeEarned: entry.totalSeEarned + Math.max(0, earned),
    })),
  );
}

/** An empty plot shows no stage, and a seed alone is no news of a kind that the user never had. */
export async function recordAtlasStageSeen(seedId: string, stage: SeenStage | "empty"): Promise<void> {
  if (stage === "empty") return;
  await sleepAtlas.change((atlas) =>
    atlas[seedId] || stage !== "seed" ? changeEntry(seedId, (entry) => withStages(entry, stage))(atlas) : atlas,
  );
}

/** What two phones saw of one kind: nothing that either has counted is taken back. */
function uniteEntries(mine: SleepAtlasEntry, theirs: SleepAtlasEntry): SleepAtlasEntry {
  // The side with more plantings counts as newer, and on a tie it is this phone's. Its note and
  // source win; the older side's note stays if the newer has none.
  const [older, newer] = mine.timesPlanted < theirs.timesPlanted ? [mine, theirs] : [theirs, mine];
  // The larger count, not the sum, as both sides may have counted the same events: 2 plantings and
  // 2 harvests against 3 and 1 give 3 and 2. Uniting again changes nothing.
  const most = (key: "timesPlanted" | "timesHarvested" | "totalSeEarned") => Math.max(mine[key], theirs[key]);
  return {
    ...older,
    ...newer,
    unlockedAt: [mine.unlockedAt, theirs.unlockedAt].sort()[0] ?? mine.unlockedAt,
    timesPlanted: most("timesPlanted"),
    timesHarvested: most("timesHarvested"),
    totalSeEarned: most("totalSeEarned"),
    stagesSeen: withStages(theirs, ...mine.stagesSeen).stagesSeen,
  };
}

/**
 * Compares the JSON text, so the order of keys and of stages matters. United stages therefore
 * begin in the server's order.
 */
const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Without the consent for the cloud, what the user sealed stays on the phone. */
const share = (atlas: SleepAtlas): SleepAtlas =>
  getPrivacyConsentSync().cloudHealthSync
    ? atlas
    : Object.fromEntries(Object.entries(atlas).map(([id, { lastResidueNote: _, ...entry }]) => [id, entry]));

export async function getSleepAtlasForSync(): Promise<SleepAtlas> {
  // The consent is loaded alongside because `share` reads it synchronously.
  const [atlas] = await Promise.all([sleepAtlas.load(), loadPrivacyConsent()]);
  return share(atlas);
}

/** Entries are never removed, so both sides keep theirs. Answers whether the phone then knows more than the server. */
export async function applySleepAtlasFromSync(data: unknown): Promise<boolean> {
  const remote = readAtlas(data);
  if (!remote) return false;
  await sleepAtlas.change(
    (local) => {
      // Keeps the phone's own object where uniting brought nothing.
      const both = Object.entries(local).map(([id, mine]) => {
        const theirs = remote[id];
        const united = theirs ? uniteEntries(mine, theirs) : mine;
        return [id, isSame(united, mine) ? mine : united] as const;
      });
      // The server's entries come first and the united ones overwrite them: kinds known only there
      // are added, and kinds known here keep what the phone had.
      const next = { ...remote, ...Object.fromEntries(both) };
      return isSame(next, local) ? local : next;
    },
    { push: false },
  );
  // Compared in the form in which it would be sent, so a note held back for want of consent isn't
  // by itself news for the server.
  const known = share(sleepAtlas.get());
  return Object.entries(known).some(([id, entry]) => !isSame(entry, remote[id]));
}
