/*
 * Checks the seeds from the catalogue up to the sync between phones. Tests of stored state open a
 * fresh set of modules on a simulated phone, whose writes can be made to fail, and the clock
 * stands shortly before midnight so that a test can step into the next night. The merge test needs
 * no phone: it runs the shape on plain payloads.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { baseOf, mergeCopies } from "@/features/user/sync/merge";
import { DEBUG_SEED_IDS, listStandinDroppableSeedIds, resolveSeedMeta } from "./catalogue";
import { gardenSeedsShape } from "./seedMerge";
import type { GardenSeedsSyncPayload } from "./types";

async function openSeeds() {
  // The stores keep their state in their modules, so a test would otherwise start with the bag of
  // the one before. The imports have to come after the reset to get the new modules, all sharing
  // one phone.
  vi.resetModules();
  return {
    ...(await import("./bag")),
    ...(await import("./atlas")),
    ...(await import("@/features/user/energy/energyStore")),
    phone: (await import("@simulator/phone")).phone,
  };
}

// Only Date is faked: real timers keep running, so awaited storage work can't hang on a stopped
// clock.
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-03-01T23:50:00+08:00"), toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

const DRAWER = { eventId: "E07", seedId: "unread_drawer_seed", eventName: "未读抽屉" };

it("names every seed, also one that it doesn't know", () => {
  // 2 events written out, 28 from the table and 8 seeds of the night school.
  expect(DEBUG_SEED_IDS).toHaveLength(38);
  expect([DEBUG_SEED_IDS[0], DEBUG_SEED_IDS[29], DEBUG_SEED_IDS[30], DEBUG_SEED_IDS[37]]).toEqual([
    ...["seal_bottle", "night_receipt_seed", "drowsiness_seed", "welcome_seed"],
  ]);
  expect(listStandinDroppableSeedIds()).toEqual(DEBUG_SEED_IDS.slice(1));
  expect(resolveSeedMeta("seal_bottle")).toMatchObject({ name: "缄口种", stageReady: "启缄花", source: "封存瓶" });
  // Every object inherits toString, so a plain lookup in the catalogue would find a function here;
  // the check for own keys leads to the fallback.
  expect(resolveSeedMeta("toString")).toMatchObject({ name: "toString", stageReady: "未知形态" });
});

it("pays an act once a night", async () => {
  const seeds = await openSeeds();
  const first = { seedCount: 1, seEarned: 2, alreadyClaimed: false };
  expect(await seeds.completeNightActAndGainSeed({ ...DRAWER, residueNote: "工作群" })).toEqual(first);
  const repeated = { seedCount: 1, seEarned: 0, alreadyClaimed: true };
  // The repeat brings no note, yet the atlas below still has the first one: an act already claimed
  // returns before the atlas is touched.
  expect(await seeds.completeNightActAndGainSeed(DRAWER)).toEqual(repeated);
  expect(await seeds.loadSleepAtlas()).toMatchObject({
    unread_drawer_seed: { sourceEvent: "未读抽屉", lastResidueNote: "工作群", stagesSeen: ["seed"] },
  });
  // Twenty minutes later it is another night, so the same event has a new key and pays again.
  vi.setSystemTime(new Date("2026-03-02T00:10:00+08:00"));
  expect(await seeds.completeNightActAndGainSeed(DRAWER)).toEqual({ ...first, seedCount: 2 });
  // Two nights paid at 2 each; the repeat added nothing.
  expect(seeds.getEnergyAccount().balance).toBe(4);
  // Both nights brought the same kind, which is listed once.
  expect(await seeds.getRecentNightActSeedIds()).toEqual(["unread_drawer_seed"]);
  // Two days on, only the nights of 3 and 4 March count, and neither has an act.
  expect(await seeds.getRecentNightActSeedIds(Date.now() + 2 * 86_400_000)).toEqual([]);
});

it("pays the repeated act that a full phone couldn't keep", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const seeds = await openSeeds();
  seeds.phone.storage.faults.writes = true;
  // The act, its earning and the seed are all taken back in memory, or the second try would count
  // as a repeat and pay nothing.
  expect(await seeds.completeNightActAndGainSeed(DRAWER)).toBeNull();
  expect([await seeds.loadSeedInventory(), await seeds.loadSleepAtlas()]).toEqual([{}, {}]);
  seeds.phone.storage.faults.writes = false;
  expect(await seeds.completeNightActAndGainSeed(DRAWER)).toMatchObject({ seedCount: 1, seEarned: 2 });
  const [inventory, acts] = ["seed_inventory", "night_act"].map((name) => `@velmo_chapter7_${name}_v1`);
  expect(await seeds.phone.storage.store.getItem(inventory ?? "")).toBe('{"unread_drawer_seed":1}');
  expect(await seeds.phone.storage.store.getItem(acts ?? "")).toContain("2026-03-01:E07");
  vi.restoreAllMocks();
});

it("calls no act done that came from the cloud onto a full phone", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const seeds = await openSeeds();
  // The helper act is declared further down, which works because this body runs only after the
  // whole module has been read.
  const done = { inventory: { [DRAWER.seedId]: 1 }, nightActs: act("2026-03-01", DRAWER.eventId, DRAWER.seedId) };
  seeds.phone.storage.faults.writes = true;
  await seeds.applyGardenSeedsFromSync(done, (_local, remote) => remote);
  // The act is known in memory but can't be written, so the answer is null rather than a claim
  // that a restart would undo.
  expect(await seeds.completeNightActAndGainSeed(DRAWER)).toBeNull();
  seeds.phone.storage.faults.writes = false;
  expect(await seeds.completeNightActAndGainSeed(DRAWER)).toMatchObject({ seedCount: 1, alreadyClaimed: true });
  vi.restoreAllMocks();
});

it("sows only what lies in the bag", async () => {
  const seeds = await openSeeds();
  await seeds.addSeedToInventory("calm_seed", 2);
  // The amount is refused before the bag is looked at, so remaining is 0 although two seeds lie
  // there.
  expect(await seeds.consumeSeed("calm_seed", 0)).toEqual({ ok: false, remaining: 0, reason: "invalid_amount" });
  expect(await seeds.consumeSeed("calm_seed", 3)).toEqual({ ok: false, remaining: 2, reason: "insufficient" });
  // Both are started before either has finished. What the first reports as remaining depends on
  // whether the second is already taken off, so only the last number is checked.
  expect(await Promise.all([seeds.consumeSeed("calm_seed"), seeds.consumeSeed("calm_seed")])).toMatchObject([
    { ok: true },
    { ok: true, remaining: 0 },
  ]);
  expect(await seeds.consumeSeed("calm_seed")).toMatchObject({ reason: "insufficient" });
});

/**
 * The key has to be built as completeNightActAndGainSeed builds it, or the repeated act above
 * would not be recognised.
 */
