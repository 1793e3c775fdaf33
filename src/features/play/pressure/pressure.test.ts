/*
 * Plays games on a simulated phone with a faked clock, and checks what is shown, paid, counted and
 * stored. The modules keep state in memory, so they are loaded anew before each test; playTo then
 * brings a game to the phase a test starts from. Storage faults and a moved clock show that reward
 * and count are given once a night.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { PressureSmashCounts } from "./types";

/**
 * The imports have to come after the reset, so that game, records, energy and phone are one fresh
 * set that shares its state.
 */
async function openPressure() {
  vi.resetModules();
  return {
    ...(await import("./smashRecord")),
    ...(await import("./room/smashGame")),
    ...(await import("./room/slashRules")),
    ...(await import("./monsters")),
    ...(await import("@/features/user/energy/energyStore")),
    phone: (await import("@simulator/phone")).phone,
  };
}
type Pressure = Awaited<ReturnType<typeof openPressure>>;

let app: Pressure;
beforeEach(async () => {
  vi.useFakeTimers({ now: new Date("2026-03-01T22:50:00+08:00") });
  app = await openPressure();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Stays at small y values, from 20 to 60, and is answered with lines of the head zone.
 */
const CUT = [
  { x: 20, y: 20 },
  { x: 200, y: 60 },
];
/**
 * Moves no time forward, but lets waiting promises and timers already due run.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

/**
 * Follows the order the game demands: pick, rate, begin, cut, seal, rate again. Sealing needs at
 * least one cut, and 1300 ms are enough for the seal to give way to the second rating.
 */
async function playTo(phase: "smash" | "rate_after", { id = "kpi_crab", cuts = 1 } = {}) {
  const game = app.createSmashGame();
  const close = game.open();
  game.pick(id);
  game.rate(4);
  game.begin();
  for (let cut = 0; cut < cuts; cut++) game.slash(CUT, 300);
  if (phase === "rate_after") {
    game.seal();
    await vi.advanceTimersByTimeAsync(1300);
    game.rate(2);
  }
  await settle();
  return { game, close };
}

it("lets him try again when nobody can keep what he has earned", async () => {
  const energy = "@/features/user/energy/energyAccount";
  const bookEarning = vi.fn(async () => false);
  // doMock affects only later imports, hence the second openPressure. The other exports stay real;
  // the mock is removed at once so that later tests load the real account.
  vi.doMock(energy, async (load) => ({ ...(await load<object>()), bookEarning }));
  app = await openPressure();
  vi.doUnmock(energy);
  const { game } = await playTo("rate_after");
  expect(await game.finish()).toBe("failed");
  bookEarning.mockResolvedValue(true);
  expect(await game.finish()).toMatchObject({ earned: 3 });
});

it("plays a game to its end, and pays and counts the first of a night", async () => {
  const { game } = await playTo("rate_after", { cuts: 9 });
  expect(game.view().phase).toBe("rate_after");
  // Two calls at once stand for a double tap: the first pays 3, the second answers null.
  const [first, again] = await Promise.all([game.finish(), game.finish()]);
  expect([first, again]).toEqual([
    { monsterId: "kpi_crab", hits: 9, stressBefore: 4, stressAfter: 2, earned: 3 },
    null,
  ]);
  expect(await app.hasCompletedPressureSmashTonight()).toBe(true);

  // Another monster in the same night can be played to the end, but earns 0 and adds nothing to
  // the counts.
  const second = await playTo("rate_after", { id: "ddl" });
  expect(second.game.view().isDoneTonight).toBe(true);
  expect(await second.game.finish()).toMatchObject({ monsterId: "ddl", hits: 1, earned: 0 });
  expect(second.game.view()).toMatchObject({ phase: "done", earned: 0 });
  expect(await app.loadPressureSmashCounts()).toEqual({ kpi_crab: 1 });
  expect(app.getEnergyAccount().balance).toBe(3);

  // Eighty minutes after the starting time the date has changed: the session is empty again, and
  // ddl now earns 3 and is counted.
  vi.setSystemTime(new Date("2026-03-02T00:10:00+08:00"));
  expect(await app.loadPressureSmashSession()).toMatchObject({ nightDate: "2026-03-02", hits: 0, smashCounted: false });
  const tomorrow = await playTo("rate_after", { id: "ddl" });
  expect(await tomorrow.game.finish()).toMatchObject({ earned: 3 });
  expect(await app.loadPressureSmashCounts()).toEqual({ kpi_crab: 1, ddl: 1 });
});

it("counts a sealed monster once, also after the phone ended the app or was full", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const { store, faults } = app.phone.storage;
  faults.writes = true;
  await playTo("rate_after");
  expect(await store.getItem("@dream_academy/pressure_smash_counts_v1")).toBeNull();
  faults.writes = false;
  // The crab was sealed first and its count is still owed. It is the crab that gets written once
  // storage works, although ddl is passed here.
  await app.recordPressureMonsterSmash("ddl");
  await app.savePressureSmashProgress({ stressAfter: 1 });
  expect(await store.getItem("@dream_academy/pressure_smash_counts_v1")).toBe('{"kpi_crab":1}');
  expect(await store.getItem("@dream_academy/pressure_smash_v1")).toContain('"smashCounted":true');
});

it("lets the user ask again for a reward that could not be kept, and pays it once", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const { game } = await playTo("rate_after");
  app.phone.storage.faults.writes = true;
  expect(await game.finish()).toBe("failed");
  // After a failure the game stays at the rating with its button free, so the same game can be
  // finished again.
  expect(game.view()).toMatchObject({ phase: "rate_after", isFinishing: false });
  app.phone.storage.faults.writes = false;
  expect(await game.finish()).toMatchObject({ earned: 3 });
  expect(app.getEnergyAccount().balance).toBe(3);
});

