import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { peekLines } from "../petLines";
import type { PetEdge, PetUser } from "./types";

const USER: PetUser = { lastSleepScore: 0, sleepPersona: null, isFree: true };
const MINUTE = 60_000;

/** A newly started app on an empty phone, whose user came so many days ago. */
async function visit(clock: string, { days = 60, user = {} }: { days?: number; user?: Partial<PetUser> } = {}) {
  vi.setSystemTime(new Date(`2026-03-10T${clock}:00+08:00`));
  vi.resetModules();
  const [{ phone }, { createPresence }, consent, wake, energy, account] = await Promise.all([
    import("@simulator/phone"),
    import("./presence"),
    import("@/features/user/consent/consentStore"),
    import("@/features/mind/velmo/persona/forcedWake"),
    import("@/features/user/energy/energyAccount"),
    import("@/features/user/energy/energyStore"),
  ]);
  await consent.updatePrivacyConsent({ onboardingAt: new Date(Date.now() - days * 24 * 60 * MINUTE).toISOString() });
  const her = createPresence();
  const now = { ...USER, ...user };
  her.start(() => ({ ...now, isFree: now.isFree && phone.appState.isActive() }));
  /** The user comes back after so many minutes. */
  async function comeBack(minutes: number) {
    phone.appState.set("background");
    await pass(minutes * MINUTE);
    // In the user's first days Velmo is up, but for a moment.
    if (days < 5) her.triggerDragEnd("right");
    phone.appState.set("active");
    await pass(1500);
  }
  return { her, now, phone, comeBack, ...wake, ...energy, ...account };
}
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(Math, "random").mockReturnValue(0.1);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it.each([
  ["06:00", 60, 0, "sleeping", "drowsy"],
  ["10:00", 60, 0, "sleeping", "sleeping"],
  ["10:00", 3, 0, "awake", "happy"],
  ["18:00", 60, 60, "awake", "concerned"],
  ["20:00", 60, 61, "awake", "happy"],
  ["03:00", 60, 90, "sleeping", "drowsy"],
])("is at %s, on day %i and after a night of %i, %s and %s", async (clock, days, lastSleepScore, state, mood) => {
  const { her } = await visit(clock, { days, user: { lastSleepScore } });
  expect(her.get()).toMatchObject({ state, mood });
});

it("peeks in four times a day at most, with pauses, and only where she is seen", async () => {
  const { her, now, comeBack } = await visit("12:00");
  await comeBack(1);
  expect(her.get()).toMatchObject({ state: "peeking", peekSource: "unlock", bubbleVisible: true });
  await pass(4500);
  expect(her.get()).toMatchObject({ state: "sleeping", peekCorner: null, bubbleVisible: false });
  await comeBack(15);
  expect(her.get().state).toBe("sleeping");
  now.isFree = false;
  await comeBack(10);
  expect(her.get().state).toBe("sleeping");
  now.isFree = true;
  for (const state of ["peeking", "peeking", "peeking", "sleeping"]) {
    await comeBack(30);
    expect(her.get().state).toBe(state);
    await pass(4500);
  }
});

it("leaves whoever spoke of danger in peace", async () => {
  const { her, comeBack } = await visit("12:00");
  const { raiseToAll, registerAlarmMemory } = await import("@/core/quiet");
  await comeBack(1);
  expect(her.get().bubbleVisible).toBe(true);
  registerAlarmMemory({ load: async () => undefined, quietUntil: () => Date.now() + MINUTE });
  raiseToAll("rules");
  expect(her.get()).toMatchObject({ state: "sleeping", bubbleVisible: false });
  await comeBack(40);
  expect(her.get().state).toBe("sleeping");
});

it("doesn't jump from under a finger that took her while her day's record was read", async () => {
  const { her, phone, comeBack } = await visit("12:00");
  const { store } = phone.storage;
  const { setItem } = store;
  store.setItem = async (key, text) => {
    if (key === "@velmo_peek_daily") her.triggerDragStart();
    return setItem(key, text);
  };
  await comeBack(1);
  store.setItem = setItem;
  expect(her.get()).toMatchObject({ state: "dragging", peekCorner: null });
});

it("introduces herself once, in the first days, and misses only somebody who had left", async () => {
  const poolOf = ({ bubbleText }: { bubbleText: string }) =>
    Object.entries(peekLines).find(([, lines]) => lines.some((line) => line === bubbleText))?.[0];
  const newcomer = await visit("12:00", { days: 1 });
  const pools = [];
  for (const away of [0.5, 30, 200]) {
    await newcomer.comeBack(away);
    pools.push(poolOf(newcomer.her.get()));
    await pass(4500);
  }
  expect(pools).toEqual(["firstVisit", "afternoon", "afterLongAbsence"]);
  const friend = await visit("12:00");
  await friend.comeBack(0.5);
  expect(poolOf(friend.her.get())).toBe("afternoon");
  // The user was here all the time.
  await pass(200 * MINUTE);
  await friend.her.triggerPeek();
  expect(poolOf(friend.her.get())).toBe("afternoon");
});

it("loses her temper at the second tap within half a minute", async () => {
  const { her } = await visit("10:00");
  expect(her.triggerTap()).toEqual({ blockCompanion: true, openCompanion: false });
  expect(her.triggerTap().toast).toMatch("Velmo在休假");
  await pass(30_000);
  expect(her.triggerTap().toast).toBeUndefined();
});

it.each<[PetEdge, string, string]>([
  ["none", "awake", "sleeping"],
  ["left", "sleeping", "sleeping"],
])("let go at the edge %s she is %s, then %s", async (edge, state, later) => {
  const { her } = await visit("10:00");
  const seen = vi.fn();
  her.subscribe(seen);
  for (let move = 0; move < 20; move++) her.triggerDragStart();
  expect([her.get().state, seen.mock.calls.length]).toEqual(["dragging", 1]);
  her.triggerDragEnd(edge);
  expect(her.get()).toMatchObject({ state, edge, bubbleVisible: edge === "none" });
  await pass(3000);
  expect(her.get().state).toBe(later);
});

it("is drowsy as long as she is paid to be awake, and says when that is over", async () => {
  const { her, earnEnergyLocal, getEnergyAccount } = await visit("13:00");
  expect(await her.triggerShakeWake()).toEqual({ ok: false, message: "能量不足，摇醒需要 5 点" });
  expect(her.get().state).toBe("sleeping");
  await earnEnergyLocal(7, "打卡");
  expect(await her.triggerShakeWake()).toMatchObject({ ok: true, bubble: expect.any(String) });
  expect(getEnergyAccount().balance).toBe(2);
  expect(her.get()).toMatchObject({ state: "drowsy", bubbleVisible: true });
  await pass(6 * MINUTE);
  expect((await her.triggerShakeWake()).alreadyAwake).toBe(true);
  await pass(4 * MINUTE + 100);
  expect(her.get()).toMatchObject({ state: "sleeping", bubbleText: "好困…我先睡一会儿…", bubbleVisible: true });
});

it("doesn't say that she falls asleep when her own hour has come meanwhile", async () => {
  const { her, earnEnergyLocal } = await visit("16:54");
  await earnEnergyLocal(7, "打卡");
  await her.triggerShakeWake();
  await pass(10 * MINUTE + 100);
  expect(her.get()).toMatchObject({ state: "awake", bubbleVisible: false });
});
