/*
 * Pins the order in which a class's segments are played, and the bounds of the punctual half hour:
 * 20:00 belongs to it and 20:30 no longer does.
 */
import { expect, it } from "vitest";
import { isNightSchoolPunctualWindow, nightSchoolPlaybackOrder } from "./switches";

it("plays a class in its order, and one with an experiment in another", () => {
  const segments = (["stinger", "ceremony", "homework", "class_corner"] as const).map((id) => ({ id }));
  expect(nightSchoolPlaybackOrder({ segments })).toEqual(["class_corner", "homework", "ceremony", "stinger"]);
  // `class_corner` is among the segments here too, yet a class with `nightLab` leaves it out.
  expect(nightSchoolPlaybackOrder({ segments, nightLab: {} })).toEqual(["homework", "stinger", "ceremony"]);
});

it("calls the first half hour punctual", () => {
  const at = (time: string) => isNightSchoolPunctualWindow(new Date(`2026-03-07T${time}:00+08:00`));
  expect(["19:59", "20:00", "20:29", "20:30"].map(at)).toEqual([false, true, true, false]);
});
