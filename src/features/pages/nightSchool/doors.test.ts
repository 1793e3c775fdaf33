/*
 * Checks when the class may be entered and which notices are planned, for builds with the door
 * open and shut. open loads a fresh set of modules under the given setting, and the tests then set
 * the clock and the state by hand before asking. All times are in March, in China's time zone.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { NightSchoolSession, Prophecy } from "@/features/play/nightSchool/classTypes";

vi.mock("@/platform/database", () => import("@tests/kits/database"));

/** A build with its door open or shut. */
async function open(door: "1" | "") {
  // The modules are loaded again after the setting is stubbed, so nothing remembered under the
  // other door carries over.
  vi.resetModules();
  vi.stubEnv("EXPO_PUBLIC_NIGHT_SCHOOL", door);
  const [{ phone }, entry, notices, { nightSchoolState }, scope] = await Promise.all([
    import("@simulator/phone"),
    import("@/features/play/nightSchool/entry"),
    import("./notices"),
    import("@/features/play/nightSchool/store/state"),
    import("@/features/user/account/insightScope"),
  ]);
  scope.openSleepInsightScope("user:anna", scope.closeSleepInsightScope());
  const planned = () => phone.notifications.pending().map(({ id }) => id);
  return { ...entry, ...notices, nightSchoolState, notifications: phone.notifications, planned };
}
const at = (time: string) => vi.setSystemTime(new Date(`2026-03-${time}:00+08:00`));
const session = { episodeIndex: 1, completedAt: "2026-03-07T21:00:00+08:00" } as NightSchoolSession;
/**
 * Foretold for the 8th, the morning after the session above, so it is due in the last case below
 * and not before.
 */
const due = { id: "p", revealDate: "2026-03-08", outcome: "pending", predictedMax: 80 } as Prophecy;

// Only the date is faked; real timers keep running, so awaited work can finish.
beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"] }));

it.each([
  ["07T19:00", {}, "locked", false],
  ["07T21:00", {}, "open", true],
  ["07T22:00", { sessions: [session] }, "completed_tonight", false],
  // After midnight the evening goes on.
  ["08T00:30", { sessions: [session] }, "completed_tonight", false],
  ["08T08:00", { sessions: [session], prophecies: [due] }, "reveal_pending", true],
])("answers at %s with %j: %s", async (time, state, phase, allowed) => {
  const app = await open("1");
  at(time);
  // Sessions and prophecies are emptied before the case's own are laid over them, so an empty case
  // really has none.
  await app.nightSchoolState.change((empty) => ({ ...empty, sessions: [], prophecies: [], ...state }));
  const decision = await app.resolveNightSchoolEntryDecision();
  expect(decision).toMatchObject({ phase, allowed });
  // A refusal brings a toast and an admission brings none.
  expect(decision.toast === undefined).toBe(allowed);
});

it("tells only of what is there, and nothing once the door is shut", async () => {
  let app = await open("1");
  at("07T20:10");
  await app.nightSchoolState.change((empty) => ({ ...empty, sessions: [], prophecies: [] }));
  await app.rescheduleNightSchoolNotifications();
  expect(app.planned().sort()).toEqual(["night_school_nudge", "night_school_open"]);

  // Who has been to class isn't asked to come tonight, and hears in the morning of what was foretold.
  await app.nightSchoolState.change((state) => ({ ...state, sessions: [session], prophecies: [due] }));
  await app.rescheduleNightSchoolNotifications();
  const nudges = app.notifications.pending().filter(({ id }) => id.startsWith("night_school_nudge"));
  // The nudges are compared by day of the month: some may remain for later days, but none for the
  // 7th, when class was attended.
  expect(nudges.map(({ due: next }) => new Date(next).getDate())).not.toContain(7);
  expect(app.planned()).toContain("night_school_prophecy");

  // This loads a new phone too, so the old notice has to be planned by hand; rescheduling must
  // then remove it, not merely add nothing.
  app = await open("");
  // A notice that an earlier build left.
  app.notifications.plan({ id: "night_school_open", title: "", body: "", when: { hour: 20, minute: 0 } });
  await app.rescheduleNightSchoolNotifications();
  expect(app.planned()).toEqual([]);
});
