/*
 * Runs whole apps against a real test server and checks that energy is neither lost nor paid
 * twice, whatever happens to the network, the app or the phone. `start` gives an app on a copy of
 * another's disk, which plays a kill and restart or a copied phone. `fail` puts faults between app
 * and server, and `paid` reads what the server holds. Most tests compare the balance on the phones
 * with that of the server at the end.
 */
import { type RunningServer, startServer } from "@server/app";
import type { Fault } from "@server/faults";
import { CODE, type Disk, startApp } from "@tests/phones";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { EnergyAccount } from "./types";

const ANNA = "13800138000";
const BEN = "13900139000";
const LETTER = { claimType: "standin_reveal", sourceId: "letter_1" };

let server: RunningServer;
beforeEach(async () => {
  for (const level of ["warn", "log", "info"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  vi.restoreAllMocks();
  await server.close();
});

/** Starts the app on a phone as it was left: whatever ran there before was killed, and must not meddle with it. */
async function start(left?: { disk: Disk }, url = server.url) {
  // The disk is copied, so an older app whose timers still run can't write into the new one's. It
  // also lets two phones start from the same state.
  const app = await startApp({ url }, structuredClone(left?.disk));
  // Imported only after the app has started, so that each app has modules, and thus a ledger, of
  // its own.
  const [account, store, client, achievements, claims, rewards] = await Promise.all([
    import("./energyAccount"),
    import("./energyStore"),
    import("./energyClient"),
    import("./achievements"),
    import("./claims"),
    import("./taskRewards"),
  ]);
  await store.loadEnergyState();
  return {
    ...{ ...app, ...account, ...store, ...client, ...achievements, ...claims, ...rewards },
    // Asks the store at each call, as the account changes during a test.
    balance: () => store.getEnergyAccount().balance,
  };
}
type App = Awaited<ReturnType<typeof start>>;

/** What the server keeps for each user who has any. */
const paid = () => server.store.list<EnergyAccount>("energy").map(({ value }) => value.balance);
/**
 * The spread comes last, so a fault may name another route than the claims.
 */
const fail = (fault: Partial<Fault>) => server.faults.add({ on: "POST /energy/claim", ...fault });
/**
 * A success by its status, but with a page where the account should be: it must count neither as a
 * payment nor as a refusal.
 */
const HOTEL = { status: 200, body: "<html>房间号和姓氏</html>" };

/**
 * Earns 20 + 7 = 27 before anybody has logged in.
 */
async function asGuest(url?: string): Promise<App> {
  const app = await start(undefined, url);
  await app.earnEnergyLocal(20, "练习");
  await app.earnEnergyLocal(7, "练习");
  return app;
}

describe("a guest's balance", () => {
  // Each row has the words for the title and the faults that are set between the guest's earnings
  // and his login.
  it.each<[string, Partial<Fault>[]]>([
    ["a good network", []],
    ["answers that get lost", [{ how: "cut" }]],
    ["one that is lost before the server fails", [{ how: "cut", times: 1 }, { status: 503 }]],
    ["a server that fails", [{ status: 503 }]],
    ["a hotel's page", [HOTEL]],
    [
      "no way to any of it",
      [
        { on: ".* /energy/.*", status: 502 },
        { on: ".* /sync/.*", status: 502 },
      ],
    ],
  ])("goes along once, with %s and an app that is killed", async (_, faults) => {
    const app = await asGuest();
    for (const fault of faults) fail(fault);
    await app.logIn(ANNA);
    // This may fail by the faults of the row; the 27 must be on the phone all the same.
    await app.fetchEnergyAccount();
    // The answer to a check-in tells the whole account.
    await app.checkIn();
    expect(app.balance()).toBe(27);
    // Starts while the faults still hold, so the 27 can't depend on a server that answers.
    const killed = await start(app);
    expect(killed.balance()).toBe(27);
    server.faults.clear();
    const later = await start(killed);
    await later.fetchEnergyAccount();
    // An empty phone knows only what the server tells it. With one entry in `paid`, the three
    // numbers show that the 27 arrived and were not added again, which would give 54.
    const second = await start();
    await second.logIn(ANNA);
    await second.fetchEnergyAccount();
    expect([later.balance(), second.balance(), ...paid()]).toEqual([27, 27, 27]);
  });

  it("goes along from a phone that knew no server, and from its copy not again", async () => {
    const alone = await asGuest("");
    // Both phones start from the same guest's disk, so the second brings the same 27 once more,
    // and the server must recognise them.
    for (const phone of [await start(alone), await start(alone)]) {
      await phone.logIn(ANNA);
      await phone.fetchEnergyAccount();
      expect(phone.balance()).toBe(27);
    }
    expect(paid()).toEqual([27]);
  });

  it("comes on top of what the account has", async () => {
    const first = await start();
    await first.logIn(ANNA);
    await first.earnEnergy(300, "来信", LETTER);
    const guest = await asGuest();
    await guest.logIn(ANNA);
    await guest.fetchEnergyAccount();
    // 300 from the letter and 27 from the guest.
    expect([guest.balance(), ...paid()]).toEqual([327, 327]);
  });

  it("loses nothing to an achievement that the account has, and of which a full day credited little", async () => {
    const letters = { claimType: "achievement", sourceId: "standin_letters_10" };
    const first = await start();
    await first.logIn(ANNA);
    await first.earnEnergy(120, "解锁成就：梦信十封", letters);
    const guest = await start();
    // With 195 earned, the day has room for only 5 more, so the achievement brings the guest to
    // 200.
    await guest.earnEnergyLocal(195, "练习");
    await guest.unlockAchievement("standin_letters_10");
    expect(guest.balance()).toBe(200);
    await guest.logIn(ANNA);
    await guest.fetchEnergyAccount();
    // The account already has the 120 of the achievement, so only the 195 are added: 315. Taking
    // the full 120 off the guest's 200 would lose energy that he earned otherwise.
    expect([guest.balance(), ...paid()]).toEqual([315, 315]);
  });

  it("is told from a user's in what an early version left", async () => {
    const leave = async (app: App) => {
      // Keeps just these four fields of the saved state and drops the rest, then starts the app on
      // the result, so that it has to tell from them alone whose energy this is.
      const { version, account, earnedOn, transactions } = JSON.parse(
        app.disk.get("velmo-kv")?.get("@velmo_energy_state_v1") ?? "",
      );
      const early = JSON.stringify({ version, account, earnedOn, transactions });
      app.disk.get("velmo-kv")?.set("@velmo_energy_state_v1", early);
      return start(app);
    };
    const guest = await leave(await asGuest());
    await guest.logIn(ANNA);
    await guest.fetchEnergyAccount();
    // Now the same is done to a state that belongs to a user: its 27 are on the server already and
    // must not go along as a guest's.
    const user = await leave(guest);
    await user.fetchEnergyAccount();
    expect([user.balance(), ...paid()]).toEqual([27, 27]);
  });
});

describe("a user's reward", () => {
  async function startAs(number: string): Promise<App> {
    const app = await start();
    await app.logIn(number);
    return app;
  }

  it("is there at once and for good, though nobody answers, and only once on two phones", async () => {
    const [app, other] = [await startAs(ANNA), await startAs(ANNA)];
    fail({ status: 503 });
    expect((await app.earnEnergy(3, "来信", LETTER)).balance).toBe(3);
    // The first claim still waits unanswered, and the same letter must not add to it.
    expect((await app.earnEnergy(3, "来信", LETTER)).balance).toBe(3);
    const killed = await start(app);
    expect(killed.balance()).toBe(3);
    server.faults.clear();
    await other.earnEnergy(3, "来信", LETTER);
    // The other phone has been paid for the letter by now, so the waiting claim brings nothing
    // more and is settled at 3.
    await killed.sendClaims();
    expect([killed.balance(), other.balance(), ...paid()]).toEqual([3, 3, 3]);
    expect((await killed.earnEnergy(3, "来信", LETTER)).balance).toBe(3);
  });

  it("comes once for each letter that was filed while nobody answered, as often as a day allows", async () => {
    const app = await startAs(ANNA);
    // Covers every POST, because a daily task goes to a route of its own and not to that of the
    // claims.
    fail({ on: "POST .*", how: "cut" });
    // letter_1 is filed twice and counts once; the phone must arrive at the same 16 as the server
    // does later.
    for (const letter of ["letter_1", "letter_1", "letter_2", "letter_3"]) {
      await app.completeTaskOnce("dream_standin_diary", letter);
    }
    expect(app.balance()).toBe(16);
    server.faults.clear();
    const killed = await start(app);
    await killed.fetchEnergyAccount();
    await killed.completeTaskOnce("dream_standin_diary", "letter_1");
    expect([killed.balance(), ...paid()]).toEqual([16, 16]);
  });

  it("ends with our own server's no, and with nobody else's", async () => {
    const app = await startAs(ANNA);
    // None of these is a final no: a page with status 200, a 403 whose body isn't our server's,
    // and a 429, which only means "not now". The claim keeps waiting, so the balance stays at 3
    // each time.
    for (const answer of [HOTEL, { status: 403, body: "登录上网" }, { status: 429, body: { error: "too_many" } }]) {
      fail({ ...answer, times: 1 });
      expect((await app.earnEnergy(3, "来信", LETTER)).balance).toBe(3);
    }
    // Our server's own error ends the claim, and the 3 that were shown until now go with it.
    fail({ status: 400, body: { error: "claim_unknown" } });
    expect((await app.earnEnergy(3, "来信", LETTER)).balance).toBe(0);
  });

  it("is not told of when it can be neither kept nor sent", async () => {
    const app = await startAs(ANNA);
    fail({ status: 503 });
    // The claim can't be written and the server doesn't answer, so it is dropped again and the
    // balance is 0, not a 3 that would vanish with the app.
    app.hardware.storage.faults.writes = true;
    expect((await app.earnEnergy(3, "来信", LETTER)).balance).toBe(0);
  });

  it("waits for him while somebody else has the phone", async () => {
    const app = await startAs(ANNA);
    fail({ status: 503 });
    await app.earnEnergy(3, "来信", LETTER);
    await app.logoutAccount();
    server.faults.clear();
    await app.logIn(BEN);
    await app.fetchEnergyAccount();
    // The single 0 is Ben's balance; `paid` adds nothing, so Anna's claim was not sent under his
    // login either.
    expect([app.balance(), ...paid()]).toEqual([0]);
    await app.logoutAccount();
    await app.logIn(ANNA);
    await app.fetchEnergyAccount();
    expect([app.balance(), ...paid()]).toEqual([3, 3]);
  });
});

it("pays an achievement once in its life: over four starts, the login and another phone", async () => {
  let app = await start();
  for (let starts = 0; starts < 4; starts++) {
    // Imported in each round, since every start has fresh modules; the count of messages itself
    // goes on from the disk.
    const { incrementCompanionMessages } = await import("@/features/mind/memory/messageCounter");
    for (let messages = 0; messages < 30; messages++) await incrementCompanionMessages();
    // Thirty messages a start: after 90 nothing is paid yet, and the fourth start, which ends at
    // 120, brings the 100. The payment may come after the last increment returns, hence the wait.
    await vi.waitFor(() => expect(app.balance()).toBe(starts === 3 ? 100 : 0));
    app = await start(app);
  }
  await app.logIn(ANNA);
  expect((await app.unlockAchievement("companion")).success).toBe(false);
  await app.fetchEnergyAccount();
  const second = await start();
  await second.logIn(ANNA);
  // This phone doesn't know that the achievement was paid, and the account must still have 100,
  // not 200.
  await second.unlockAchievement("companion");
  expect([app.balance(), second.balance(), ...paid()]).toEqual([100, 100, 100]);
  const third = await start();
  await third.logIn(ANNA);
  // The third phone never reaches the achievement itself: it learns of it from the account's
  // transactions.
  await third.fetchEnergyTransactions();
  expect(third.getAchievements().filter(({ unlocked }) => unlocked)).toMatchObject([{ id: "companion" }]);
});
