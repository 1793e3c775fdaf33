/*
 * Holds the drawing of a classmate, his attendance and his dots to exact results, with a fixed
 * creation time and fixed dates, so a changed hash, seed text or pool order fails here. Dots that
 * one step returns are handed to the next, which makes the order of the roll test matter.
 */
import { expect, it } from "vitest";
import {
  CLASSMATE_NOTES,
  coalesceClassmate,
  createClassmate,
  generateClassmateNote,
  hashString31,
  pickWallDisplay,
  rollClassmateDotsIfNeeded,
  shiftAttendanceDots,
  simulateClassmateAttendedToday,
} from "./classmates";

const classmate = createClassmate("onset", 1_700_000_000_000);

it("draws the same classmate for the same moment", () => {
  expect([hashString31("abc"), hashString31("")]).toEqual([96_354, 0]);
  expect(classmate).toEqual({
    id: "classmate_1700000000000",
    alias: "夜航员",
    avatar: "🛸",
    mainConcern: "onset",
    attendanceDots: [false, false, false, false, false, false, false],
  });
  expect(coalesceClassmate(classmate, "irregular")).toBe(classmate);
  expect(coalesceClassmate(null).mainConcern).toBe("onset");
  expect(pickWallDisplay("").alias).toBe("月下行者");
  expect(CLASSMATE_NOTES).toContain(generateClassmateNote("夜航员", 3, "夜航员:1:3"));
});

// One night has one hash remainder, and the episode moves only the bar: on 2026-12-01 it lies from
// 62 to 76, enough for episodes 0 and 2 but not for 3 and 7.
it.each([
  ["2026-12-01", [true, true, false, false]],
  ["2026-12-02", [false, false, false, false]],
  ["2026-12-17", [true, true, true, true]],
])("has him come on %s in the episodes 0, 2, 3 and 7: %j", (date, comes) => {
  const attends = (episode: number, isDone = false) => simulateClassmateAttendedToday(classmate, isDone, episode, date);
  expect([0, 2, 3, 7].map((episode) => attends(episode))).toEqual(comes);
  expect(attends(7, true)).toBe(true);
});

it("moves the dots on by one, once a day", () => {
  const dots = shiftAttendanceDots(classmate.attendanceDots, 6, true, false);
  const first = rollClassmateDotsIfNeeded({ ...classmate, attendanceDots: dots }, "2026-12-17");
  expect(first).toMatchObject({ attendanceDots: dots, lastRollDate: "2026-12-17" });
  expect(rollClassmateDotsIfNeeded(first, "2026-12-17")).toBe(first);
  // Three days have passed, yet the mark moves one place, from 6 to 5.
  const next = rollClassmateDotsIfNeeded(first, "2026-12-20").attendanceDots;
  expect(next).toEqual([false, false, false, false, false, true, false]);
  // Index 7 lies outside the seven dots, so nothing is marked.
  expect(shiftAttendanceDots(next, 7, true, true)).toEqual(next);
});
