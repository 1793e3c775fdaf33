/*
 * Plays whole evenings against a running server: start sets up an app on a given disk and returns
 * its modules with shortcuts to enter a class, complete it and count the energy earned. The tests
 * move the clock across midnight, cut the app off between writes, change users midway and then
 * compare what is stored. One server serves the whole file, so each login takes a phone number
 * that no other test uses.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, type Disk, startApp } from "@tests/phones";
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest";

let server: RunningServer;
beforeAll(async () => {
  server = await startServer({ fixedCode: CODE });
});
afterAll(() => server.close());
beforeEach(() => {
  // A delay that one test puts on the server's answers must not slow the next.
  server.faults.clear();
  for (const level of ["warn", "log", "info"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // Four minutes before midnight, so a step to 00:20 changes the date but not the evening.
  clock("08 23:56");
});

/** In June, in China. */
const clock = (time: string) =>
  void vi.useFakeTimers({ now: new Date(`2026-06-${time.replace(" ", "T")}:00+08:00`), toFake: ["Date"] });

const RECORDS = [{ nightDate: "2026-06-08", date: "06-08", score: 75, duration: 7, deepRatio: 0.2, remRatio: 0.2 }];

/**
 * A disk lets an app start from what another one left behind; without a phone number it gets only
 * a session and no login.
 */
async function start(disk?: Disk, phone?: string) {
  const app = await startApp(server, disk);
  const [completion, state, { buildTemplateEpisode }, energy, { createEmptyPersona }] = await Promise.all([
    import("./completion"),
    import("@/features/play/nightSchool/store/state"),
    import("@/features/play/nightSchool/lessons/episode"),
    import("@/features/user/energy/energyStore"),
    import("@/features/user/profile/personaOptions"),
  ]);
  if (phone) await app.logIn(phone);
  else await app.ensureApiSession();
  const persona = { ...createEmptyPersona(), mainConcern: "early_wake" as const };
  // Episode 7 ends a season, so completing it earns the graduation bonus as well as the class
  // reward.
  const lesson = {
    persona,
    recentRecords: RECORDS as never,
    lastNightScore: 75,
    episode: buildTemplateEpisode(7, "early_wake", RECORDS as never, 75),
    wallNote: "今晚不刷手机",
  };
  return {
    ...app,
    ...completion,
    ...state,
    complete: () => completion.completeNightSchoolSession(lesson),
    enter: () => completion.ensureClassmate(persona, "小雨"),
    async earned() {
      await energy.loadEnergyState();
      return energy.getEnergyAccount().totalEarned;
    },
  };
}
type App = Awaited<ReturnType<typeof start>>;

/**
 * Both levels of maps are copied, or later writes to the live disk would change the moments
 * already kept.
 */
const copyOf = (disk: Disk): Disk => new Map([...disk].map(([name, texts]) => [name, new Map(texts)]));

/**
 * Sessions, prophecies and total energy, in that order: [1, 1, 20] is one class, one prophecy and
 * 10 + 10 energy.
 */
async function standingOf(app: App) {
  const { sessions, prophecies } = await app.loadNightSchoolState();
  return [sessions.length, prophecies.length, await app.earned()];
}

it("ends a class once an evening, whichever side of midnight, and pays for it once", async () => {
  const app = await start(undefined, "13800138001");
  // The second call finds the first still running and gets the same promise, hence the very same
  // result object below.
  const [first, twin] = await Promise.all([app.complete(), app.complete()]);
  expect(first).toEqual({ energyEarned: 10, graduationBonus: 10, prophecyCreated: true, prophetLevel: 0 });
  expect(twin).toBe(first);
  clock("09 00:20");
  // At 00:20 it is still the evening of the 8th, which already has its session, so nothing is
  // added or paid.
  expect(await app.complete()).toMatchObject({ energyEarned: 0, graduationBonus: 0 });
  expect(await standingOf(app)).toEqual([1, 1, 20]);
  expect(app.nightSchoolState.get().sessions).toMatchObject([{ nightDate: "2026-06-08", energyAwarded: 20 }]);
  clock("09 21:00");
  expect(await app.complete()).toMatchObject({ energyEarned: 10, graduationBonus: 10 });
  expect(await standingOf(app)).toEqual([2, 2, 40]);
});

// Both classes fall on the 9th by the calendar but belong to the evenings of the 8th and the 9th.
// The bonus is claimed by evening and paid twice, the class reward once: 10 + 10 + 10 = 30.
it("pays a season's end after midnight and in the next evening, though they share their date", async () => {
  clock("09 00:20");
  const app = await start(undefined, "13800138006");
  await app.complete();
  clock("09 21:00");
  await app.complete();
  // The class itself is paid once a day.
  expect(await standingOf(app)).toEqual([2, 2, 30]);
});

