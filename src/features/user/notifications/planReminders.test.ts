/*
 * Checks the plan's reminders against a simulated phone: which notices are pending, arrive or stay
 * shown, and when. Each test opens a phone of its own, changes the shared `programme` where it
 * needs to, replans, and moves the fake clock on with `until`. The planning sees `programme`
 * through the registered source, so a change has to come before the replanning that should heed
 * it.
 */
import { tokenOf } from "@tests/kits/accountPhone";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { rollCivilDays } from "@/core/time";
import { planModeFromState } from "@/features/user/planMode/planPolicy";

vi.spyOn(console, "warn").mockImplementation(() => {});
/**
 * A day and time of June 2026, always read at +08:00 whatever the process's zone: "08T07:10" is
 * 23:10 UTC on the 7th.
 */
const at = (text: string) => Date.parse(`2026-06-${text}:00+08:00`);
const dates = (from: string, count: number) =>
  Array.from({ length: count }, (_, index) => ({ nightDate: rollCivilDays(from, index) }));

/** Active since the 8th, with a window from 23:30 to 07:00. */
const PLAN = {
  planId: "p1",
  cycleId: 2,
  startDate: "2026-06-01",
  status: "active",
  track: "full",
  activeSinceDay: 8,
  isiBaseline: 15,
  essBaseline: 6,
  wakeAnchor: "07:00",
  earliestBedTime: "23:30",
} as const;

/**
 * The order matters: the new disk and the module reset come before the imports, so that the
 * modules start without the state an earlier test left in them.
 */
async function openPhone() {
  Object.assign(globalThis, { phoneDisk: new Map() });
  vi.resetModules();
  const [service, clear, session, prefs, watch, { phone }] = await Promise.all([
    import("./planNotificationService"),
    import("./clearNotifications"),
    import("@/features/user/account/session"),
    import("./prefs"),
    import("./nightWatch"),
    import("@simulator/phone"),
  ]);
  await session.storeSession(tokenOf("user", "u1", 90 * 86_400), "user");
  const programme = {
    ...{ ownerId: "u1", diary: dates("2026-06-01", 8), consent: { withdrawnAt: "" } },
    plan: PLAN as typeof PLAN & { factPolicyVersion?: number },
    nightFacts: [] as { nightDate: string; mode: string }[],
  };
  service.registerPlanReminderSource({
    load: async () => undefined,
    // Reads `programme` anew at each call, so tests must change that object itself; a copy would
    // not reach the planning.
    read() {
      const { ownerId, plan, diary, consent, nightFacts } = programme;
      const current = { plan, consent };
      return { ownerId, mode: planModeFromState(current), state: { current, diary, nightFacts, ui: {} } };
    },
  });
  // How many arrived notices `came` has already told of; a second call gives only the later ones.
  let read = 0;
  return {
    ...{ ...service, ...clear, ...session, ...prefs, ...watch, programme },
    notices: phone.notifications,
    until: (text: string) => vi.advanceTimersByTimeAsync(at(text) - Date.now()),
    came() {
      const fresh = phone.notifications.arrived().slice(read);
      read += fresh.length;
      return fresh.map(({ data, arrivedAt }) => {
        // Shifts the moment by eight hours and cuts day and time from the UTC text, so the result
        // stays in +08:00 under any TZ: 15:00 UTC on the 8th reads "08T23:00".
        const clock = new Date(arrivedAt + 8 * 3_600_000).toISOString().slice(8, 16);
        return `${clock} ${String(data.kind).replace("cbti", "")}`;
      });
    },
  };
}

beforeEach(() => void vi.useFakeTimers({ now: at("08T07:10") }));
afterEach(() => {
  // The flight test changes the zone of the whole process, which would otherwise reach the tests
  // after it.
  process.env.TZ = "Asia/Shanghai";
  vi.useRealTimers();
});