const act = (nightDate: string, eventId: string, seedId: string) => ({
  [`${nightDate}:${eventId}`]: { nightDate, eventId, seedId, seEarned: 2 },
});

/**
 * Every letter brings the same kind of seed, so only reportId tells two of them apart in a merge.
 */
const letter = (reportId: string) => ({ nightDate: "2026-03-02", seedId: "star_seed", reportId });

it("keeps the evenings and letters of both phones, and sows no seed twice", () => {
  const common: GardenSeedsSyncPayload = {
    inventory: { calm_seed: 1, seal_bottle: 1 },
    nightActs: act("2026-03-01", "E01", "seal_bottle"),
    letterSeeds: [],
  };
  const evening = act("2026-03-02", "E01", "seal_bottle");
  const other = act("2026-03-03", "E01", "seal_bottle");
  const mine = {
    inventory: { calm_seed: 1, seal_bottle: 2, star_seed: 2 },
    nightActs: { ...common.nightActs, ...evening },
    letterSeeds: [letter("mine"), letter("written on both")],
  };
  const theirs = {
    inventory: { seal_bottle: 2, star_seed: 2 },
    nightActs: { ...common.nightActs, ...other },
    letterSeeds: [letter("written on both"), letter("theirs")],
  };
  // Three different nights make three seal_bottle. Four letters, one of them on both phones, make
  // three star_seed. The calm_seed was in the common copy and is gone from theirs, so it counts as
  // sown and stays gone.
  expect(mergeCopies(gardenSeedsShape, baseOf(gardenSeedsShape, common), mine, theirs)).toEqual({
    inventory: { seal_bottle: 3, star_seed: 3 },
    nightActs: { ...common.nightActs, ...evening, ...other },
    letterSeeds: [letter("mine"), letter("written on both"), letter("theirs")],
  });
});

it("keeps of one kind what either phone has seen", async () => {
  const seeds = await openSeeds();
  await seeds.recordAtlasPlanted("calm_seed");
  await seeds.recordAtlasHarvested("calm_seed", 5, "ready");
  // A stage seen of a kind that the atlas doesn't hold adds no entry: star_seed is missing from
  // the keys below.
  await seeds.recordAtlasStageSeen("star_seed", "seed");
  const other = { timesPlanted: 3, unlockedAt: "2026-01-01T00:00:00.000Z", stagesSeen: ["seed", "wither"] };
  expect(await seeds.applySleepAtlasFromSync({ calm_seed: other, garden_seed: {} })).toBe(true);
  const atlas = await seeds.loadSleepAtlas();
  expect(Object.keys(atlas).sort()).toEqual(["calm_seed", "garden_seed"]);
  expect(atlas.garden_seed).toMatchObject({ stagesSeen: ["seed"], sourceEvent: "夜校探索", timesPlanted: 0 });
  // The planting counts 1 and 3 give 3, the larger and not the sum, so syncing again can't inflate
  // them. The earlier unlockedAt wins.
  expect(atlas.calm_seed).toMatchObject({
    ...{ timesPlanted: 3, timesHarvested: 1, totalSeEarned: 5, unlockedAt: "2026-01-01T00:00:00.000Z" },
    stagesSeen: ["seed", "wither", "ready", "harvested"],
  });
});

it("keeps what was sealed on the phone without the cloud's consent, whatever comes from there", async () => {
  const seeds = await openSeeds();
  await seeds.completeNightActAndGainSeed({ ...DRAWER, residueNote: "想辞职" });
  const shared = [await seeds.getGardenSeedsForSync(), await seeds.getSleepAtlasForSync()] as const;
  expect(JSON.stringify(shared)).not.toContain("想辞职");
  // This join takes the remote copy whole, so the note can survive only because withOwnNotes puts
  // the phone's own back.
  await seeds.applyGardenSeedsFromSync(structuredClone(shared[0]), (_local, remote) => remote);
  expect(await seeds.applySleepAtlasFromSync(structuredClone(shared[1]))).toBe(false);
  expect(Object.values(seeds.nightActs.get())).toMatchObject([{ residueNote: "想辞职" }]);
  expect(Object.values(seeds.sleepAtlas.get())).toMatchObject([{ lastResidueNote: "想辞职" }]);
});
