import { afterEach, beforeEach, expect, it, vi } from "vitest";
import {
  isDaytimePeekWindow,
  msUntilNextPeekSlot,
  petConfig,
  pickPeekCorner,
  randomPeekDelayMs,
} from "@/features/mind/velmo/persona/petConfig";
import { getPeekLine, getShortPeekLine, getTapLine, peekLines, shortPeekLines, tapLines } from "./petLines";

beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-03-01T10:00:00+08:00") }));
afterEach(() => void vi.useRealTimers());

it.each([
  [{}, "evening"],
  [{ totalVisits: 1 }, "firstVisit"],
  [{ lastVisitMinutesAgo: 181, lastSleepScore: 90 }, "afterLongAbsence"],
  [{ lastSleepScore: 85 }, "afterGoodSleep"],
  [{ lastSleepScore: 60 }, "afterBadSleep"],
  [{ lastSleepScore: 61, hour: 4 }, "lateNight"],
  [{ hour: 5 }, "morning"],
  [{ hour: 12 }, "afternoon"],
  [{ hour: 23 }, "lateNight"],
] as const)("speaks for the situation %o", (situation, pool) => {
  const context = { hour: 18, lastVisitMinutesAgo: 5, lastSleepScore: 0, totalVisits: 2, ...situation };
  expect(peekLines[pool]).toContain(getPeekLine(context));
});

it("calls nobody by a name that it does not know", () => {
  vi.spyOn(Math, "random").mockReturnValue(0.1);
  expect(shortPeekLines).toContain(getShortPeekLine(""));
  expect(getShortPeekLine("小满")).toContain("小满");
  expect(tapLines.awake).toContain(getTapLine("curious"));
});

it("peeks by day, with pauses between", () => {
  const at = (time: string) => isDaytimePeekWindow(new Date(`2026-03-01T${time}:00+08:00`));
  expect(["06:59", "07:00", "16:59", "17:00"].map(at)).toEqual([false, true, true, false]);
  expect([0, Date.now() - 45 * 60_000, Date.now() - 10 * 60_000].map(msUntilNextPeekSlot)).toEqual([0, 0, 2_100_000]);
  vi.spyOn(Math, "random").mockReturnValueOnce(0).mockReturnValueOnce(0.999).mockReturnValueOnce(0.4);
  expect([randomPeekDelayMs(), randomPeekDelayMs() < petConfig.peekIntervalMax * 60_000]).toEqual([2_700_000, true]);
  expect(pickPeekCorner()).toBe("bottom");
});
