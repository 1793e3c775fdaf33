/*
 * Checks the reminders at two depths. The earlier tests hand a made-up mode and moment straight to
 * the policy and to the plan's builder, so one expectation leaves nothing behind for the next. The
 * later ones go through openApp, which loads scheduler, switches and plan mode afresh over a
 * simulated phone and storage, and then look at what the phone holds pending and what was stored.
 * Times are written in +08:00, around 8 June 2026.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { PLAN_MODE_OFF, type PlanMode } from "@/features/user/planMode/planPolicy";
import type { NotificationTime } from "@/platform/notifications.types";
import { buildPlanNotifications, type PlanNotificationsInput, planNotificationFingerprint } from "./planNotifications";
import { decideExistingNotification } from "./policy";
import type { NotificationKind, PolicyTrigger } from "./types";

vi.spyOn(console, "warn").mockImplementation(() => {});
/**
 * Takes day and clock time within June 2026: "08T15:00" becomes 2026-06-08T15:00:00+08:00 in
 * milliseconds.
 */
const at = (text: string) => Date.parse(`2026-06-${text}:00+08:00`);
/**
 * Most expected times below derive from these: waking at 07:00 puts the diary at 07:30, and a bed
 * time of 23:30 puts the way to bed at 23:00, just where the night window begins.
 */
const ACTIVE: PlanMode = {
  ...PLAN_MODE_OFF,
  ...{ level: "on", status: "active", track: "full", wakeAnchor: "07:00", earliestBedTime: "23:30" },
  nightWindow: { start: "23:00", end: "07:00" },
};
const daily = (hour: number, minute: number): PolicyTrigger => ({ type: "daily", hour, minute });
const NOW: PolicyTrigger = { type: "immediate" };

/**
 * Folds a decision into one value, so that an expectation names either the reason for a skip or
 * the trigger that is left, moved or not. Unless a case overrides them, it is three in the
 * afternoon and nothing has been counted yet.
 */
const decide = (kind: NotificationKind, trigger: PolicyTrigger, over: Partial<PlanMode> = {}, counts = {}) => {
  const none = { now: at("08T15:00"), planCountToday: 0, higherRepeatingCount: 0, immediateSentToday: 0 };
  const decision = decideExistingNotification(kind, trigger, { ...ACTIVE, ...over }, { ...none, ...counts });
  return decision.action === "skip" ? decision.reason : decision.trigger;
};

it("lets the six-week plan go first", () => {
  expect(decide("gapRecall", NOW)).toBe("plan_replaced");
  expect(decide("gapRecall", NOW, { level: "partial" })).toEqual(NOW);
  expect(decide("nightSchoolProphecy", daily(8, 35))).toEqual(daily(8, 35));
  expect(decide("nightSchoolProphecy", daily(8, 35), { wakeAnchor: "08:00" })).toEqual(daily(9, 0));
  // The opening moves to two hours before the earliest bed time: 23:30 gives 21:30, and 00:30
  // below gives 22:30, so the reckoning has to work back across midnight.
  expect(decide("nightSchoolOpen", daily(20, 0))).toEqual(daily(21, 30));
  expect(decide("nightSchoolNudge", daily(20, 30), { earliestBedTime: "00:30" })).toBe("night_window");
  expect(decide("nightSchoolOpen", daily(20, 0), { earliestBedTime: "00:30" })).toEqual(daily(22, 30));
  expect(
    decide("squadWeekly", { type: "weekly", weekday: 1, hour: 9, minute: 0 }, {}, { higherRepeatingCount: 2 }),
  ).toBe("daily_cap");
  // The two bottleEcho cases differ by a single immediate notice: with one sent the day is full,
  // with none there is room. The radar alert passes with the same full counts, and at two in the
  // morning.
  const full = { planCountToday: 3, higherRepeatingCount: 1, immediateSentToday: 1 };
  expect(decide("bottleEcho", NOW, {}, full)).toBe("daily_cap");
  expect(decide("bottleEcho", NOW, {}, { ...full, immediateSentToday: 0 })).toEqual(NOW);
  expect(decide("radarLocalAlerts", NOW, {}, { ...full, now: at("09T02:00") })).toEqual(NOW);
});

