/*
 * Checks which observation the rules pick for a night and how it is worded. Each case sets one
 * night against a few earlier ones, mostly four with bedtime at 23:40, and changes just what
 * should win or lose the focus. The last test follows one deep sleep finding through the texts
 * made from it.
 */
import { checkInNight, nightsUntil, ringNight } from "@tests/kits/nights";
import { expect, it } from "vitest";
import type { SleepNight } from "@/features/nights/sleep/types";
import { buildRuleReportInsight } from "./ruleInsight";

const LAST = "2026-06-09";
const usual = (...over: Parameters<typeof nightsUntil>[1]) => nightsUntil(8, over);
const four = usual({ from: "23:40" }, { from: "23:40" }, { from: "23:40" }, { from: "23:40" });

// From 23:40 to 00:50 is 70 minutes across midnight, enough for the focus with four nights to
// compare but not with two. Bedtimes from 20:00 to 03:00 lie 420 minutes apart, over the limit of
// 360, so there is no usual time to be late for.
it.each<[string, SleepNight, SleepNight[], string, string]>([
  ["no length at all", checkInNight(LAST), [], "duration", "这一晚有睡眠日记"],
  [
    "a very short one",
    ringNight(LAST, { durationMinutes: 150, deepMinutes: 30, lightMinutes: 60, remMinutes: 60 }),
    four,
    "duration",
    "总睡仅 2小时30分钟",
  ],
  ["a late one", ringNight(LAST, { from: "00:50" }), four, "regularity", "入睡比近窗同源中位时刻晚了 70 分钟"],
  ["a late one, with two to compare", ringNight(LAST, { from: "00:50" }), four.slice(2), "duration", "总睡 7小时"],
  [
    "bedtimes anywhere",
    ringNight(LAST, { from: "03:00" }),
    usual({ from: "20:00" }, { from: "23:40" }, { from: "03:00" }),
    "duration",
    "总睡 7小时",
  ],
  [
    "less deep sleep",
    ringNight(LAST, { from: "23:40", deepMinutes: 65, lightMinutes: 265, score: 71 }),
    four,
    "deep",
    "深睡比前晚少 25 分钟",
  ],
  [
    "another device",
    ringNight(LAST, { deepMinutes: 20, lightMinutes: 310, contributingDevices: ["band:B"] }),
    four,
    "duration",
    "总睡 7小时",
  ],
])("tells of %s", (_, night, before, focusKey, deltaTitle) => {
  // The night is in the list too, as callers pass it, and must not be compared with itself.
  expect(buildRuleReportInsight(night, [...before, night]).analysis).toMatchObject({ focusKey, deltaTitle });
});

it("writes what it compares with", () => {
  // The source of the vitals is named for this night alone, so its heart rate lacks peers while
  // its deep sleep has four.
  const vitals = { vitals: { adapterId: "ring", deviceId: "A1" } };
  const night = ringNight(LAST, {
    from: "23:40",
    deepMinutes: 65,
    lightMinutes: 265,
    avgHeartRate: 58,
    fieldSources: vitals,
  });
  const { analysis } = buildRuleReportInsight(night, [...four, night]);
  expect(analysis).toMatchObject({
    summaryLabel: "睡眠观察",
    vitalsGlance: "夜间均心率 58 bpm（同源对照不足）",
    populationCompare: { youLabel: "1小时5分钟", normLabel: "4 晚同源中位数", normRange: "1小时30分钟" },
  });
  expect(analysis.focusInsight).toBe(
    "6月9日起床归属 · 睡眠设备估计。 本晚 1小时5分钟 · 6月8日同源记录是 1小时30分钟 · 对照 4 晚同源记录的中位数 1小时30分钟（6月5日、6月6日、6月7日、6月8日）。这项数值来自设备估计，适合和同一来源的记录比较。",
  );
  // The focus has been told already, so the glances leave it out.
  expect(analysis.stageGlances.map(({ key }) => key)).not.toContain("deep");
});
