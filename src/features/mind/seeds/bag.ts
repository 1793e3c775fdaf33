import { asArray, asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { rollCivilDays } from "@/core/time";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { getPrivacyConsentSync, loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { kv } from "@/platform/kv";
import { unlockAtlasSeed } from "./atlas";
import { loadEarnings, noteEarning, payEarnings } from "./earnings";
import { NIGHT_EVENT_E01 } from "./events";
import { withOwnNotes, withoutNotes } from "./seedMerge";
import type { GardenSeedsSyncPayload, LetterSeed, NightActRecord, NightActs, SeedInventory } from "./types";

const ACT_PAY = 2;
const shared = { storage: kv, follows: "account", syncDomain: "garden_seeds", notesOn: "garden_seeds" } as const;

const readCount = (value: unknown) => Math.floor(Math.max(0, asNumber(value) ?? 0));
const withoutEmpty = (counts: SeedInventory): SeedInventory =>
  Object.fromEntries(Object.entries(counts).filter(([, count]) => count > 0));

function readInventory(stored: unknown): SeedInventory | undefined {
  const counts = Object.entries(asRecord(stored) ?? {}).map(([id, count]) => [id, readCount(count)]);
  return asRecord(stored) && withoutEmpty(Object.fromEntries(counts));
}

function readAct(stored: unknown): NightActRecord | undefined {
  const record = asRecord(stored);
  const [nightDate, eventId, seedId] = [record?.nightDate, record?.eventId, record?.seedId].map(asText);
  return record && nightDate && eventId && seedId
    ? { ...(record as object), nightDate, eventId, seedId, seEarned: asNumber(record.seEarned) ?? ACT_PAY }
    : undefined;
}

function readActs(stored: unknown): NightActs | undefined {
  const acts = Object.entries(asRecord(stored) ?? {}).map(([key, act]) => [key, readAct(act)] as const);
  return asRecord(stored) && (Object.fromEntries(acts.filter(([, act]) => act)) as NightActs);
}

function readLetterSeed(stored: unknown): LetterSeed | undefined {
  const record = asRecord(stored);
  const [nightDate, seedId, reportId] = [record?.nightDate, record?.seedId, record?.reportId].map(asText);
  return nightDate && seedId && reportId ? { nightDate, seedId, reportId } : undefined;
}

const bag = createStoredState<SeedInventory>({
  ...shared,
  key: "@velmo_chapter7_seed_inventory_v1",
  empty: () => ({}),
  decode: readInventory,
});
const acts = createStoredState<NightActs>({
  ...shared,
  key: "@velmo_chapter7_night_act_v1",
  empty: () => ({}),
  decode: readActs,
});
const letters = createStoredState<readonly LetterSeed[]>({
  ...shared,
  key: "@velmo_standin_garden_seed_drop_v1",
  empty: () => [],
  // Early versions kept the last one alone.
  decode: (stored) =>
    stored === undefined
      ? undefined
      : asListOf([stored, ...(asArray(asRecord(stored)?.earlier) ?? [])], readLetterSeed),
  encode: ([last, ...earlier]) => (last ? { ...last, earlier } : null),
});

/** Bag and acts for screens, through `useStored`. */
export const seedInventory = bag;
export const nightActs = acts;

export const loadSeedInventory = (): Promise<SeedInventory> => bag.load();
export const subscribeSeedInventory = (listener: () => void): (() => void) => bag.subscribe(() => listener());

export const inventoryEntries = (inventory: SeedInventory): { seedId: string; count: number }[] =>
  Object.entries(inventory)
    .filter(([, count]) => count > 0)
    .map(([seedId, count]) => ({ seedId, count }))
    .sort((a, b) => (a.seedId < b.seedId ? -1 : 1));

export const inventoryTotal = (inventory: SeedInventory): number =>
  inventoryEntries(inventory).reduce((sum, { count }) => sum + count, 0);

export const getInventoryTotalSync = (): number => inventoryTotal(bag.get());

const put = (seedId: string, amount: number) => (counts: SeedInventory) =>
  withoutEmpty({ ...counts, [seedId]: (counts[seedId] ?? 0) + amount });

/** Adds seeds; answers how many there are now; null when that could not be stored. */
export async function addSeedToInventory(seedId: string, amount = 1): Promise<number | null> {
  const isStored = await bag.change(put(seedId, amount));
  return isStored ? (bag.get()[seedId] ?? 0) : null;
}

/** Puts seeds back, all in one write; answers whether they lie in the bag. */
export const returnSeeds = (seedIds: readonly string[]): Promise<boolean> =>
  bag.change((counts) => seedIds.reduce((all, seedId) => put(seedId, 1)(all), counts));

export interface ConsumedSeed {
  ok: boolean;
  remaining: number;
  reason?: "invalid_amount" | "insufficient" | "not_stored";
}

export async function consumeSeed(seedId: string, amount = 1): Promise<ConsumedSeed> {
  if (!(amount > 0)) return { ok: false, remaining: 0, reason: "invalid_amount" };
  await bag.load();
  const count = bag.get()[seedId] ?? 0;
  if (count < amount) return { ok: false, remaining: count, reason: "insufficient" };
  const isStored = await bag.change(put(seedId, -amount));
  if (isStored) return { ok: true, remaining: bag.get()[seedId] ?? 0 };
  void bag.change(put(seedId, amount));
  return { ok: false, remaining: count, reason: "not_stored" };
}

/** Puts a seed into the bag, in one write with the record of where it came from, which `forget` takes back. */
async function gainSeed(seedId: string, forget: () => void): Promise<number | null> {
  const scope = captureMemoryScope();
  const seedCount = await addSeedToInventory(seedId);
  if (!isMemoryScopeCurrent(scope)) return null;
  if (seedCount === null) {
    forget();
    void bag.change(put(seedId, -1));
  }
  return seedCount;
}

export const loadLetterSeeds = (): Promise<readonly LetterSeed[]> => letters.load();

/** Answers whether the letter's seed lies in the bag. */
export async function addLetterSeed(seed: LetterSeed): Promise<boolean> {
  void letters.change((all) => [seed, ...all], { waits: true });
  const forget = () => void letters.change((all) => all.filter((other) => other !== seed), { waits: true });
  return (await gainSeed(seed.seedId, forget)) !== null;
}

interface FinishedAct extends Pick<NightActRecord, "eventId" | "seedId" | "residueId" | "residueNote"> {
  eventName?: string;
}

export interface NightActReward {
  seedCount: number;
  seEarned: number;
  /** The same act was paid for this night already. */
  alreadyClaimed: boolean;
}

const without = (key: string) => (all: NightActs) =>
  Object.fromEntries(Object.entries(all).filter(([other]) => other !== key));

/**
 * The one reward behind every act: a seed, its place in the atlas and some energy, once for each night and event. Null
 * when it could not be stored; then the act isn't recorded either, and a repeat pays.
 */
export async function completeNightActAndGainSeed(act: FinishedAct): Promise<NightActReward | null> {
  const { eventName = NIGHT_EVENT_E01.name, ...done } = act;
  const scope = captureMemoryScope();
  await Promise.all([bag.load(), acts.load(), loadEarnings()]);
  if (!isMemoryScopeCurrent(scope) || !bag.isLoaded() || !acts.isLoaded()) return null;
  const nightDate = getNightDateFromDate();
  const key = `${nightDate}:${done.eventId}`;
  const { seedId, residueNote } = done;
  if (acts.get()[key]) {
    // It may have come from the cloud onto a full phone, and be gone at the next start.
    const isStored = await acts.change((all) => all);
    return isStored ? { seedCount: bag.get()[seedId] ?? 0, seEarned: 0, alreadyClaimed: true } : null;
  }
  // The act is written in one with the seed.
  void acts.change((all) => ({ ...all, [key]: { nightDate, ...done, seEarned: ACT_PAY } }), { waits: true });
  const description = `入夜仪式 · ${eventName}`;
  const forgo = noteEarning({ claimType: "chapter7_night_act", sourceId: key, amount: ACT_PAY, description });
  const seedCount = await gainSeed(seedId, () => {
    void acts.change(without(key), { waits: true });
    forgo();
  });
  if (seedCount === null) return null;
  void unlockAtlasSeed(seedId, { residueNote, sourceEvent: eventName });
  await payEarnings();
  return { seedCount, seEarned: ACT_PAY, alreadyClaimed: false };
}

/** The kinds that were earned in the night of this moment or the one before. */
export async function getRecentNightActSeedIds(at = Date.now()): Promise<string[]> {
  const night = getNightDateFromDate(at);
  const nights = [night, rollCivilDays(night, -1)];
  const recent = Object.values(await acts.load()).filter(({ nightDate }) => nights.includes(nightDate));
  return [...new Set(recent.map(({ seedId }) => seedId))];
}

/** Without the consent for the cloud, what the user sealed stays on the phone. */
function held(): GardenSeedsSyncPayload {
  const all = { inventory: bag.get(), nightActs: acts.get(), letterSeeds: letters.get() };
  return getPrivacyConsentSync().cloudHealthSync ? all : withoutNotes(all);
}

export async function getGardenSeedsForSync(): Promise<GardenSeedsSyncPayload> {
  await Promise.all([bag.load(), acts.load(), letters.load(), loadPrivacyConsent()]);
  return held();
}

/** A part that is missing or malformed leaves the phone's own as it is. */
export async function applyGardenSeedsFromSync(
  data: unknown,
  join: (local: GardenSeedsSyncPayload, remote: GardenSeedsSyncPayload) => GardenSeedsSyncPayload,
): Promise<void> {
  const local = await getGardenSeedsForSync();
  const { inventory = local.inventory, nightActs: done = local.nightActs } = {
    inventory: readInventory(asRecord(data)?.inventory),
    nightActs: readActs(asRecord(data)?.nightActs),
  };
  // Early versions count a letter's seed among the rest.
  const letterSeeds = asListOf(asRecord(data)?.letterSeeds, readLetterSeed) ?? [];
  const joined = join(held(), { inventory, nightActs: done, letterSeeds });
  void acts.change((own) => withOwnNotes(joined.nightActs, own), { push: false, waits: true });
  void letters.change(() => joined.letterSeeds, { push: false, waits: true });
  await bag.change(() => joined.inventory, { push: false });
  await acts.change((all) => all, { push: false });
}
