/*
 * Runs the task engine, the energy store and the login against a server that is started once for
 * the whole run. What survives a restart of the app is the disk map: start() throws away the
 * loaded modules, hands the same map to the new ones and hydrates the engine, so calling it twice
 * in a test means closing and reopening the app. Each test gets an empty disk, no server faults
 * and Monday evening on the clock. Only Date is faked, so network calls and waiting still run in
 * real time.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, type Disk } from "@tests/phones";
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from "vitest";

let server: RunningServer;
let disk: Disk;
/**
 * Goes on counting across tests, because the server and its accounts outlive each of them. A login
 * without a number of its own therefore gets a new account: the first ends in 8001, the next in
 * 8002.
 */
let people = 0;

beforeAll(async () => {
  server = await startServer({ fixedCode: CODE });
  // Has to be set before start() imports the app's modules.
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", server.url);
});
afterAll(() => server.close());
beforeEach(() => {
  disk = new Map();
  server.faults.clear();
  // Also takes off the spy that when() puts on the server's faults, which would otherwise reach
  // into the next test. The console is silenced after this line, since restoring would undo that
  // too.
  vi.restoreAllMocks();
  for (const level of ["warn", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  clock("03-02 21:30");
});

/** A Monday is the second of March; clocks stand in China. */
const clock = (time: string) =>
  void vi.useFakeTimers({ now: new Date(`2026-${time.replace(" ", "T")}:00+08:00`), toFake: ["Date"] });

/** The app, begun anew on the same phone. */
async function start() {
  vi.resetModules();
  // Must stand before the imports below, so that the fresh modules find this disk while they load.
  (globalThis as { phoneDisk?: Disk }).phoneDisk = disk;
  const [engine, witnesses, store, client, checkIns, lastNight, login, { resetTaskEngineMemory }] = await Promise.all([
    import("./index"),
    import("./taskWitness"),
    import("@/features/user/energy/energyStore"),
    import("@/features/user/energy/energyClient"),
    import("@/features/nights/sleep/morningCheckIn"),
    import("@/features/nights/sleep/lastNight"),
    import("@/features/user/account/login"),
    import("./taskRuntime"),
  ]);
  await engine.hydrateTaskEngine();
  return {
    ...engine,
    ...witnesses,
    ...store,
    ...client,
    resetTaskEngineMemory,
    checkIn: () =>
      checkIns.upsertSubjectiveCheckIn({
        nightDate: lastNight.getLastNightDate(),
        mood: 4,
        bedtimeBucket: "before_23",
      }),
    // The default is worked out at each call, so two logins without an argument are two people.
    async logIn(phone = `1380013${8000 + ++people}`) {
      await login.sendSmsCode(phone);
      expect(await login.loginByPhoneSms(phone, CODE)).toMatchObject({ ok: true });
    },
    status: async (id: string) => (await engine.getTaskUIState(id)).status,
    earned: () => store.getEnergyAccount().totalEarned,
  };
}
type App = Awaited<ReturnType<typeof start>>;

const startFor = async (who: string) => {
  const app = await start();
  if (who === "user") await app.logIn();
  return app;
};

/** Proves two tasks, worth 10 and 8. */
async function windDown(app: App) {
  // Meditation is worth 10. The 600 seconds below are the ten full minutes that the sound task
  // asks for, worth 8.
  await app.submitTaskEvidence("meditation", { type: "meditation", mode: "scan" });
  await app.submitTaskEvidence("sound_listen", { type: "sound_play", seconds: 600 });
}
/** Presses both buttons, each with two fingers. */
const claimAll = (app: App) =>
  Promise.all(["meditation", "sound_listen", "meditation", "sound_listen"].map((id) => app.claimTask(id)));

describe.each(["guest", "user"])("a %s", (who) => {
  // The same evening, the next morning before and after the task day turns, and a morning two days
  // on.
  it.each(["03-02 21:40", "03-03 07:30", "03-03 09:00", "03-04 07:30"])(
    "is paid once at %s for what he did on Monday evening",
    async (time) => {
      await windDown(await startFor(who));
      clock(time);
      const app = await start();
      expect(await app.status("meditation")).toBe("claimable");
      // The second finger on a button hears of success as well, yet the sum is 10 + 8 = 18 and not
      // 36. Only a press made after the payment is refused.
      expect((await claimAll(app)).map(({ success }) => success)).toEqual([true, true, true, true]);
      expect(app.earned()).toBe(18);
      expect((await claimAll(app)).map(({ success }) => success)).toEqual([false, false, false, false]);
      const later = await start();
      await claimAll(later);
      expect([later.earned(), await later.status("meditation")]).toEqual([18, "done"]);
    },
  );

  it.each(["07:30", "09:00", "21:45"])("loses no evening when he claims every day at %s", async (time) => {
    let app = await startFor(who);
    for (const day of ["02", "03", "04", "05"]) {
      clock(`03-${day} 21:30`);
      await windDown(app);
      // Compared as text: "21:45" is after "12" and stays on the same evening, while "07:30" moves
      // to the next morning, so day 02 is claimed on 03-03.
      clock(time > "12" ? `03-${day} ${time}` : `03-0${Number(day) + 1} ${time}`);
      app = await start();
      await claimAll(app);
    }
    // The phone pays five more on a third day in a row.
    expect(app.earned()).toBe(4 * 18 + (who === "guest" ? 5 : 0));
  });

  it("proves each morning by one check-in", async () => {
    clock("03-03 08:30");
    let app = await startFor(who);
    await app.checkIn();
    await app.refreshAutoChecks();
    expect((await app.claimTask("morning_report_checkin")).earned).toBe(12);
    // Checking in again on the same morning must not count as proof for the next one.
    await app.checkIn();
    // The task day of the first check-in still runs.
    clock("03-04 07:40");
    app = await start();
    // A new morning needs its own check-in, even though the task day hasn't turned yet at 07:40.
    expect(await app.status("morning_report_checkin")).toBe("pending");
    await app.checkIn();
    await app.refreshAutoChecks();
    expect((await app.claimTask("morning_report_checkin")).earned).toBe(12);
    clock("03-04 08:10");
    app = await start();
    // The task day has turned, but this morning was already paid at 07:40, so the sum stays 12 +
    // 12.
    expect(await app.status("morning_report_checkin")).toBe("done");
    expect(app.earned()).toBe(24);
  });
});

/** Something happens just when this call reaches the server. */
function when(call: string, happens: () => void): void {
  // Kept before the spy replaces it; looking it up inside the mock would make the mock call
  // itself.
  const { take } = server.faults;
  vi.spyOn(server.faults, "take").mockImplementation((method, path) => {
    // Runs before the real take, so a fault added here is already in place when take looks.
    if (`${method} ${path}` === call) happens();
    return take(method, path);
  });
}

describe("a user", () => {
  const PAY = "POST /energy/tasks/meditation/complete";

  it("keeps the reward while the server is out of reach", async () => {
    const app = await startFor("user");
    await windDown(app);
    server.faults.add({ on: ".*", status: 503 });
    expect(await app.claimTask("meditation")).toMatchObject({ success: false, message: /奖励还在/ });
    server.faults.clear();
    clock("03-03 09:00");
    // The proof from Monday evening outlasts the failed claim and still pays in full.
    expect((await app.claimTask("meditation")).earned).toBe(10);
  });

  it("hears of the reward though the answer was lost", async () => {
    const app = await startFor("user");
    await windDown(app);
    // One answer is cut, and whatever the app asks next gets through, so it can still learn of the
    // 10.
    server.faults.add({ on: PAY, how: "cut", times: 1 });
    expect(await app.claimTask("meditation")).toMatchObject({ success: true, earned: 10 });
    expect(app.getEnergyAccount().balance).toBe(10);
  });

  it.each(["03-02 22:00", "03-03 07:30"])("isn't paid again at %s for an answer that was lost", async (time) => {
    const app = await startFor("user");
    await windDown(app);
    server.faults.add({ on: PAY, how: "cut" });
    // Added only once the payment arrives, so that earlier reads of the task list still work.
    // Afterwards the app can't ask whether it was paid, and has to report the reward as still
    // waiting.
    when(PAY, () => server.faults.add({ on: "GET /energy/tasks", status: 503 }));
    expect(await app.claimTask("meditation")).toMatchObject({ success: false, message: /奖励还在/ });
    server.faults.clear();
    clock(time);
    const later = await start();
    expect(await later.claimTask("meditation")).toMatchObject({ success: false, message: /已经到账/ });
    expect(later.earned()).toBe(10);
  });

  it("is paid once for a check-in that two phones know of", async () => {
    const [mine, other] = [new Map(), new Map()];
    const morning = async (phone: Disk) => {
      // start() reads this variable, so assigning it chooses which phone is being used.
      disk = phone;
      const app = await start();
      await app.checkIn();
      await app.refreshAutoChecks();
      return app;
    };
    clock("03-03 07:30");
    for (const phone of [mine, other]) {
      disk = phone;
      await (await start()).logIn("13900139000");
    }
    expect((await (await morning(mine)).claimTask("morning_report_checkin")).earned).toBe(12);
    // Once before and once after the task day turns: neither may let the second phone be paid for
    // the same morning.
    for (const time of ["03-03 07:40", "03-03 08:10"]) {
      clock(time);
      expect((await (await morning(other)).claimTask("morning_report_checkin")).success).toBe(false);
    }
    clock("03-04 07:30");
    disk = other;
    expect(await (await start()).status("morning_report_checkin")).toBe("pending");
  });

  it("goes on with the streak when the check-in was saved offline", async () => {
    const app = await startFor("user");
    server.faults.add({ on: "POST /energy/check-in", status: 503 });
    await app.checkIn();
    // The check-in is sent in the background, so the test waits until the server has logged the
    // refusal before it looks at the streak.
    await vi.waitFor(() => expect(server.faults.log.at(-1)?.status).toBe(503));
    expect(app.getEnergyAccount().streakDays).toBe(0);
    server.faults.clear();
    await app.refreshAutoChecks();
    await vi.waitFor(() => expect(app.getEnergyAccount().streakDays).toBe(1));
  });

  it("leaves nothing to the next account", async () => {
    const app = await startFor("user");
    await windDown(app);
    // Empties the engine's memory in the middle of a claim, while the server is being asked for
    // its consent. The claim must then end without paying.
    when("POST /energy/tasks/validate", app.resetTaskEngineMemory);
    expect(await app.claimTask("meditation")).toMatchObject({ success: false });
    expect(app.earned()).toBe(0);
  });
});
