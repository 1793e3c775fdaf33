/*
 * Tries the garden out on whole phones: `open` starts an app, gathers the functions of its modules
 * in one object and adds helpers to sow, sleep and look. A new server is started for each test,
 * can be told to fail through `server.faults`, and shows through `onServer` what it holds. Only
 * `Date` is faked, so delays, polling and network waits run in real time. A morning goes in a
 * fixed order: set the clock, store the night, clear the pests, look, then compare `looks`.
 */
import { type RunningServer, startServer } from "@server/app";
import { storedCheckInNight as checkInNight, storedRingNight as ringNight } from "@tests/kits/nights";
import { CODE, type Disk, startApp } from "@tests/phones";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { NightUpdate, StoredNight } from "@/features/nights/sleep/types";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import type { GardenPublishSnapshot } from "./gardenApi";

const ANNA = "13800138000";
const BEN = "13900139000";

let server: RunningServer;
beforeEach(async () => {
  // `error` stays loud, so real trouble still shows in the output.
  for (const level of ["warn", "log", "info"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  await server.close();
});

/** On a clock in China. */
const at = (date: string, time: string) =>
  void vi.useFakeTimers({ now: new Date(`${date}T${time}:00+08:00`), toFake: ["Date"] });
/**
 * Two digits, as the app's dates have them: `day(2)` is "2026-03-02".
 */
const day = (date: number) => `2026-03-${String(date).padStart(2, "0")}`;

/** The app on a phone as it was left. Without a server's address it stands alone. */
async function open(left?: { disk: Disk }, url = server.url) {
  // The disk is copied, so that the phone left behind and the new one don't write into each other.
  // `open(phone)` thus plays an app that was killed and started again.
  const app = await startApp({ url }, structuredClone(left?.disk));
  // Imported only once the app has started, so that each phone works with its own module state. An
  // `import` later in a test gets the modules of the phone opened last.
  const [garden, days, deeds, bag, atlas, visits, upload, nourish, plan, consumption, help, hints] = await Promise.all([
    import("./dreamGarden"),
    import("./gardenDay"),
    import("./deeds"),
    import("@/features/mind/seeds/bag"),
    import("@/features/mind/seeds/atlas"),
    import("../peers/visits"),
    import("./upload"),
    import("../rules/nourish"),
    import("@/features/user/planMode/planMode"),
    import("@/features/nights/sleep/consumptionState"),
    import("./inboundHelp"),
    import("../rules/help"),
  ]);
  // Worked out anew at each look, as the clock, the nights and the plan may have changed since.
  const now = () => {
    const state = consumption.buildConsumptionSleepState();
    return { nourish: nourish.nourishOfNight(state, plan.currentPlanMode()), nightDate: state.targetNightDate };
  };
  return {
    ...{ ...app, ...garden, ...days, ...deeds, ...bag, ...atlas, ...visits, ...upload, ...plan, ...help, ...hints },
    // A function, so that a test reads the plants of this moment and not those at opening.
    plants: () => garden.dreamGarden.get().plants,
    /** What each plant looks like, as "plot vigor wither". */
    looks: () =>
      garden.dreamGarden.get().plants.map(({ plotIndex, vigor, wither }) => `${plotIndex} ${vigor} ${wither}`),
    /** Looks at the garden as its page does, and waits until the server has been heard. */
    async look() {
      // Nights have to be loaded before `now`, which reads them without waiting. The feeding comes
      // before the settling, and the night's result goes back to the test for its `kind` and
      // `canHarvest`.
      await app.loadSleepNights();
      const night = now();
      await days.ensureGardenNourishedToday(night.nourish, night.nightDate);
      await days.settleGarden(night);
      return night.nourish;
    },
    // Puts the seed into the bag first, so that a refusal is about the plot or the storage and not
    // about a missing seed. Without a plot the next free one is taken.
    async sow(seedId: string, plotIndex?: number) {
      await bag.addSeedToInventory(seedId);
      return deeds.plantFromInventory({ seedId, plotIndex });
    },
    sleep: (night: NightUpdate) => app.upsertSleepNight(night),
    /** No monster is to weigh on what a test asks about. */
    clear: () => garden.dreamGarden.change((state) => ({ ...state, pests: [] })),
  };
}
type Phone = Awaited<ReturnType<typeof open>>;

const rich = (date: string) => ringNight(date, { durationMinutes: 480, score: 88 });
/**
 * 380 of 400 minutes are deep sleep, as a phone lying still would have it. Such a night must
 * neither make a plant grow nor harm it.
 */
const stillPhone = (date: string) =>
  ringNight(date, {
    primarySource: "phone_motion",
    durationMinutes: 400,
    deepMinutes: 380,
    lightMinutes: 20,
    remMinutes: 0,
  });
/**
 * A measured bad night: it adds 2 to a plant's wither and sets it back to a bud.
 */
const hurt = (date: string) =>
  ringNight(date, { durationMinutes: 200, score: 30, deepMinutes: 5, latencyMinutes: 90, awakenings: 6 });
const onServer = () => server.store.list<GardenPublishSnapshot>("garden").map(({ value }) => value);

describe("a night", () => {
  // The night arrives in two pieces, 180 minutes at 03:10 and the whole 480 at 07:50. Neither look
  // changes the plant, since the garden's day turns at 08:00. At 08:05 the whole night makes it
  // bloom, and the look at 22:00 adds nothing.
  it("feeds the garden once, as a whole", async () => {
    const phone = await open(undefined, "");
    at(day(1), "22:30");
    await phone.sleep(rich(day(1)));
    await phone.look();
    await phone.sow("calm_seed");
    const looked: string[] = [];
    async function look(time: string, night?: StoredNight) {
      at(day(2), time);
      if (night) await phone.sleep(night);
      await phone.clear();
      await phone.look();
      looked.push(`${time} ${phone.looks()}`);
    }
    await look("03:10", ringNight(day(2), { from: "23:50", durationMinutes: 180, score: 40 }));
    await look("07:50", rich(day(2)));
    await look("08:05");
    await look("22:00");
    expect(looked).toEqual(["03:10 0 bud 0", "07:50 0 bud 0", "08:05 0 bloom 0", "22:00 0 bloom 0"]);
  });

  // At 07:50 on the 3rd the garden's day is still the 2nd, yet the bad night already counts. After
  // 08:00 the same night must not add another 2, while the pests do belong to the new day.
  it("strikes once, though the garden's day turns after it", async () => {
    const phone = await open(undefined, "");
    at(day(1), "12:00");
    await phone.sow("calm_seed");
    at(day(3), "07:50");
    await phone.sleep(hurt(day(3)));
    expect((await phone.look()).kind).toBe("hurt");
    expect(phone.looks()).toEqual(["0 bud 2"]);
    at(day(3), "08:05");
    await phone.clear();
    await phone.look();
    expect(phone.looks()).toEqual(["0 bud 2"]);
    expect(phone.getDreamGardenStateSync().pestSpawnDay).toBe(day(3));
  });

  it("feeds anew when its record comes late, also what had died of it", async () => {
    const phone = await open(undefined, "");
    at(day(1), "12:00");
    await phone.sow("calm_seed", 2);
    await phone.sow("star_seed", 4);
    // Wither 1 and the 2 of a bad night make 3, which kills both plants at the next look.
    await phone.dreamGarden.change((state) => ({
      ...state,
      plants: state.plants.map((plant) => ({ ...plant, wither: 1 })),
    }));
    at(day(2), "09:00");
    await phone.sleep(hurt(day(2)));
    await phone.look();
    expect(phone.looks()).toEqual([]);
    // Sown on the plot of the dead `calm_seed`. When the good record brings that plant back, it
    // has to move from plot 2 to plot 0, while `star_seed` returns to its own plot 4.
    await phone.sow("garden_seed", 2);
    await phone.sleep(rich(day(2)));
    await phone.look();
    // What was sown since keeps its plot, and has slept through no night.
    expect(phone.looks().sort()).toEqual(["0 bloom 0", "2 bud 0", "4 bloom 0"]);
    // From the disk alone the result must be the same, and a further look on that day must not
    // feed again.
    const again = await open(phone, "");
    at(day(2), "21:00");
    await again.loadDreamGardenState();
    await again.clear();
    await again.look();
    expect(again.looks().sort()).toEqual(["0 bloom 0", "2 bud 0", "4 bloom 0"]);
  });

  // The third value is the plant after seven such mornings. A short night that was only told stops
  // at wither 2, however often it comes.
  it.each<[string, (date: string) => StoredNight, string]>([
    ["told to have been fine", (date) => checkInNight(date, { subjectiveMood: 4 }), "0 bud 0"],
    ["told to have been short", (date) => checkInNight(date, { durationMinutes: 240 }), "0 bud 2"],
    ["watched by a phone that hardly moved", stillPhone, "0 bud 0"],
  ])("takes no life when it was only %s", async (_, night, left) => {
    const phone = await open(undefined, "");
    at(day(1), "22:30");
    await phone.sow("calm_seed");
    for (let date = 2; date <= 8; date++) {
      at(day(date), "09:00");
      await phone.sleep(night(day(date)));
      await phone.clear();
      await phone.look();
    }
    expect(phone.looks()).toEqual([left]);
    // The counter-check: from wither 1 a single measured bad night kills, so the plant outlived
    // the week because of the kind of its nights.
    await phone.dreamGarden.change((state) => ({
      ...state,
      plants: state.plants.map((old) => ({ ...old, wither: 1 })),
    }));
    at(day(9), "09:00");
    await phone.sleep(hurt(day(9)));
    await phone.look();
    expect(phone.looks()).toEqual([]);
  });

  it("that the programme keeps short does no harm in all its six weeks", async () => {
    const phone = await open(undefined, "");
    phone.setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" });
    at("2026-03-01", "22:30");
    await phone.sow("calm_seed");
    // `Date.UTC` carries days past the end of the month: 41 gives March 43rd, which is April 12th.
    // Working in UTC throughout keeps the zone of the machine from shifting the date.
    for (let date = 0; date < 42; date++) {
      const morning = new Date(Date.UTC(2026, 2, 2 + date)).toISOString().slice(0, 10);
      at(morning, "09:00");
      // The same night that elsewhere sets a plant back leaves it half grown and ready for harvest
      // while the programme is on.
      await phone.sleep(hurt(morning));
      expect((await phone.look()).canHarvest).toBe(true);
      expect(phone.plants()).toMatchObject([{ vigor: "half" }]);
    }
  });
});

/** A week's nights, and what a plant without monsters is on each morning after 08:00. */
const WEEK: readonly [(date: string) => StoredNight, string][] = [
  [rich, "0 bloom 0"],
  [hurt, "0 bud 2"],
  [(date) => ringNight(date, { durationMinutes: 372, score: 72, deepMinutes: 48 }), "0 half 1"],
  [(date) => checkInNight(date), "0 bud 0"],
  [(date) => checkInNight(date, { durationMinutes: 200 }), "0 bud 2"],
  [(date) => ringNight(date, { durationMinutes: 372, score: 72, deepMinutes: 48 }), "0 half 1"],
  [rich, "0 bloom 0"],
];

// The last number is the SE of both weeks. Only the rich nights of the 1st, 7th, 8th and 14th can
// be harvested, as the half plants are withering: 4 times 7. In New York 08:00 in China is 19:00
// the evening before, so 19:10 opens a new garden day. The harvests then fall on the garden days
// 1, 2, 7, 8, 9, 14 and 15, the 8th being taken already on the evening of the 7th.
it.each([
  ["Asia/Shanghai", "+08:00", ["07:50", "08:05", "12:00", "22:30"], 4 * 7],
  // In New York the garden's day turns in the evening, and lets one harvest a second time.
  ["America/New_York", "-05:00", ["07:50", "08:05", "18:50", "19:10"], 7 * 7],
])("two weeks in %s go by the nights, whatever the server does", async (zone, offset, times, yielded) => {
  // Set before the app is opened, so that it starts in the zone it is tried in.
  vi.stubEnv("TZ", zone);
  const phone = await open();
  const turn = (date: string, time: string) =>
    void vi.useFakeTimers({ now: new Date(`${date}T${time}:00${offset}`), toFake: ["Date"] });
  turn("2026-01-31", "22:30");
  await phone.logIn(ANNA);
  await phone.sow("calm_seed");
  const weather = [{ delayMs: 30 }, { status: 503 }, { how: "cut" }, { how: "garbage" }, { status: 403 }] as const;
  let earned = 0;
  for (let date = 1; date <= 14; date++) {
    const [night, expected] = WEEK[(date - 1) % 7]!;
    const morning = `2026-02-${String(date).padStart(2, "0")}`;
    server.faults.clear();
    // The 6th and the 12th have a working server, the other days one trouble each: the 7th takes
    // index 2 and has its connections cut.
    if (date % 6) server.faults.add({ on: ".* /social/.*", ...weather[date % 5] });
    for (const time of times) {
      turn(morning, time);
      await phone.sleep(night(morning));
      // Cleared before the look, so that old pests don't weigh on the feeding, and after it, as
      // new ones would refuse the harvest as "infested".
      await phone.clear();
      const { canHarvest } = await phone.look();
      await phone.clear();
      // Before the day turns the plant may still show the last night, so nothing is compared or
      // harvested yet.
      if (time === "07:50") continue;
      expect(`${morning} ${time} ${phone.looks()}`).toBe(`${morning} ${time} ${expected}`);
      // A harvest is tried at each remaining time. A refused one adds 0, so a second payment on
      // one garden day would show in the sum.
      earned += (await phone.harvestPlant(0, { canHarvest })).earned;
    }
  }
  server.faults.clear();
  // After two weeks of trouble one publishing on a working network must be enough to bring the
  // server level with the phone.
  expect(await phone.forcePublishGardenSnapshot()).toBe(true);
  expect(onServer()).toMatchObject([{ plants: phone.plants() }]);
  expect(earned).toBe(yielded);
});

describe("a deed", () => {
  it("is done once, however often one taps", async () => {
    const phone = await open(undefined, "");
    at(day(2), "09:00");
    await phone.addSeedToInventory("calm_seed");
    const sow = (plotIndex: number) => phone.plantFromInventory({ seedId: "calm_seed", plotIndex });
    // Three taps for one seed, with no wait between them. The first takes plot 2, the second finds
    // it occupied, and the third gets a free plot but no seed, so its plant has to disappear
    // again.
    const sown = await Promise.all([sow(2), sow(2), sow(3)]);
    expect(sown.map((result) => (result.ok ? result.plant.questId : result.reason))).toEqual([
      ...["inventory:calm_seed", "plot_occupied", "insufficient"],
    ]);
    expect([phone.looks(), phone.getInventoryTotalSync()]).toEqual([["2 bud 0"], 0]);
    expect(await sow(8)).toMatchObject({ reason: "invalid_plot" });

    // 24 of the day's 28 SE are set as earned, and a copy of the plant on plot 5 gives a second
    // one to harvest. Plot 2 then brings 4 instead of 7, and plot 5 finds the cap reached.
    await phone.dreamGarden.change((state) => ({
      ...state,
      ...{ gardenSeEarned: 24, gardenSeEarnedDay: day(2) },
      plants: [...state.plants, { ...state.plants[0]!, plotIndex: 5 }].map((plant) => ({ ...plant, vigor: "bloom" })),
    }));
    const harvest = (plot: number) => phone.harvestPlant(plot, { canHarvest: true });
    expect(await Promise.all([harvest(2), harvest(2), harvest(5)])).toMatchObject([
      { ok: true, earned: 4, capped: true },
      { ok: false, earned: 0, reason: "already_harvested" },
      { ok: false, earned: 0, reason: "capped", capped: true },
    ]);
    expect(await phone.loadSleepAtlas()).toMatchObject({ calm_seed: { timesPlanted: 1, totalSeEarned: 4 } });
    // 07:50 still belongs to the garden day before, so the plant counts as harvested. At 08:05 the
    // day's sum starts from 0 again and a bloom brings its full 7.
    at(day(3), "07:50");
    expect(await harvest(2)).toMatchObject({ reason: "already_harvested" });
    at(day(3), "08:05");
    expect(await harvest(5)).toMatchObject({ earned: 7, capped: false });
  });

  // The number is the energy each deed is worth: 2 for the act of the night, 7 for harvesting a
  // bloom.
  it.each<[string, (phone: Phone) => Promise<unknown>, number]>([
    ["an act of the night", (phone) => phone.completeNightActAndGainSeed({ eventId: "E07", seedId: "calm_seed" }), 2],
    ["a harvest", (phone) => phone.harvestPlant(2, { canHarvest: true }), 7],
  ])("brings its energy, once, also when the app dies just after %s", async (_, act, energy) => {
    const phone = await open(undefined, "");
    at(day(2), "21:00");
    await phone.sow("calm_seed", 2);
    await phone.dreamGarden.change((state) => ({
      ...state,
      plants: state.plants.map((plant) => ({ ...plant, vigor: "bloom" as const })),
    }));
    let left: Disk | undefined;
    const { store } = phone.hardware.storage;
    // Both ways of writing are wrapped, as either may come first. The disk is copied right after
    // the first write, and `??=` keeps that copy, so the new app starts with exactly what had been
    // stored by then.
    for (const name of ["setItem", "multiSet"] as const) {
      const write = store[name] as (...pairs: unknown[]) => Promise<void>;
      vi.spyOn(store, name).mockImplementation(async (...pairs: unknown[]) => {
        await write(...pairs);
        left ??= structuredClone(phone.disk);
      });
    }
    await act(phone);
    const killed = await open(left && { disk: left }, "");
    const [{ seeds }, energyStore] = await Promise.all([
      import("@/features/mind/seeds/join"),
      import("@/features/user/energy/energyStore"),
    ]);
    // Coming back twice must pay the noted earning once: the second time finds it paid.
    for (let looks = 0; looks < 2; looks++) await seeds.onReturn?.();
    expect(energyStore.getEnergyAccount().balance).toBe(energy);
    // The deed itself stands, too.
    await act(killed);
    // Doing the deed again on the restarted phone brings nothing more, which shows that it was
    // stored together with its earning.
    expect(energyStore.getEnergyAccount().balance).toBe(energy);
  });

  it("brings its energy also when the phone could keep no claim, and the server took none", async () => {
    const phone = await open();
    await phone.logIn(ANNA);
    const { store } = phone.hardware.storage;
    const { setItem, multiSet } = store;
    let isFull = true;
    // Throws for the keys of the claims alone. For others it returns undefined, so that the `??`
    // below goes on to the real write.
    const refuse = (keys: string[]) => {
      if (isFull && keys.some((key) => key.startsWith("@velmo_energy_claims"))) throw new Error("full");
    };
    store.setItem = async (key, text) => refuse([key]) ?? setItem(key, text);
    store.multiSet = async (pairs) => refuse(pairs.map(([key]) => key)) ?? multiSet(pairs);
    // With the server refusing as well, neither side has a record of the claim, yet the user was
    // told of 2 SE. They must arrive once both work again.
    server.faults.add({ on: ".* /energy/.*", status: 503 });
    expect(await phone.completeNightActAndGainSeed({ eventId: "E07", seedId: "calm_seed" })).toMatchObject({
      seEarned: 2,
    });
    isFull = false;
    server.faults.clear();
    const { seeds } = await import("@/features/mind/seeds/join");
    for (let looks = 0; looks < 2; looks++) await seeds.onReturn?.();
    expect(server.store.list("energy")).toMatchObject([{ value: { balance: 2 } }]);
  });

  it("costs no seed on a phone that can't keep it", async () => {
    const phone = await open(undefined, "");
    await phone.addSeedToInventory("calm_seed");
    // With no write possible, the seed has to stay in the bag and the plant has to go, in memory
    // too. After that the same seed can be sown.
    phone.hardware.storage.faults.writes = true;
    expect(await phone.plantFromInventory({ seedId: "calm_seed" })).toEqual({ ok: false, reason: "not_stored" });
    phone.hardware.storage.faults.writes = false;
    expect([phone.plants(), phone.getInventoryTotalSync()]).toEqual([[], 1]);
    expect(await phone.plantFromInventory({ seedId: "calm_seed" })).toMatchObject({ ok: true });
    // Read back from the disk, there is one plant and an empty bag: both halves of the sowing were
    // kept.
    const killed = await open(phone, "");
    expect([(await killed.loadDreamGardenState()).plants.length, await killed.loadSeedInventory()]).toEqual([1, {}]);
  });

  it("stands, whatever a late server answers", async () => {
    const phone = await open();
    at(day(1), "12:00");
    await phone.logIn(ANNA);
    await phone.sow("calm_seed", 0);
    await phone.sow("star_seed", 1);
    at(day(2), "09:00");
    await phone.look();
    const [pest, other] = phone.getDreamGardenStateSync().pests;
    // The delay leaves time for three deeds between the question and its answer, which knows
    // nothing of them.
    server.faults.add({ on: ".* /social/.*", delayMs: 150 });
    const settling = phone.look();
    // Waits until the request is on its way. Deeds done earlier would already be part of it and
    // prove nothing.
    await vi.waitFor(() => expect(server.faults.log.at(-1)?.path).toBe("/social/garden"), 10_000);
    expect(await phone.smashOwnPest(pest?.id ?? "")).toEqual({ ok: true, pestLeft: 1 });
    await phone.sow("garden_seed", 4);
    await phone.removePlant(1);
    await settling;
    await phone.forcePublishGardenSnapshot();
    expect(phone.plants().map(({ plotIndex }) => plotIndex)).toEqual([0, 4]);
    expect(phone.getDreamGardenStateSync().pests.map(({ id }) => id)).not.toContain(pest?.id);
    // There were two pests to begin with, so the check above isn't met by an empty list alone.
    expect(other).toBeDefined();
    expect(onServer()).toMatchObject([{ plants: [{ seedId: "calm_seed" }, { seedId: "garden_seed" }] }]);
  });

  it("waits for no server", async () => {
    const phone = await open();
    at(day(1), "22:00");
    await phone.logIn(ANNA);
    // The server takes requests and gives no answer, so a deed that awaited one would get stuck
    // here.
    server.faults.add({ on: ".* /social/.*", how: "hang" });
    await phone.sow("calm_seed");
    at(day(2), "09:00");
    const begun = performance.now();
    // The result of a night is handed over directly, which leaves stored nights out of the
    // question. A half-grown plant yields 5.
    const care = { score: 60, kind: "harvest_care", vigor: "half", witherDelta: -1, canHarvest: true } as const;
    expect((await phone.ensureGardenNourishedToday(care)).plants).toMatchObject([{ vigor: "half" }]);
    await phone.clear();
    expect(await phone.harvestPlant(0, care)).toMatchObject({ earned: 5 });
    // `performance` isn't faked, so this measures real time.
    expect(performance.now() - begun).toBeLessThan(10_000);
  });
});

describe("an account", () => {
  it("finds its garden on another phone, and a guest's behind it", async () => {
    at(day(1), "22:00");
    const first = await open();
    await first.logIn(ANNA);
    await first.sow("calm_seed", 3);
    await first.look();
    await first.pushAllDomains();
    const guest = await open();
    await guest.completeNightActAndGainSeed({ eventId: "E07", seedId: "unread_drawer_seed" });
    await guest.sow("star_seed", 3);
    await guest.look();
    // The first try to hear of the user's plants fails: until then nothing is sent.
    server.faults.add({ on: "GET /social/garden/me", status: 503, times: 1 });
    await guest.logIn(ANNA);
    expect(await guest.forcePublishGardenSnapshot()).toBe(false);
    expect(onServer()).toMatchObject([{ plants: [{ seedId: "calm_seed" }] }]);
    const seats = (phone: Phone) => phone.plants().map(({ plotIndex, seedId }) => `${plotIndex} ${seedId}`);
    for (let look = 0; look < 2; look++) await guest.look();
    // Both plants were sown on plot 3. The account's keeps it and the guest's moves to the first
    // free one, and the second look must not join them again.
    expect(seats(guest)).toEqual(["3 calm_seed", "0 star_seed"]);
    expect([await guest.loadSeedInventory(), Object.keys(await guest.loadSleepAtlas()).sort()]).toEqual([
      { unread_drawer_seed: 1 },
      ["calm_seed", "star_seed", "unread_drawer_seed"],
    ]);
    const killed = await open(guest);
    await killed.look();
    expect(seats(killed)).toEqual(["3 calm_seed", "0 star_seed"]);
    expect(onServer()[0]?.plants).toHaveLength(2);
  });

  it("is one garden on two phones, whichever of them sows, harvests or clears a plot", async () => {
    at(day(1), "12:00");
    const [first, second] = [await open(), await open()];
    for (const phone of [first, second]) await phone.logIn(ANNA);
    await first.sow("calm_seed", 0);
    for (const phone of [first, second]) await phone.look();
    // Both sow on plot 1 without having heard of each other. The first phone's look brings its
    // plant to the server, the second's look makes its own plant give way to plot 2, and the third
    // tells the first phone of it.
    await first.sow("star_seed", 1);
    await second.sow("garden_seed", 1);
    for (const phone of [first, second, first]) await phone.look();
    const seats = ({ plants }: Phone) => plants().map(({ plotIndex, seedId }) => `${plotIndex} ${seedId}`);
    expect([seats(first).sort(), seats(second).sort()]).toEqual(
      Array(2).fill(["0 calm_seed", "1 star_seed", "2 garden_seed"]),
    );
    for (const phone of [first, second]) await phone.clear();
    at(day(2), "09:00");
    for (const phone of [first, second]) await phone.sleep(rich(day(2)));
    for (const phone of [first, second]) await phone.look();
    for (const phone of [first, second]) await phone.clear();
    expect(await first.harvestPlant(0, { canHarvest: true })).toMatchObject({ earned: 7 });
    await first.removePlant(1);
    for (const phone of [first, second]) await phone.look();
    // The second phone has harvested nothing itself. It refuses because it heard of the first
    // one's harvest when it looked.
    expect(await second.harvestPlant(0, { canHarvest: true })).toMatchObject({ reason: "already_harvested" });
    expect([seats(second).sort(), onServer()[0]?.plants.length]).toEqual([["0 calm_seed", "2 garden_seed"], 2]);
  });

  it("has one plant of one seed, on whichever phone it is sown, with a network or without", async () => {
    at(day(1), "21:00");
    const [first, second] = [await open(), await open()];
    for (const phone of [first, second]) await phone.logIn(ANNA);
    await first.addSeedToInventory("calm_seed", 2);
    // The two seeds must have reached the second phone before one is sown on the first. It then
    // has to end up with one plant and one seed, not with a plant and both seeds.
    await first.pushUnsent();
    await second.pullBootstrap();
    await first.plantFromInventory({ seedId: "calm_seed" });
    await first.forcePublishGardenSnapshot();
    await second.look();
    expect([second.plants().length, await second.loadSeedInventory()]).toEqual([1, { calm_seed: 1 }]);

    // Sown without a network, the plant exists on the second phone alone. After the faults are
    // cleared and that phone has logged out, the first one must find both the plant and the empty
    // bag.
    server.faults.add({ on: ".*", how: "cut" });
    await second.plantFromInventory({ seedId: "calm_seed" });
    await second.forcePublishGardenSnapshot();
    server.faults.clear();
    await second.logoutAccount();
    await first.look();
    expect([first.plants().length, await first.loadSeedInventory()]).toEqual([2, {}]);
  });

  it("gives a guest's seeds back that find no plot beside it", async () => {
    at(day(1), "12:00");
    const first = await open();
    await first.logIn(ANNA);
    // Six plots are taken, which leaves one for two guest plants. `star_seed` gets it, and
    // `garden_seed` goes back into the bag instead of being lost.
    for (const plot of [0, 1, 2, 3, 4, 5]) await first.sow("calm_seed", plot);
    await first.look();
    const guest = await open();
    for (const seed of ["star_seed", "garden_seed"]) await guest.sow(seed);
    await guest.logIn(ANNA);
    await guest.look();
    expect([guest.plants().length, await guest.loadSeedInventory()]).toEqual([7, { garden_seed: 1 }]);
  });

  it("has the same monsters on both phones", async () => {
    at(day(1), "22:00");
    const [first, second] = [await open(), await open()];
    await first.logIn(ANNA);
    for (const plot of [0, 1, 2]) await first.sow("calm_seed", plot);
    await first.look();
    await second.logIn(ANNA);
    const ids = ({ getDreamGardenStateSync }: Phone) => getDreamGardenStateSync().pests.map(({ id }) => id);
    for (const date of [1, 2, 3]) {
      // On the 1st the clock stays at 22:00. The later days start at 09:00, after the turn, and
      // have two new pests.
      if (date > 1) at(day(date), "09:00");
      for (const phone of [first, second]) await phone.look();
      expect(ids(first)).toHaveLength(2);
      expect(ids(second)).toEqual(ids(first));
      await second.smashOwnPest(ids(second)[0] ?? "");
      // The second phone looks first, as it has to have told the server of the pest before the
      // first one asks.
      for (const phone of [second, first]) await phone.look();
      expect(ids(first)).toEqual(ids(second));
      expect(ids(first)).toHaveLength(1);
    }
  });

  it("leaves nothing to the next one, though it ends while the server is asked", async () => {
    at(day(2), "09:00");
    const phone = await open();
    await phone.logIn(ANNA);
    await phone.sow("calm_seed");
    server.faults.add({ on: ".* /social/.*", delayMs: 300 });
    const settling = phone.look();
    // The account must change while the first one's request is under way, so the test waits until
    // the server has logged it.
    await vi.waitFor(() => expect(server.faults.log.some(({ path }) => path.startsWith("/social"))).toBe(true), 10_000);
    await phone.logIn(BEN);
    await settling;
    expect(phone.getDreamGardenStateSync().plants).toEqual([]);
    await phone.look();
    // One plant for the first account and none for the second: the late answer may neither fill
    // the new garden nor empty the old one. Sorted, as the order of the store doesn't matter.
    expect(
      onServer()
        .map(({ plants }) => plants.length)
        .sort(),
    ).toEqual([0, 1]);
  });

  it("tells the server how it slept only when its user allows that", async () => {
    at(day(2), "09:00");
    const phone = await open();
    await phone.logIn(ANNA);
    await phone.sow("calm_seed");
    await phone.look();
    // Until the user consents, the plants are published but the kind of night is sent as null.
    expect(onServer()).toMatchObject([{ nourishKind: null }]);
    await phone.updatePrivacyConsent({ cloudHealthSync: true });
    await phone.forcePublishGardenSnapshot();
    expect(onServer()).toMatchObject([{ nourishKind: "holding" }]);
  });
});

describe("a visit", () => {
  /** Two friends, each with a planted garden after a bad night. */
  async function openFriends() {
    at(day(2), "09:00");
    const [anna, ben] = [await open(), await open()];
    await anna.logIn(ANNA);
    await ben.logIn(BEN);
    const users = [await anna.getApiSubjectId(), await ben.getApiSubjectId()];
    // Makes the two accounts known to each other on the server, without which neither could visit
    // the other.
    await fetch(`${server.url}/_control/neighbours`, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ users }),
    });
    for (const phone of [anna, ben]) {
      for (const plot of [0, 1, 2, 3]) await phone.sow("calm_seed", plot);
      await phone.sleep(hurt(day(2)));
      await phone.look();
    }
    return { anna, ben, annaId: users[0] ?? "", benId: users[1] ?? "" };
  }

  it("drives five monsters a day out of a friend's garden, each paid once", async () => {
    const { anna, ben, annaId, benId } = await openFriends();
    // Imported after both phones were opened, so it works on the garden of Ben, whose phone came
    // last.
    const { debugFillOwnOverflowDew } = await import("./debugOwn");
    expect(await anna.listVisitPeers()).toMatchObject([{ id: benId, remote: true, pestLeft: 3 }]);
    expect(await anna.isPeerVisitable("local_peer_moon")).toBe(false);
    const smashed: string[] = [];
    async function smashAll() {
      const view = await anna.getPeerGarden(benId);
      for (const { id } of view?.pests ?? []) {
        // Two taps at once on the same pest, of which one may be paid. The answers are sorted
        // below, because which of them arrives first isn't certain.
        const taps = await Promise.all([anna.smashPeerPest(benId, id), anna.smashPeerPest(benId, id)]);
        smashed.push(
          taps
            .map(({ reason, earned }) => `${reason} ${earned}`)
            .sort()
            .join(),
        );
      }
    }
    await smashAll();
    // Another bad day for Ben, by his developer options; his phone was opened last.
    expect(await debugFillOwnOverflowDew()).toBe(3);
    await smashAll();
    // Three pests, then two of the next three, make the five of the day. For the first four the
    // second tap finds the pest gone. At the fifth it already meets the cap, and the sixth pest
    // pays neither tap.
    expect(smashed).toEqual([
      ...Array(4).fill("no_pest 0,ok 3"),
      ...["daily_capped 0,ok 3", "daily_capped 0,daily_capped 0"],
    ]);
    // Five pests at 3 each.
    expect(server.store.get("energy", annaId)).toMatchObject({ balance: 15 });
    await ben.look();
    expect(ben.formatInboundHelpHint(await ben.getInboundHelpers())).toBe("同学帮你驱赶了 5 次");
    // Of the three new pests two were driven out before the cap was reached.
    expect(ben.getDreamGardenStateSync().pests).toHaveLength(1);
    expect(await anna.getGardenVisitProgress()).toEqual({ visits: 5, max: 5, remaining: 0 });
    at(day(3), "08:05");
    expect(await anna.getGardenVisitProgress()).toMatchObject({ visits: 0 });
  });

  it("says that there is no network, not that its user may go nowhere", async () => {
    const { anna, benId } = await openFriends();
    server.faults.add({ on: ".*", how: "cut" });
    // A cut network says nothing about permission, so it needs an answer of its own. An unknown id
    // gets "not_visitable" once the server can be asked.
    expect(await anna.resolvePeerGardenAccess(benId)).toEqual({ status: "unreachable" });
    server.faults.clear();
    expect(await anna.resolvePeerGardenAccess(benId)).toMatchObject({ status: "ok" });
    expect(await anna.resolvePeerGardenAccess("somebody")).toEqual({ status: "not_visitable" });
  });

  it("goes to the classmates on the phone when nobody else is there", async () => {
    const phone = await open(undefined, "");
    at(day(1), "09:00");
    const gardens = async () => {
      const peers = await phone.listVisitPeers();
      return Promise.all(peers.map(async ({ id }) => phone.getPeerGarden(id)));
    };
    const first = await gardens();
    expect(
      first.map((view) => [view?.peer.alias, view?.pests.length, view?.plants.map(({ plotIndex }) => plotIndex)]),
    ).toEqual([
      ["月下行者", 3, [0, 2, 3, 5]],
      ["云朵来信", 1, [1, 2, 4, 6]],
      ["星尘候补", 1, [0, 2, 3, 5]],
      ["夜航员", 0, [1, 2, 4, 6]],
    ]);
    // Asked again on the same day, the classmates must have the same plants and pests, or a pest
    // that was tapped might no longer exist.
    expect(await gardens()).toEqual(first);
    const [moon] = first;
    const [pest] = moon?.pests ?? [];
    const smash = () => phone.smashPeerPest("local_peer_moon", pest?.id ?? "");
    expect(await Promise.all([smash(), smash()])).toMatchObject([
      { ok: true, earned: 3, visits: 1, remote: false },
      { ok: false, reason: "no_pest", visits: 1 },
    ]);
    // The pest driven out stays away after a restart, which leaves two of three.
    const killed = await open(phone, "");
    expect((await killed.getPeerGarden("local_peer_moon"))?.pests).toHaveLength(2);
    // The visit before has already set `dewVisitsDay` to today, so raising the count to 5 is
    // enough to reach the cap.
    await killed.dreamGarden.change((state) => ({ ...state, dewVisits: 5 }));
    expect(await killed.smashPeerPest("local_peer_moon", moon?.pests[1]?.id ?? "")).toMatchObject({
      reason: "daily_capped",
    });
    // With a new garden day the classmate has three pests again, whatever was driven out the day
    // before.
    at(day(2), "08:05");
    expect((await killed.getPeerGarden("local_peer_moon"))?.pests.map(({ monsterId }) => monsterId)).toEqual([
      ...["insomnia_watcher", "message_storm", "revision_18"],
    ]);
  });
});
