/*
 * Checks energy in its two modes: counted by the phone for a guest, and kept by a running server
 * for a logged-in user. Each scenario loads the modules anew through openEnergy, so accounts,
 * tasks and achievements in memory don't leak from one into the next. The guest tests run on a
 * fake clock that moves only when told to, which makes days and streaks exact. The server test is
 * one long story whose steps build on the balance left by those before.
 */
import { type RunningServer, startServer } from "@server/app";
import { afterAll, afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { defaultEnergyAccount, livingStreak } from "./energyRules";
import { formatEnergy, formatEnergyFull } from "./formatEnergy";

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/**
 * The stores keep their state in module variables, so the registry is emptied first and everything
 * imported afterwards shares one new set of instances. All exports land in one object, where a
 * later module would win over an earlier one with the same name.
 */
async function openEnergy() {
  vi.resetModules();
  return {
    ...(await import("./energyStore")),
    ...(await import("./energyAccount")),
    ...(await import("./taskRewards")),
    ...(await import("./dailyTasks")),
    ...(await import("./achievements")),
    ...(await import("./energyClient")),
    ...(await import("@/features/play/shop/shopClient")),
    session: await import("@/features/user/account/session"),
    phone: (await import("@simulator/phone")).phone,
  };
}
type Energy = Awaited<ReturnType<typeof openEnergy>>;

it("writes amounts short and in full", () => {
  // The values sit at the unit borders: 9999 / 1000 rounds up to 10.0k and doesn't switch to the
  // larger unit, while 12,500 / 10,000 = 1.25 becomes 1.3.
  expect([999, 1000, 2460, 9999, 10_000, 12_500].map(formatEnergy)).toEqual([
    "999",
    "1.0k",
    "2.5k",
    "10.0k",
    "1.0万",
    "1.3万",
  ]);
  expect([0, 10_000].map(formatEnergyFull)).toEqual(["0", "10,000"]);
});

it("lets a streak live until the day after next", () => {
  // On 03-02 the last check-in was yesterday and the streak can still go on; on 03-03 yesterday is
  // 03-02, later than the check-in, so it reads 0.
  const account = { ...defaultEnergyAccount, streakDays: 4, lastCheckIn: "2026-03-01" };
  expect(["2026-03-01", "2026-03-02", "2026-03-03"].map((today) => livingStreak(account, today))).toEqual([4, 4, 0]);
});

describe("energy on the phone", () => {
  let energy: Energy;
  beforeEach(async () => {
    vi.useFakeTimers({ now: new Date("2026-03-01T23:30:00+08:00") });
    energy = await openEnergy();
  });
  afterEach(() => void vi.useRealTimers());

  it("credits up to the day's cap and spends down to nothing", async () => {
    await energy.earnEnergyLocal(190, "练习");
    // The cap is 200 and 190 is used up, so only 10 of these 20 are credited, and the ledger
    // records the credited amount.
    await energy.earnEnergyLocal(20, "练习");
    expect(energy.getEnergyTransactions()[0]).toMatchObject({ type: "earn", amount: 10 });
    const heard = vi.fn();
    // Subscribed only now, so that the two earnings above don't count as heard.
    energy.subscribeEnergy(heard);
    expect((await energy.earnEnergyLocal(5, "练习")).balance).toBe(200);
    expect((await energy.spendEnergy(201, "唤醒")).success).toBe(false);
    // A negative price would raise the balance; debit refuses it.
    expect((await energy.spendEnergy(-5, "唤醒")).success).toBe(false);
    // A refused step hands back the same state, so the account object stays the same and no
    // listener is called.
    expect(heard).not.toHaveBeenCalled();
    expect(await energy.spendEnergy(200, "唤醒")).toMatchObject({ success: true, account: { balance: 0 } });
  });

  it("pays tasks as often as a day allows, and anew after a check-in", async () => {
    const breathe = () => energy.completeTask("breathing").then(({ success, earned }) => success && earned);
    // Breathing has a daily limit of 2, so the third try is refused.
    expect([await breathe(), await breathe(), await breathe()]).toEqual([5, 5, false]);
    // The reward of 10 and the bonus of 3 are paid as one sum.
    expect((await energy.completeTask("meditation", { bonus: 3 })).earned).toBe(13);
    expect(energy.getEnergyTransactions()[0]?.description).toBe("完成任务：冥想引导（含加成 +3）");
    await energy.checkIn();
    // Still the same day, and breathing had used up its limit: only the check-in can have opened
    // it again.
    expect(await breathe()).toBe(5);
  });

  it("counts check-ins from day to day", async () => {
    const bonuses: number[] = [];
    for (let day = 0; day < 5; day++) {
      bonuses.push((await energy.checkIn()).streakBonus);
      expect((await energy.checkIn()).isNewDay).toBe(false);
      vi.advanceTimersByTime(DAY);
    }
    // The loop checked in on days 1 to 5 and left the clock on day 6. This moves it to day 7, so
    // day 6 is missed and the streak starts over.
    vi.advanceTimersByTime(DAY);
    bonuses.push((await energy.checkIn()).streakBonus);
    // The bonus is 0 for streaks of one to three days and 10 from the fourth; the last 0 belongs
    // to the new streak of one.
    expect(bonuses).toEqual([0, 0, 0, 10, 10, 0]);
    expect(energy.getEnergyAccount()).toMatchObject({ streakDays: 1, maxStreakDays: 5 });
  });

  it("keeps what is sound of a damaged store, and earns on top of it", async () => {
    const entry = { id: "a", type: "earn", description: "", timestamp: "", amount: 1 };
    const stored = {
      version: 1,
      account: { balance: -5, totalEarned: "12", dailyCap: 50 },
      transactions: [entry, { id: "b" }],
    };
    // Has to be written before the first earning, which works on what is stored.
    await energy.phone.storage.store.setItem("@velmo_energy_state_v1", JSON.stringify(stored));
    await energy.earnEnergyLocal(60, "练习");
    // The negative balance and the text "12" both count as 0, while the cap of 50 is a sound
    // number and stays. Of the 60 earned, 50 fit under it.
    expect(energy.getEnergyAccount()).toMatchObject({ balance: 50, totalEarned: 50, dailyCap: 50 });
    // The entry with nothing but an id is dropped; the new one stands before the old.
    expect(energy.getEnergyTransactions().map(({ id }) => id.slice(0, 4))).toEqual(["earn", "a"]);
  });

  it("stays as the phone counted it, whatever a server's answer tells a guest", async () => {
    await energy.earnEnergyLocal(7, "练习");
    // Its daily amount has reached the cap, so if it were taken over, the earning of 3 below would
    // credit nothing.
    const stranger = { balance: 900, totalEarned: 900, dailyEarned: 200, dailyCap: 200, lastCheckIn: "2026-03-01" };
    expect(await energy.applyServerEnergyAccount(stranger)).toMatchObject({ balance: 7, dailyEarned: 7 });
    expect((await energy.earnEnergyLocal(3, "练习")).balance).toBe(10);
  });

  it("unlocks an achievement once", async () => {
    expect((await energy.unlockAchievement("companion")).reward).toBe(100);
    expect((await energy.unlockAchievement("companion")).success).toBe(false);
    // Unlocking marks an achievement in the list and adds none.
    expect(energy.getAchievements()).toHaveLength(14);
  });
});

describe("energy with the server", () => {
  let server: RunningServer;
  afterAll(() => server.close());

  it("credits each claim once, buys, and leaves everything alone when the server is gone", async () => {
    server = await startServer({ fixedCode: "246810" });
    // Set before the modules are loaded, so that one which reads the address on import finds it.
    vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", server.url);
    const energy = await openEnergy();
    // Imported after openEnergy and without another reset, so login and energy share one session.
    const login = await import("@/features/user/account/login");
    await login.sendSmsCode("13800138000");
    expect(await login.loginByPhoneSms("13800138000", "246810")).toMatchObject({ ok: true });
    const claim = { claimType: "achievement", sourceId: "companion" };
    await energy.earnEnergy(1000, "奖励", claim);
    // The second claim has the same type and source id and adds nothing. The 1000 are not cut to
    // the phone's daily cap of 200.
    expect((await energy.earnEnergy(1000, "奖励", claim)).balance).toBe(1000);

    const [product] = (await energy.fetchShopProducts()) ?? [];
    expect(await energy.apiPurchaseProduct(product?.id ?? "", "energy", 2)).toMatchObject({
      error: "insufficient_balance",
    });
    expect(await energy.apiPurchaseProduct(product?.id ?? "")).toMatchObject({ success: true });
    // Read without asking the server again: the purchase itself must have brought the new balance
    // to the phone.
    const { balance } = energy.getEnergyAccount();
    expect(balance).toBe(1000 - (product?.energyPrice ?? 0));
    // Newest first. The repeated claim and the refused purchase left no entry.
    expect((await energy.fetchEnergyTransactions())?.map(({ type }) => type)).toEqual(["spend", "earn"]);
    expect((await energy.completeTask("meditation")).earned).toBe(10);
    expect((await energy.fetchEnergyTasks())?.find(({ id }) => id === "meditation")?.isCompleted).toBe(true);

    server.faults.add({ on: "POST /energy/spend", how: "cut" });
    // The extra 10 come from the meditation; the cut call took nothing from what the phone shows.
    expect(await energy.spendEnergy(5, "唤醒")).toMatchObject({ success: false, account: { balance: balance + 10 } });

    // A user whose session can't be read is no guest: what the phone paid him the server would take back.
    energy.phone.secure.faults.reads = true;
    expect(await energy.completeTask("breathing")).toMatchObject({ success: false, earned: 0 });
  });
});
