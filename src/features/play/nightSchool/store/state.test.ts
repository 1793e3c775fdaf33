/*
 * Tests the stored class record through its public functions: seating a classmate, reading a
 * damaged record, telling which evening a class belongs to, the developer's shortcut, the mark for
 * punctuality and the forced episode. The record lives both in storage and in memory, so the setup
 * clears both before each test. Moments are written in UTC+8.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { kv } from "@/platform/kv";
import type { NightSchoolSession } from "../classTypes";
import {
  getForcedNightSchoolEpisodeSync,
  isNightSchoolDebugAlwaysOpenSync,
  setNightSchoolDebugAlwaysOpen,
} from "../preferences";
import { isNightSchoolPunctualWindow, isNightSchoolWindowOpen } from "../switches";
import {
  clearTonightNightSchoolSession,
  getNightSchoolStateSync,
  isTonightCompleted,
  loadNightSchoolState,
  markNightSchoolPunctualOpen,
  nightSchoolState,
  persistNightSchoolState,
  startNightSchoolDebugSession,
  takeNightSchoolPunctualOpen,
} from "./state";

const KEY = "@velmo_night_school";
const moment = (time: string) => Date.parse(`${time}:00+08:00`);
const session = (time: string) =>
  ({ nightDate: time.slice(0, 10), completedAt: new Date(moment(time)).toISOString() }) as NightSchoolSession;

beforeEach(async () => {
  await kv.removeItem(KEY);
  nightSchoolState.forget();
});
afterEach(async () => {
  await setNightSchoolDebugAlwaysOpen(false);
  vi.useRealTimers();
});

it("seats somebody beside the user, who stays", async () => {
  expect(getNightSchoolStateSync()).toBeNull();
  const { classmate, sessions } = await loadNightSchoolState();
  expect([classmate.mainConcern, classmate.id !== "", sessions]).toEqual(["onset", true, []]);
  // The new classmate has to reach storage before the memory is dropped, or the second load would
  // have nobody to find and seat another.
  await nightSchoolState.drain();
  nightSchoolState.forget();
  expect((await loadNightSchoolState()).classmate).toEqual(classmate);
});

it("keeps what it can read of a damaged record", async () => {
  const whole = session("2026-06-10T21:30");
  const classmate = { alias: "夜航员", mainConcern: "" };
  // This classmate has neither id nor dots and an empty concern, so somebody new is seated. The
  // number 3 is dropped from the sessions, and a level stored as text counts as 0.
  await kv.setItem(KEY, JSON.stringify({ classmate, sessions: [whole, 3], prophecies: "x", prophetLevel: "2" }));
  const state = await loadNightSchoolState();
  expect(state).toMatchObject({ sessions: [whole], prophecies: [], prophetLevel: 0, diagnosisCards: [] });
  expect(state.classmate.mainConcern).toBe("onset");
});

// The evening lasts past midnight. A class that ended at 00:30 belongs to the evening before, so
// the door is open again at 20:00 on the same calendar day.
it.each([
  ["2026-06-10T21:30", "2026-06-10T23:00", true],
  ["2026-06-10T23:50", "2026-06-11T00:10", true],
  ["2026-06-11T00:30", "2026-06-11T00:50", true],
  ["2026-06-11T00:30", "2026-06-11T20:00", false],
  ["2026-06-10T21:30", "2026-06-11T20:00", false],
])("a class that ended at %s shuts the door at %s: %s", (ended, now, isShut) =>
  expect(isTonightCompleted({ sessions: [session(ended)] }, moment(now))).toBe(isShut),
);

it("begins a developer's class at once", async () => {
  // Only `Date` is faked; real timers keep running, so stored writes aren't held up by the clock.
  vi.useFakeTimers({ now: moment("2026-06-10T22:00"), toFake: ["Date"] });
  const state = await loadNightSchoolState();
  await persistNightSchoolState({ ...state, sessions: [session("2026-06-09T21:30"), session("2026-06-10T21:30")] });
  await startNightSchoolDebugSession({ episode: 1, enableAlwaysOpen: true });
  // The clock stands on the evening of the 10th, so that class is removed and the one of the 9th
  // stays.
  expect(nightSchoolState.get().sessions).toHaveLength(1);
  expect([getForcedNightSchoolEpisodeSync(), isNightSchoolDebugAlwaysOpenSync()]).toEqual([1, true]);
  const noon = new Date(moment("2026-06-10T20:10"));
  // The moment is 20:10, within the first half hour, yet it doesn't count as punctual while the
  // class is always open.
  expect([isNightSchoolWindowOpen(noon), isNightSchoolPunctualWindow(noon)]).toEqual([true, false]);
  // The debug session has already cleared tonight's class, so there is none left to report.
  expect(await clearTonightNightSchoolSession()).toBe(false);
});

it("counts who came on time for one class", () => {
  markNightSchoolPunctualOpen(new Date(moment("2026-06-10T20:10")));
  // 21:00 lies outside the window and leaves the earlier mark as it is. The first take uses the
  // mark up, so the second finds none.
  markNightSchoolPunctualOpen(new Date(moment("2026-06-10T21:00")));
  expect([takeNightSchoolPunctualOpen(), takeNightSchoolPunctualOpen()]).toEqual([true, false]);
});

it.each([
  ["auto", null],
  ["", null],
  ["8", null],
  ["-1", null],
  ["x", null],
  ["3", 3],
  ["0", 0],
])("reads the forced episode %j as %s", async (stored, episode) => {
  // Fresh modules start without the values that another case has loaded. `kv` is imported after
  // the reset too, so that the test writes to the instance the preferences read.
  vi.resetModules();
  const phone = await import("@/platform/kv");
  await phone.kv.setItem("@velmo_debug_night_school_forced_episode", stored);
  await phone.kv.setItem("@velmo_debug_night_school_game", "0");
  const fresh = await import("../preferences");
  // Both values are stored by now, but until the preload the getters still answer with their
  // defaults.
  expect([fresh.getForcedNightSchoolEpisodeSync(), fresh.isDreamAcademyEnabledSync()]).toEqual([null, true]);
  await fresh.preloadNightSchoolDebugPrefs();
  expect([fresh.getForcedNightSchoolEpisodeSync(), fresh.isDreamAcademyEnabledSync()]).toEqual([episode, false]);
});
