/*
 * Drives the forced wake and the newcomers' grace through their public functions, mostly on a fake
 * clock that starts at 09:00. The code under test keeps the end of the wake, its timer and the
 * queue of attempts in module variables, so openVelmo resets the module registry and imports
 * everything anew for each test. Energy is earned first, since a wake reads the account as it
 * stands. One test leaves the fake clock and talks to a started server, to follow a payment whose
 * answer gets lost.
 */
import { startServer } from "@server/app";
import { CODE, type Disk, startApp } from "@tests/phones";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { DAY_MS, MINUTE_MS } from "@/core/time";

async function openVelmo(energy: number) {
  // The reset must come before the imports, or a wake from an earlier test would still be running
  // in this one.
  vi.resetModules();
  const { earnEnergyLocal } = await import("@/features/user/energy/energyAccount");
  await earnEnergyLocal(energy, "练习");
  return {
    ...(await import("./forcedWake")),
    ...(await import("./grace")),
    ...(await import("@/features/user/energy/energyStore")),
    ...(await import("@/features/user/consent/consentStore")),
  };
}

/**
 * The peek window reads the hour in the machine's own zone, so the expected offers presume tests
 * that run at UTC+8.
 */
const at = (time: string) => new Date(`2026-06-08T${time}:00+08:00`);
beforeEach(() => void vi.useFakeTimers({ now: at("09:00") }));
afterEach(() => void vi.useRealTimers());

describe("a forced wake", () => {
  it("refuses without enough energy", async () => {
    const velmo = await openVelmo(4);
    // Four points are one short of the cost of 5; the refusal must leave them all in the account.
    expect(await velmo.tryForceWake()).toEqual({ ok: false, message: "能量不足，轻轻唤醒需要 5 点" });
    expect(velmo.isForceAwake()).toBe(false);
    expect(velmo.getEnergyAccount().balance).toBe(4);
  });

  it("is paid once by two taps at the same moment, and ends by itself", async () => {
    const velmo = await openVelmo(12);
    const heard = vi.fn(() => velmo.isForceAwake());
    velmo.subscribeForceWake(heard);
    // Both calls start before either has finished. The queue holds the second back until the first
    // has set the end of the wake, so it finds Velmo awake and does not pay: 12 - 5 = 7.
    const [first, second] = await Promise.all([velmo.tryForceWake(), velmo.tryForceWake()]);
    expect(first).toEqual({ ok: true, message: "Velmo被摇醒了（-5⚡），10 分钟后会再睡过去" });
    expect(second).toMatchObject({ ok: true, alreadyAwake: true });
    expect(velmo.getEnergyAccount().balance).toBe(7);
    expect(heard).toHaveReturnedWith(true);
    expect(heard).toHaveBeenCalledOnce();

    // Of ten minutes 6 min 50 s are left, and the message rounds them up to 7.
    vi.advanceTimersByTime(3 * MINUTE_MS + 10_000);
    expect((await velmo.tryForceWake()).message).toBe("Velmo还在半梦半醒…大约 7 分钟后又会睡着");
    // Now 10 min 10 s have passed, beyond the timer's 50 ms of margin, so the listener hears the
    // end as its second call.
    vi.advanceTimersByTime(7 * MINUTE_MS);
    expect(heard).toHaveBeenCalledTimes(2);
    expect(heard).toHaveLastReturnedWith(false);
    expect(velmo.getForceWakeRemainingMs()).toBe(0);
  });

  it("has ended for whoever asks before the late timer", async () => {
    const velmo = await openVelmo(5);
    await velmo.tryForceWake();
    // Setting the clock moves the time without firing timers. At exactly ten minutes the wake
    // counts as over, because asking for the remaining time ends it.
    vi.setSystemTime(at("09:10"));
    expect(velmo.isForceAwake()).toBe(false);
  });

  it("is offered by day, and towards evening only to a sleeping Velmo", async () => {
    const velmo = await openVelmo(5);
    const offered = () =>
      ["06:59", "08:30", "17:30", "19:00"].map((time) => {
        vi.setSystemTime(at(time));
        return velmo.canOfferForcedWake();
      });
    expect(offered()).toEqual([false, true, true, false]);
    vi.setSystemTime(at("17:25"));
    await velmo.tryForceWake();
    // The wake of 17:25 lasts until 17:35, and the peek window closed at 17:00, so an awake Velmo
    // is not offered again.
    vi.setSystemTime(at("17:30"));
    expect(velmo.canOfferForcedWake()).toBe(false);
  });
});

it("costs a user one payment though its answer was lost, and tells him of the network", async () => {
  vi.useRealTimers();
  for (const level of ["warn", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const server = await startServer({ fixedCode: CODE });
  const start = async (disk?: Disk) => {
    const app = await startApp(server, disk);
    return { ...app, ...(await import("./forcedWake")), ...(await import("@/features/user/energy/energyAccount")) };
  };
  const app = await start();
  await app.logIn("13800138000");
  await app.earnEnergy(100, "练习", { claimType: "achievement", sourceId: "companion" });
  for (const how of ["cut", "cut"] as const) {
    server.faults.add({ on: "POST /energy/spend", how, times: 1 });
    expect(await app.tryForceWake()).toMatchObject({ ok: false, message: expect.stringContaining("网络") });
  }
  // A copy of the disk stands for an app killed and opened again. The stored start of the payment
  // survives in it, so the third attempt sends the same key and the balance is 100 - 5 = 95.
  const killed = await start(structuredClone(app.disk));
  expect((await killed.tryForceWake()).ok).toBe(true);
  expect(server.store.list<{ balance: number }>("energy").map(({ value }) => value.balance)).toEqual([95]);
  await server.close();
});

it("is friendly to newcomers for five days", async () => {
  const velmo = await openVelmo(0);
  // Before any decision the consent record gives no usable start, and that counts as grace.
  expect(velmo.isCircadianGraceActive()).toBe(true);
  const onboardingAt = at("09:00");
  await velmo.updatePrivacyConsent({ onboardingAt: onboardingAt.toISOString() });
  const after = (ms: number) => velmo.isCircadianGraceActive(onboardingAt.getTime() + ms);
  // The limit itself is outside: grace ends at exactly five days.
  expect([after(5 * DAY_MS - 1), after(5 * DAY_MS)]).toEqual([true, false]);
});
