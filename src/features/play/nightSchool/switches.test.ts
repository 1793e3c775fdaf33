/*
 * Checks door, countdown and date at the edges of the opening hours. The instants are fixed at
 * +08:00 while the code reads the local clock, so the tests need that time zone.
 */
import { expect, it } from "vitest";
import { formatCountdown, getMsUntilNightSchoolOpen, isNightSchoolWindowOpen, tonightNightDate } from "./switches";

it.each([
  ["19:59:59", false, "0:01", "2026-03-07"],
  ["20:00:00", true, "0:00", "2026-03-07"],
  ["00:59:00", true, "0:00", "2026-03-07"],
  ["01:00:00", false, "19:00:00", "2026-03-07"],
])("at %s the window is open: %s", (time, isOpen, countdown, night) => {
  const now = new Date(`2026-03-07T${time}+08:00`);
  expect(isNightSchoolWindowOpen(now)).toBe(isOpen);
  expect(formatCountdown(getMsUntilNightSchoolOpen(now))).toBe(countdown);
  expect(tonightNightDate(now)).toBe(night);
});