it("reports nothing of a game that was left", async () => {
  const { game, close } = await playTo("rate_after");
  const finishing = game.finish();
  // Closing comes while finish is still under way, so its answer must be null and not an outcome.
  close();
  expect(await finishing).toBeNull();
});

it("answers each cut", async () => {
  const { game } = await playTo("smash", { cuts: 0 });
  expect(game.view()).toMatchObject({ speech: { text: "划我试试。" }, coachLine: "切的是沉，不是人。", hits: 0 });
  // Without a cut there is nothing to seal, so the phase stays.
  game.seal();
  expect(game.view().phase).toBe("smash");
  const heard: string[] = [];
  for (let cut = 1; cut <= 8; cut++) {
    game.slash(CUT, 300);
    heard.push(game.view().speech?.text ?? "");
    await vi.advanceTimersByTimeAsync(500);
  }
  expect(heard.slice(0, 3)).toEqual(["红线又涨了", "指针发抖", "红线又涨了"]);
  expect(heard[7]).toBe("仪表盘裂开，红线淡下去。");
  // Cuts 500 ms apart make a speed of 2 and a beat of 66. The coach line is still the one from the
  // fifth cut, as cuts 6 to 8 bring none.
  expect(game.view()).toMatchObject({ hits: 8, speed: 2, beat: 66, flashScarId: null, coachLine: "这一刀结实。" });
  expect(
    game
      .view()
      .scars.map(({ id }) => id)
      .slice(0, 2),
  ).toEqual(["scar-1", "scar-2"]);
  await vi.advanceTimersByTimeAsync(4100);
  expect(game.view()).toMatchObject({ speech: null, coachLine: "继续划，还是够了？" });
  game.seal();
  game.slash(CUT, 300);
  expect(game.view()).toMatchObject({ phase: "seal", hits: 8 });
  // The slash after sealing adds neither a hit nor a ninth pulse of 16.
  expect(app.phone.pulses).toEqual([...Array(8).fill(16), 30, 30]);
});

// Columns: times of the cuts, present time, speed, beat. Two cuts 500 ms apart give 2 a second;
// 2800 ms apart they give 1 / 2.8, rounded to 0.4.
it.each([
  [[0], 0, 3.6, 97],
  [[0, 500], 500, 2, 66],
  [[0, 2800], 2800, 0.4, 18],
])("tells the speed of cuts at %j", (cuts, now, speed, beat) => {
  const told = app.speedOf(app.recentCuts(cuts, now), now);
  expect([told, app.beatOf(told)]).toEqual([speed, beat]);
});

it("knows its monsters, and which one is smashed most", () => {
  expect(app.PRESSURE_MONSTERS.map(({ id }) => id)).toEqual([
    ...["ddl", "message_storm", "rumination", "overtime_octopus", "insomnia_watcher", "revision_18", "meet_mollusk"],
    ...["drill_beast", "kpi_crab", "belt_pede", "scope_fox"],
  ]);
  expect(app.getPressureMonster("from_a_newer_build").id).toBe("ddl");
  expect([5, 10, 30, 7].map(app.coachLine)).toEqual(["这一刀结实。", "先切完再睡。", "切的是沉，不是人。", undefined]);
  // A count of 0 makes no favourite. At 2 to 2 rumination wins, being earlier in the catalogue,
  // though scope_fox comes first in the object.
  const counts: PressureSmashCounts[] = [{}, { ddl: 0 }, { scope_fox: 2, rumination: 2 }];
  expect(counts.map(app.mostSmashed)).toEqual([undefined, undefined, "rumination"]);
});