it("reminds of what is still to do, and goes on reminding through a missed week", async () => {
  const user = await openPhone();
  for (const day of ["08", "09", "10"]) {
    await user.until(`${day}T07:10`);
    // The nights filled in run from the 1st to this day, so the 11th is the first one missing.
    user.programme.diary = dates("2026-06-01", Number(day));
    await user.reschedulePlanNotifications();
  }
  // Nothing replans after the 10th at 07:10: whatever arrives in the following week was planned by
  // then.
  await user.until("17T00:00");
  expect(user.came()).toEqual([
    "08T23:00 Bedtime",
    "09T23:00 Bedtime",
    "10T12:30 Care",
    "10T23:00 Bedtime",
    ...["11T07:30 Diary", "11T23:00 Bedtime", "12T07:30 Diary", "12T23:00 Bedtime"],
    ...["13T07:30 Diary", "13T08:00 GapRecall", "13T23:00 Bedtime"],
    ...["14T07:30 Diary", "14T23:00 Bedtime", "15T07:30 Diary", "15T08:00 Settlement", "15T23:00 Bedtime"],
    ...["16T07:30 Diary", "16T23:00 Bedtime"],
  ]);
});

it("sends nobody to bed whose sleep the phone watches, but the next evening though the app was ended", async () => {
  const user = await openPhone();
  await user.until("08T22:15");
  // Registered before the replanning, 45 minutes ahead of the 23:00 reminder. That evening's
  // notice must be missing, while the next evening's still comes without another replanning.
  user.registerNightWatch(() => true);
  await user.reschedulePlanNotifications();
  await user.until("09T23:30");
  expect(user.came()).toEqual(["09T07:30 Diary", "09T23:00 Bedtime"]);
});

it.each([
  ["diary", true],
  ["device", false],
])("leaves the diary to a device only while that records the nights: %s", async (mode, isReminded) => {
  const user = await openPhone();
  // The plan names a device in both cases; only the `mode` of the recorded nights differs, so that
  // alone must decide.
  Object.assign(user.programme, {
    plan: { ...PLAN, factPolicyVersion: 2, devices: [{ kind: "qel_ib", id: "SN1" }] },
    nightFacts: dates("2026-06-01", 8).map((night) => ({ ...night, mode })),
  });
  await user.reschedulePlanNotifications();
  await user.until("10T00:00");
  expect(user.came().includes("09T07:30 Diary")).toBe(isReminded);
});

it("keeps to the phone's clock, also after a flight", async () => {
  const user = await openPhone();
  await user.reschedulePlanNotifications();
  // Berlin is six hours behind.
  process.env.TZ = "Europe/Berlin";
  await user.reschedulePlanNotifications();
  await user.until("10T06:00");
  // Berlin's 23:00 on the 8th is 05:00 on the 9th here, and its 07:30 is 13:30. No "08T23:00" may
  // appear: the second planning replaces the first.
  expect(user.came()).toEqual(["09T05:00 Bedtime", "09T13:30 Diary", "10T05:00 Bedtime"]);
});

it("plans whole sets, the newest only, and none for whom it isn't", async () => {
  const user = await openPhone();
  const ids = () => user.notices.pending().length;
  const [first, second] = await Promise.all([user.reschedulePlanNotifications(), user.reschedulePlanNotifications()]);
  // Of two plannings at once the earlier answers 0 and the later counts everything pending, so no
  // notice is planned twice.
  expect([first, second]).toEqual([0, ids()]);
  expect(user.notices.pending()[0]).toMatchObject({
    body: "你的窗口 23:30 开始，先放松一下",
    data: {
      ...{ action: "cbti", kind: "cbtiBedtime", date: "2026-06-08", planId: "p1", cycleId: 2 },
      expiresAt: at("09T23:00"),
    },
  });

  const refusals: [string, () => unknown][] = [
    ["another's plan", () => Object.assign(user.programme, { ownerId: "u2" })],
    ["a withdrawn consent", () => Object.assign(user.programme, { ownerId: "u1", consent: { withdrawnAt: "now" } })],
    ["the switch", () => user.updateNotificationPrefs({ cbtiPlan: false })],
  ];
  for (const [why, refuse] of refusals) {
    await refuse();
    // `why` stands on both sides so that a failure names its case.
    expect([why, await user.reschedulePlanNotifications(), ids()]).toEqual([why, 0, 0]);
  }
});

it("stops at a logout, with all that was planned or shown", async () => {
  const user = await openPhone();
  await user.reschedulePlanNotifications();
  await user.until("08T23:30");
  expect(user.notices.shown()).toHaveLength(1);
  // Left running on purpose across the logout and awaited only afterwards: a planning that ends
  // late must leave nothing behind.
  const late = user.reschedulePlanNotifications();
  await user.clearApiSession();
  await user.clearNotifications();
  await late;
  expect([user.notices.pending(), user.notices.shown()]).toEqual([[], []]);
  expect(await user.reschedulePlanNotifications()).toBe(0);
});
