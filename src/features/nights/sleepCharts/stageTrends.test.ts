/*
 * Checks how trends are built from nights, worded for people and for prompts, and joined into
 * curves. `night` makes a stored night with overridable fields and passes it through `toldNight`,
 * and `trendOf` picks one measure from the full result. As no anchor is passed, the latest given
 * night is the anchor.
 */
import { expect, it } from "vitest";
import { toldNight } from "@/features/nights/sleep/toldNight";
import type { SleepNight, StoredNight } from "@/features/nights/sleep/types";
import {
  buildReportStageTrends,
  computeNightOverNightDirection,
  formatTrendsForAi,
  type StageTrendKey,
  trendDirectionLabel,
} from "./stageTrends";
import { curvesBetween, placePoints } from "./trendLine";

/**
 * Two devices stand for two sources, whose nights must not be compared with each other.
 */
const RING = "crp-smart-ring:A1";
const BAND = "healthwear-band:B0";

/** A night of seven hours, 90 minutes of it deep. */
function night(day: number, over: Partial<StoredNight> = {}, device = RING): SleepNight {
  // The day is padded to two digits to give a YYYY-MM-DD date; it also serves as the id.
  const nightDate = `2026-06-${String(day).padStart(2, "0")}`;
  return toldNight({
    id: nightDate,
    nightDate,
    timezone: "Asia/Shanghai",
    score: 80,
    durationMinutes: 420,
    deepMinutes: 90,
    lightMinutes: 240,
    remMinutes: 90,
    awakeMinutes: 20,
    primarySource: "device_sleep",
    confidence: "high",
    fieldSources: {},
    contributingDevices: device ? [device] : [],
    synthesizedAt: "",
    version: 1,
    ...over,
  });
}

function trendOf(key: StageTrendKey, nights: SleepNight[]) {
  const trend = buildReportStageTrends(nights).find((entry) => entry.key === key);
  // Fails with the key's name, and narrows the type for the callers.
  if (!trend) throw new Error(key);
  return trend;
}

// The cases lie around the thresholds. From 400 minutes the limit is 8%, or 32, so 30 more is
// stable and 40 more is up. From 50 minutes 8% would be 4, so the least limit of 5 holds, and a
// change of exactly 5 already counts.
it.each([
  [[80, 81], "分", "stable", "与前晚接近"],
  [[80, 83], "分", "up", "较前晚 +3分"],
  [[400, 430], "分钟", "stable", "与前晚接近"],
  [[400, 440], "分钟", "up", "较前晚 +40分钟"],
  [[50, 45], "分钟", "down", "较前晚 -5分钟"],
  [[50], "分钟", "insufficient", "同源记录不足，暂无法比较"],
])("from %j %s it goes %s", (values, unit, direction, deltaLabel) => {
  expect(computeNightOverNightDirection(values, unit)).toEqual({ direction, deltaLabel });
});

it("compares a night with earlier ones of its own source only", () => {
  // The other device's 50 is left out: the average is (80 + 90) / 2 = 85, and the comparison
  // reaches back to 4 June, which the label has to name because it isn't the night before.
  const score = trendOf("score", [night(4), night(6, { score: 50 }, BAND), night(7, { score: 90 })]);
  expect(score).toMatchObject({ latestValue: 90, avgValue: 85, previousValue: 80, direction: "up" });
  expect(trendDirectionLabel(score)).toBe("上升 · 较上次同源记录（6月4日） +10分");
  // A night without a device matches no other, yet still counts in its own average.
  const unnamed = trendOf("score", [night(6), night(7, { score: 60 }, "")]);
  expect(unnamed).toMatchObject({ avgValue: 60, previousValue: null, direction: "insufficient" });
  const halves = { deepMinutes: 89.5, lightMinutes: 240.5 };
  expect(trendOf("light", [night(7, halves)]).points).toMatchObject([{ value: 241 }]);
});

it("has a baseline from three nights on, and only for a value of the anchor night", () => {
  // The baseline is the median of 70, 80 and 84. The anchor night is not among them, hence three
  // nights and not four.
  const three = [night(4, { score: 70 }), night(5, { score: 80 }), night(6, { score: 84 })];
  expect(trendOf("score", [...three, night(7)])).toMatchObject({ baselineValue: 80, baselineNights: 3 });
  expect(trendOf("score", [...three.slice(1), night(7)])).toMatchObject({ baselineValue: null, baselineNights: 2 });
  // Without stage minutes the anchor night has no deep value. The latest value then comes from 6
  // June and is still compared with the 5th, but there is no baseline.
  const unstaged = night(7, { deepMinutes: 0, lightMinutes: 0, remMinutes: 0 });
  const deep = trendOf("deep", [...three, unstaged]);
  expect(deep).toMatchObject({ latestValue: 90, baselineNights: 0, anchorNightDate: "2026-06-07" });
  expect(formatTrendsForAi([deep])).toBe(
    "深睡（所选夜缺测，上次 2026-06-06：90分钟，方向:stable，与前晚接近，同源基线不足）序列: 2026-06-04:90分钟, 2026-06-05:90分钟, 2026-06-06:90分钟",
  );
});

it("says of no nights that there are none", () => {
  const trends = buildReportStageTrends([]);
  expect(trends.map(({ key, points, latestValue }) => [key, points.length, latestValue])).toEqual(
    ["score", "duration", "deep", "light", "rem", "wake"].map((key) => [key, 0, 0]),
  );
  expect(formatTrendsForAi(trends.slice(0, 1))).toBe(
    "评分（未测得，方向:insufficient，同源记录不足，暂无法比较，同源基线不足）序列: 无",
  );
});

it.each([
  ["nights in a row", [night(6), night(7)], 1],
  ["a night left out", [night(5), night(7)], 0],
  ["another device", [night(6, {}, BAND), night(7)], 0],
])("with %s, the line has its gaps", (_name, nights, curves) => {
  // All three cases end on the same anchor night, so the last place is the same and just the
  // number of curves differs.
  const places = placePoints(trendOf("score", nights));
  expect(places.at(-1)).toMatchObject({ x: 292, y: 8 });
  expect(curvesBetween(places)).toHaveLength(curves);
});