it("loses and doubles nothing, wherever the app dies", async () => {
  const disk: Disk = new Map();
  const app = await start(disk);
  await app.enter();
  // The first moment lies before the class is completed, so the run from it has to do everything
  // itself.
  const moments = [copyOf(disk)];
  const { store } = app.hardware.storage;
  for (const name of ["setItem", "multiSet"] as const) {
    const write = store[name] as (...args: unknown[]) => Promise<void>;
    // Copies the disk after each finished write, which gives one possible death of the app for
    // every step of completing.
    store[name] = async (...args: unknown[]) => {
      await write(...args);
      moments.push(copyOf(disk));
    };
  }
  await app.complete();
  // Guards the loop below: without captured writes it would try little more than the starting
  // moment and still pass.
  expect(moments.length).toBeGreaterThan(5);
  clock("09 00:10");
  for (const moment of moments) {
    const next = await start(moment);
    // Entering pays for a class that was kept but not paid; completing then adds a class only
    // where none was kept.
    await next.enter();
    await next.complete();
    // Entering starts that payment without waiting for it, so the total may settle a little later.
    await vi.waitFor(async () => expect(await standingOf(next)).toEqual([1, 1, 20]));
  }
});

const asked = () => server.faults.log.filter(({ path }) => path.startsWith("/social/"));

it("meets real classmates only where the user shares what troubles his sleep", async () => {
  const anna = await start(undefined, "13800138002");
  await anna.edit({ nickname: "安娜" });
  // Counted from here, so requests made earlier don't matter; without consent neither entering nor
  // completing may add one.
  const before = asked().length;
  expect(await anna.enter()).toMatchObject({ classmatePresenceMode: "simulated", classmate: { source: "simulated" } });
  await anna.complete();
  expect(asked().length).toBe(before);
  // A class ends once an evening, so completing again with consent needs the next one.
  clock("09 21:00");
  await anna.updatePrivacyConsent({ cloudHealthSync: true });
  await anna.complete();
  // The check-in is sent without being awaited.
  await vi.waitFor(() => expect(asked()).toContainEqual(expect.objectContaining({ status: 200 })));

  const ben = await start(undefined, "13800138003");
  await ben.updatePrivacyConsent({ cloudHealthSync: true });
  const { classmate, cohortOnlineTonight } = await ben.enter();
  // Ben's seat takes the real classmate but keeps its own row of seven evenings, all still empty.
  expect(classmate).toMatchObject({ source: "api", mainConcern: "early_wake", attendanceDots: Array(7).fill(false) });
  expect(cohortOnlineTonight).toBe(1);
  const wall = await import("@/features/play/nightSchool/store/wall");
  const notes = await wall.loadNightSchoolWallNotes();
  expect(notes.map(wall.buildWallDisplayLine)).toEqual([`${classmate.alias}：今晚不刷手机`]);
  const own = await wall.postNightSchoolWallNote(" 手机放客厅了 ", undefined, 1);
  // A second note that evening isn't posted; the first one comes back.
  expect(await wall.postNightSchoolWallNote("再来一句", undefined, 1)).toBe(own);
  expect(wall.getNightSchoolWallNotesSync().map(wall.buildWallDisplayLine)[0]).toBe("我：手机放客厅了");
});

it("leaves nothing of a class with the next user, who logs in meanwhile", async () => {
  const app = await start(undefined, "13800138004");
  await app.updatePrivacyConsent({ cloudHealthSync: true });
  // Holds the answers back so that both calls are still under way when the next user logs in.
  server.faults.add({ on: "GET /social/night-school/.*", delayMs: 400 });
  const entering = app.enter();
  const completing = app.complete();
  await app.logIn("13800138005");
  await Promise.all([entering, completing]);
  const { sessions, prophecies, classmate } = await app.loadNightSchoolState();
  // Both calls carry "early_wake"; had either written after the change of user, it would show
  // here.
  expect([sessions, prophecies, classmate.mainConcern]).toEqual([[], [], "onset"]);
});

it("measures what was foretold by its own night alone", async () => {
  const app = await start();
  await app.complete();
  const night = { primarySource: "device_sleep", durationMinutes: 430, deepMinutes: 90, lightMinutes: 340 } as const;
  await app.upsertSleepNight({ ...night, nightDate: "2026-06-08", score: 75 });
  clock("09 08:00");
  // The class of the 8th foretells the night dated the 9th, so the 8th's own score reveals
  // nothing.
  expect(await app.tryRevealPendingProphecy()).toBeNull();
  await app.upsertSleepNight({ ...night, nightDate: "2026-06-09", score: 77 });
  // The range lies six points either side of last night's 75, and 77 falls within it.
  expect(await app.tryRevealPendingProphecy()).toBe("🔮 Velmo昨日预言 69–81 → 实际 77 · 准了");
  expect(await app.tryRevealPendingProphecy()).toBeNull();
});
