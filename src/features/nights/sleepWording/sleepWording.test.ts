import { afterEach, describe, expect, it, vi } from "vitest";
import { buildConsumptionSleepState, emptySleepConsumptionState } from "@/features/nights/sleep/consumptionState";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import {
  buildSleepStageSegments,
  formatMeasuredMinutes,
  formatSleepMinutesLabel,
  formatSleepStructureSubtitle,
} from "./format";
import { formatSleepDuration } from "./sleepDuration";
import { buildLastNightSummary, buildSleepPeriodStats, buildSleepSummaryText } from "./sleepSummary";
import { getOneLiner, getWeatherMeta, getWeatherType } from "./sleepWeather";

vi.mock("@/features/nights/sleep/consumptionState", async (original) => ({
  ...(await original<typeof import("@/features/nights/sleep/consumptionState")>()),
  buildConsumptionSleepState: vi.fn(),
}));

const all = { duration: true, score: true, deepRatio: true };
const record = (over: Partial<SleepRecord> = {}): SleepRecord => ({
  date: "03-07",
  nightDate: "2026-03-07",
  comparisonSource: null,
  metricAvailability: all,
  score: 88,
  duration: 7.2,
  deepRatio: 0.31,
  remRatio: 0.2,
  latency: 10,
  awakenings: 1,
  ...over,
});
const known = (...scores: number[]) => {
  const allRecords = scores.map((score, index) => {
    const day = String(index + 1).padStart(2, "0");
    return record({ score, date: `03-${day}`, nightDate: `2026-03-${day}` });
  });
  const targetNightDate = allRecords.at(-1)?.nightDate ?? "2026-03-07";
  const lastRecord = allRecords.at(-1) ?? null;
  const state = { ...emptySleepConsumptionState(targetNightDate), allRecords, lastRecord };
  vi.mocked(buildConsumptionSleepState).mockReturnValue(state);
};
afterEach(() => setPlanModeForTests(null));

it("words amounts of time", () => {
  expect([0, -5, 45, 60, 125, 90.5, 75.3].map(formatSleepMinutesLabel)).toEqual([
    "—",
    "—",
    "45分钟",
    "1小时",
    "2小时5分钟",
    "1小时30.5分钟",
    "1小时15.3分钟",
  ]);
  expect([0, 0.4, 59.6, -3].map(formatMeasuredMinutes)).toEqual(["0 分钟", "不足 1 分钟", "1小时", "不足 1 分钟"]);
  const hours = [0, 7.5, 7.999, 0.4, 0.999, (5 + 5 + 6.2 + 6.1) / 4];
  expect(hours.map(formatSleepDuration)).toEqual(["—", "7h30m", "8h", "24分钟", "1h", "5h35m"]);
  expect(formatSleepStructureSubtitle(415, { start: "23:10", end: "07:05" })).toBe("23:10 - 07:05 · 6小时55分钟");
  expect(
    buildSleepStageSegments({ wake: 30, rem: 0, light: 200, deep: 70 }).map(({ key, ratio }) => [key, ratio]),
  ).toEqual([
    ["wake", 0.1],
    ["light", 2 / 3],
    ["deep", 70 / 300],
  ]);
});

describe("the weather of a night", () => {
  it.each([
    [{}, "clear", "沾枕即眠，7h12m 深睡修复不错"],
    [{ duration: 8, score: 60 }, "storm", "沾枕即眠，8h 深睡修复不错"],
    [{ duration: 5, score: 90 }, "cloudy", "睡了 5h，离 7 小时建议差一截，今天别硬撑"],
    [{ latency: undefined }, "partly_cloudy", "深睡充足，7h12m 质量尚可"],
    [
      { score: 0, deepRatio: 0, metricAvailability: { ...all, score: false, deepRatio: false } },
      "clear",
      "入睡顺利，共睡 7h12m",
    ],
  ])("%o is %s", (over, weather, line) => {
    expect(getWeatherType(record(over))).toBe(weather);
    expect(getOneLiner(record(over))).toBe(line);
  });

  it("gives a storm its own time, and leaves the length of a night to the plan", () => {
    const storm = record({ score: 50 });
    expect(getWeatherMeta(storm).headline).toMatch(/^昨夜·雷阵雨 [234]:\d\d$/);
    expect(getWeatherMeta(storm)).toEqual(getWeatherMeta(storm));
    setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" });
    expect(getOneLiner(record({ duration: 5 }))).toBe("设备估计睡了 5h，计划期间按你的日记来看");
  });
});

describe("a period of nights", () => {
  it("is compared with the one before when there is enough of it", () => {
    known(70, 70, 80, 80, 80, 80, 80, 80, 80);
    expect(buildSleepPeriodStats(7).trendVsPrior).toBeNull();
    known(70, 70, 70, 80, 80, 80, 80, 80, 80, 80);
    expect(buildSleepPeriodStats(7)).toMatchObject({ avgScore: 80, trendVsPrior: 10 });
    expect(buildSleepPeriodStats(7, { calendarWindow: true }).trendVsPrior).toBe(10);
    expect(buildSleepSummaryText(buildSleepPeriodStats(7))).toContain("比前一段高 10 分，在慢慢变好。");
  });

  it("is told in words", () => {
    known(80, 75, 70);
    const stats = buildSleepPeriodStats(3);
    expect([stats.bestNight?.score, stats.worstNight?.score]).toEqual([80, 70]);
    expect(buildSleepSummaryText(stats, { explainScores: true })).toMatch(
      /末次比首次低 10 分。有评分的 3 晚逐次走低。判断变化原因还需要结合这几晚的睡眠时长、夜间醒来和作息记录。$/,
    );
    expect(buildLastNightSummary()).toMatchObject({ tableRows: [["03-03", "70", "7h12m", "31%", "10分钟", "1次"]] });
    known();
    expect(buildSleepSummaryText(buildSleepPeriodStats(7))).toMatch(/^还没有足够的睡眠记录/);
    expect(buildLastNightSummary().headline).toBe("暂无昨夜数据");
  });
});