// Both a notice due at once at 02:00 and one dated 23:45 the evening before land on the same
// 07:00, so a moment before midnight has to move to the next date.
it("moves what would come at night to the morning", () => {
  const morning = { type: "date", at: at("09T07:00") };
  expect(decide("bottleEcho", NOW, {}, { now: at("09T02:00") })).toEqual(morning);
  expect(decide("bottleEcho", { type: "date", at: at("08T23:45") })).toEqual(morning);
});

/**
 * Eight hours are added before toISOString, which prints UTC, so the text shows the +08:00 clock;
 * the slice keeps day and time, as in "08T19:00".
 */
const plan = (over: Partial<PlanNotificationsInput> = {}) =>
  buildPlanNotifications({
    ...{ mode: ACTIVE, now: at("08T12:00"), startDate: "2026-06-01", pausedDaysTotal: 0, activeSinceDay: 1 },
    ...{ diaryNightDates: ["2026-06-08"], deviceManaged: false, worryTime: "19:00", horizonDays: 2, ...over },
  }).map(({ id, at: time }) => `${id} ${new Date(time + 8 * 3_600_000).toISOString().slice(8, 16)}`);

// 1 June is day 1. The horizon of two days limits the daily reminders to the 8th and 9th, while
// care, recall and weekly reviews are reckoned from plan days or the last diary and reach further.
// The recall falls on the 11th, three days after the night of the 8th.
it("plans the plan's own reminders, three a day", () => {
  expect(plan()).toEqual([
    "cbti_cbtiWorry_2026-06-08 08T19:00",
    "cbti_cbtiBedtime_2026-06-08 08T23:00",
    "cbti_cbtiDiary_2026-06-09 09T07:30",
    "cbti_cbtiWorry_2026-06-09 09T19:00",
    "cbti_cbtiBedtime_2026-06-09 09T23:00",
    "cbti_cbtiCare_2026-06-10 10T12:30",
    "cbti_cbtiGapRecall_2026-06-11 11T08:00",
    "cbti_cbtiSettlement_2026-06-15 15T08:00",
    "cbti_cbtiSettlement_2026-06-22 22T08:00",
    "cbti_cbtiSettlement_2026-06-29 29T08:00",
  ]);
  // Shortly after midnight four reminders compete for the 8th: diary 07:30, review 08:00, worry
  // 19:00 and bed 23:00. Worry ranks lowest and drops out; the other three come back in order of
  // time, not of rank.
  const crowded = plan({ now: at("08T00:10"), diaryNightDates: [] }).filter((text) => text.includes("_2026-06-08"));
  expect(crowded.map((text) => text.split("_")[1])).toEqual(["cbtiDiary", "cbtiSettlement", "cbtiBedtime"]);
  expect(plan({ deviceManaged: true }).join()).not.toMatch(/Diary|GapRecall/);
  expect(plan({ mode: { ...ACTIVE, status: "paused" } })).toEqual([]);
  // The 8th lies seven days after the start, so the weekly question falls due; the 9th is eight
  // days after it and gets none.
  const kept = { ...ACTIVE, level: "partial", status: "maintenance", nightWindow: null } as const;
  expect(plan({ mode: kept, now: at("08T06:00") })).toEqual(["cbti_cbtiMaintenance_2026-06-08 08T08:00"]);
});

it("tells by a text whether the reminders still fit", () => {
  const state = { current: null, diary: [], nightFacts: [], ui: {} };
  const before = planNotificationFingerprint(state, "1");
  // The 18 nulls are fourteen plan fields, the kill switch, two consent fields and the worry time.
  // A field added to the fingerprint shifts this list.
  expect(JSON.parse(before)).toEqual(["1", ...Array(18).fill(null), [], null, null, []]);
  expect(planNotificationFingerprint({ ...state, diary: [{ nightDate: "2026-06-08" }] }, "1")).not.toBe(before);
});

/**
 * Scheduler, switches and plan mode keep state in their modules, so each call starts with new
 * ones. The simulators have to be imported after the reset too, or the test would look at another
 * phone than the one the scheduler writes to.
 */
async function openApp() {
  vi.resetModules();
  const [scheduler, prefs, planMode, { phone }, { keyValueStore }] = await Promise.all([
    import("./scheduler"),
    import("./prefs"),
    import("@/features/user/planMode/planMode"),
    import("@simulator/phone"),
    import("@simulator/storage"),
  ]);
  return { ...scheduler, ...prefs, ...planMode, phone, keyValueStore };
}
// Vitest runs the returned function after each test, which gives the real clock back.
beforeEach(() => {
  vi.useFakeTimers({ now: at("08T15:00") });
  return () => void vi.useRealTimers();
});

