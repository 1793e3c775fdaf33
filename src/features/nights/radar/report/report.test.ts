/*
 * Pins the figures of the trends, and the sentences made from them, on a few made-up nights. The
 * nights differ from one default in a field or two, so an expected number can be worked out by
 * hand.
 */
import { describe, expect, it } from "vitest";
import type { RadarReport } from "../types";
import { buildRadarAdviceDataSummary } from "./adviceSummary";
import {
  averageDeepRatio,
  buildScoreTrend,
  buildStageTrend,
  deepSleepRatio,
  downsampleSeries,
  fmtDateRange,
  fmtNightLabel,
  inferStageTrendDirection,
  parseNumericSeries,
  pickAssessLabels,
} from "./reportTrends";

/** Nights of March 2026, Monday the 2nd first. */
const report = (day: number, over: Partial<RadarReport> = {}): RadarReport => ({
  sdate: `2026-03-${String(day).padStart(2, "0")} 23:05:00`,
  sleep_score: 80,
  inbed_time: 480,
  deep_sleeptime: 100,
  light_sleeptime: 250,
  rem_time: 100,
  wake_time: 30,
  ...over,
});

// The input runs 4th, 2nd, 3rd and the points come oldest first. The mean is (90 + 80) / 2 = 85,
// with the 0 left out.
it("keeps nights without a score in the row, and out of every figure", () => {
  const trend = buildScoreTrend([report(4), report(2, { sleep_score: 90 }), report(3, { sleep_score: 0 })], 7);
  expect(trend).toEqual({
    points: [
      { label: "一", value: 90 },
      { label: "二", value: 0 },
      { label: "三", value: 80 },
    ],
    avgScore: 85,
    bestScore: 90,
    targetDays: 2,
  });
  expect(buildScoreTrend([report(4)], 30).points[0]?.label).toBe("3/4");
  // 40 minutes past midnight on Thursday the 5th still belong to the evening of Wednesday the 4th.
  const late = { ...report(5), sdate: "2026-03-05 00:40:00" };
  expect([buildScoreTrend([late], 7).points[0]?.label, fmtNightLabel(late.sdate)]).toEqual(["三", "3月4日 夜"]);
});

it("calls the least time awake the best", () => {
  // The night of 0 is the latest, yet it enters neither the mean, (40 + 10) / 2 = 25, nor the
  // least, 10.
  const nights = [report(2, { wake_time: 40 }), report(3, { wake_time: 10 }), report(4, { wake_time: 0 })];
  expect(buildStageTrend(nights, "wake", 7)).toMatchObject({ avgMinutes: 25, latestMinutes: 0, bestMinutes: 10 });
  // 100 of 480 minutes make 20.8, so 21. The empty report has a ratio of 0 and doesn't pull the
  // average down.
  expect([deepSleepRatio(report(2)), averageDeepRatio([report(2), {}])]).toEqual([21, 21]);
});

// From 200 a change must reach 16, so 15 is stable. The nine nights split into four and five: 100
// against 116, and 16 is past the 10 needed.
it.each([
  [[100], "unknown"],
  [[100, 104], "stable"],
  [[100, 109], "rising"],
  [[200, 215], "stable"],
  [[300, 0], "falling"],
  [[100, 100, 100, 100, 100, 120, 120, 120, 120], "rising"],
])("%j is %s", (values, direction) => {
  expect(inferStageTrendDirection(values.map((value) => ({ label: "", value })))).toBe(direction);
});

it("reads series and times in whatever form they come", () => {
  expect(parseNumericSeries(["72", 70, "x", "", null])).toEqual([72, 70]);
  expect(parseNumericSeries("72")).toEqual([]);
  const thinned = downsampleSeries(
    Array.from({ length: 100 }, (_, index) => index),
    48,
  );
  // Item 12 is taken from 12 × 100 / 48 = 25, and the last from 47 × 100 / 48, floored to 97, so
  // the final value of the series isn't among them.
  expect([thinned.length, thinned[12], thinned.at(-1)]).toEqual([48, 25, 97]);
  expect(fmtDateRange("2026-03-15 23:05:00", "2026-03-16T07:10:00")).toBe("3/15 23:05 → 3/16 07:10");
  expect(fmtDateRange()).toBe("暂无时间");
  expect(pickAssessLabels({ program: [{ program_name: "早点关灯" }, {}] }, "program_name")).toEqual(["早点关灯"]);
});

describe("the figures in words", () => {
  const nights = [report(2), report(3, { deep_sleeptime: 112 }), report(4, { sleep_score: 86, deep_sleeptime: 100 })];
  it("for a night among others", () => {
    const text = buildRadarAdviceDataSummary({ period: "day", dayReport: nights[2] ?? null, rangeReports: nights });
    expect(text.split("\n").slice(0, 3)).toEqual([
      "【本晚总览】评分86，在床480分钟，深睡100分、浅睡250分、REM100分、清醒30分，深睡占比21%。",
      "【近7晚参照】均分82，最佳86；本晚评分高于近7晚均值。",
      "【阶段对比】深睡100分（较前晚-12分，与近7晚均值接近）; 浅睡250分（与前晚接近，与近7晚均值接近）; REM100分（与前晚接近，与近7晚均值接近）; 清醒30分（与前晚接近，与近7晚均值接近）.",
    ]);
  });
  it("for a month", () => {
    const text = buildRadarAdviceDataSummary({ period: "month", dayReport: null, rangeReports: nights });
    // Label and value stand side by side: 3/280分 is 80 points on 3/2.
    expect(text).toContain("【近30晚总览】均分82，最佳86，评分≥80共3晚；评分序列：3/280分 → 3/380分 → 3/486分。");
    expect(text).toContain("【清醒趋势】近30晚均30分，最近一晚30分，最少30分；走势整体平稳");
  });
});
