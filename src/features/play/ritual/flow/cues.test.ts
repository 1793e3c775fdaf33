/*
 * Checks that the texts leave out going to bed while the plan still forbids it, and that an
 * unknown step gets a usable cue.
 */
import { afterEach, expect, it, vi } from "vitest";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import { cueForStep, headingOf, mayGoToBed, withoutHurry } from "./cues";

// Plan mode and clock are shared by the whole module, so both are put back after each test.
afterEach(() => {
  setPlanModeForTests(null);
  vi.useRealTimers();
});

it("sends nobody to bed before his plan does", () => {
  // Without a plan nothing holds the words back.
  expect(mayGoToBed()).toBe(true);
  const nightWindow = { start: "23:00", end: "07:00" };
  const times = { earliestBedTime: "00:15", baselineBedTime: "23:30", wakeAnchor: "06:30" };
  setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on", status: "active", track: "full", ...times, nightWindow });
  // Only Date is faked; real timers keep running.
  vi.useFakeTimers({ toFake: ["Date"] });
  // Months count from zero, so this is 22:00 on 1 March. The later 00:30 falls on the next day,
  // past both bed times above.
  vi.setSystemTime(new Date(2026, 2, 1, 22, 0));
  expect(mayGoToBed()).toBe(false);
  vi.setSystemTime(new Date(2026, 2, 2, 0, 30));
  expect(mayGoToBed()).toBe(true);
  expect(withoutHurry(cueForStep("intro").text)).toBe("把今天的残留收一收，再挑一件小事做完。");
  expect(withoutHurry(headingOf("event").hint ?? "")).toBe("做完这一幕");
});

it("has a word for a step that a newer build has stored", () => {
  expect(cueForStep("later")).toEqual({ text: "我们继续。", speak: true, nextCta: "继续", slot: "later" });
});