const content = { title: "早", body: "好", data: { action: "squad" }, channelId: "discover" };

it("posts through the plan's policy, and counts what it posted", async () => {
  const app = await openApp();
  const count = async () => JSON.parse((await app.keyValueStore.store.getItem("@velmo_notify_immediate_v1")) ?? "{}");
  await app.scheduleLocalNotification("bottleEcho", { content, trigger: { inSeconds: 5 } });
  await app.scheduleLocalNotification("bottleEcho", { content, trigger: { inSeconds: 6 } });
  await app.scheduleLocalNotification("radarLocalAlerts", { content });
  expect(app.phone.notifications.pending().map(({ when }) => when)).toEqual([
    { at: at("08T15:00") + 5000 },
    { at: at("08T15:00") + 6000 },
  ]);
  expect(await count()).toEqual({ date: "2026-06-08", count: 2 });

  // The mode has to be set before the repeating notices are planned, since the scheduler's policy
  // depends on it.
  app.setPlanModeForTests(ACTIVE);
  const repeat = (kind: NotificationKind, identifier: string, hour: number) =>
    app.scheduleLocalNotification(kind, { identifier, content, trigger: { hour, minute: 0 } });
  await repeat("nightSchoolNudge", "nudge", 20);
  await repeat("squadWeekly", "squad", 9);
  expect(await repeat("nightSchoolProphecy", "prophecy", 9)).toBe("prophecy");
  expect(await repeat("morningStory", "story", 7)).toBeNull();
  const ids = () => app.phone.notifications.pending().map(({ id }) => id);
  // The first two entries are the delayed notices from above: the faked clock has not moved, so
  // they are still pending.
  expect(ids().slice(2)).toEqual(["squad", "prophecy"]);
  app.setPlanNotificationCountForToday("2026-06-08", 3);
  expect(await app.scheduleLocalNotification("bottleEcho", { content })).toBeNull();
  // Counts belong to a date. On the 9th the three plan reminders noted for the 8th no longer fill
  // the day, and the stored count starts again at 1.
  vi.setSystemTime(at("09T15:00"));
  expect(await app.scheduleLocalNotification("bottleEcho", { content })).not.toBeNull();
  expect(await count()).toEqual({ date: "2026-06-09", count: 1 });
  await app.cancelLocalNotifications(["squad", "unknown"]);
  expect(ids()).not.toContain("squad");
});

it("says nothing unasked for two hours after an alarm, but what warns or repeats", async () => {
  const app = await openApp();
  // Imported after openApp, so this is the same module instance that the scheduler asks; an
  // earlier import would register the alarm where nobody looks.
  const { registerAlarmMemory } = await import("@/core/quiet");
  registerAlarmMemory({ load: async () => undefined, quietUntil: () => at("08T17:00") });
  const plan = (kind: NotificationKind, trigger?: NotificationTime) =>
    app.scheduleLocalNotification(kind, { content, ...(trigger && { trigger }) });
  // The end of the quiet is exclusive: 16:59 is refused and 17:00 passes. A daily check-in at
  // 16:00 passes as well, although it falls within the two hours.
  expect(await plan("bottleEcho")).toBeNull();
  expect(await plan("reportChapter", { at: at("08T16:59") })).toBeNull();
  const others = [
    await plan("reportChapter", { at: at("08T17:00") }),
    await plan("morningCheckIn", { hour: 16, minute: 0 }),
    await plan("radarLocalAlerts"),
  ];
  expect(others).not.toContain(null);
});

it("has every switch on until the user turns it off", async () => {
  const app = await openApp();
  // "no" is not a flag, so cbtiPlan stays on; only a real false switches something off.
  await app.keyValueStore.store.setItem("@velmo_notification_prefs", '{"gapRecall":false,"cbtiPlan":"no"}');
  const prefs = await app.loadNotificationPrefs();
  expect(Object.entries(prefs).filter(([, isOn]) => !isOn)).toEqual([["gapRecall", false]]);
  const next = await app.updateNotificationPrefs({ nightSchoolOpen: false, gapRecall: true });
  expect(next).toEqual({ ...prefs, nightSchoolOpen: false, gapRecall: true });
});
