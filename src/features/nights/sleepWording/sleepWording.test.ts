import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { buildConsumptionSleepState, emptySleepConsumptionState } from "@/features/nights/sleep/consumptionState";
import type { SleepNight, SleepRecord } from "@/features/nights/sleep/types";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import {
  buildSleepStageSegments,
  describeSleepSource,
  formatMeasuredMinutes,
  formatSleepMinutesLabel,
  formatSleepStructureSubtitle,
} from "./format";
import { leadSource, nightLead, scoreText } from "./nightLead";
import { decimalHours, formatSleepDuration } from "./sleepDuration";
import { sleepRadarPoints } from "./sleepRadar";
import { buildLastNightSummary, buildSleepPeriodStats, buildSleepSummaryText } from "./sleepSummary";
import { getOneLiner, getWeatherMeta, getWeatherType, lineForOthers } from "./sleepWeather";

vi.mock("@/features/nights/sleep/consumptionState", async (original) => ({
  ...(await original<typeof import("@/features/nights/sleep/consumptionState")>()),
  buildConsumptionSleepState: vi.fn(),
}));

const all = { duration: true, score: true, deepRatio: true };
const record = (over: Partial<SleepRecord> = {}): SleepRecord => ({
  date: "03-07",
  nightDate: "2026-03-07",
  comparisonSource: "device_sleep:ring:A1:",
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
beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-03-07T09:00:00+08:00"), toFake: ["Date"] });
});
afterEach(() => {
  vi.useRealTimers();
  setPlanModeForTests(null);
});

it.each<[Partial<SleepNight>, string | null, string | undefined, string]>([
  [
    { primarySource: "device_sleep", score: 80.4, durationMinutes: 432, subjectiveMood: 1 },
    "80",
    "很差",
    "睡眠设备估计",
  ],
  [{ primarySource: "device_sleep", durationMinutes: 432, subjectiveMood: 1 }, null, "很差", "睡眠日记"],
  [{ primarySource: "phone_motion", durationMinutes: 432 }, null, "7h12m", "手机监测估计"],
  [{ primarySource: "user_self_report", score: 80, durationMinutes: 432 }, "约80", "7h12m", "睡眠日记"],
  [{ primarySource: "user_self_report", score: 0, durationMinutes: 432, subjectiveMood: 4 }, null, "很好", "睡眠日记"],
  [{ primarySource: "user_self_report", score: 0, durationMinutes: 0 }, null, undefined, "睡眠日记"],
])("begins the telling of a night with what is known of it, and by whom: %j", (night, score, lead, source) => {
  const told = { nightDate: "2026-03-07", fieldSources: {}, ...night } as SleepNight;
  expect([scoreText(told), nightLead(told), leadSource(told)]).toEqual([score, lead, source]);
});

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
  expect([6.25, 7.145, 7.15].map(decimalHours)).toEqual(["6.3", "7.1", "7.2"]);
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

const none = { duration: false, score: false, deepRatio: false };

describe("the weather of a night", () => {
  it.each([
    [{}, "clear", "昨夜·深海潜水", "沾枕即眠，7h12m 深睡修复不错"],
    [{ duration: 8, score: 60 }, "storm", "昨夜·雷阵雨", "沾枕即眠，8h 深睡修复不错"],
    [{ duration: 5, score: 90 }, "cloudy", "昨夜·浅滩夜航", "睡了 5h，离 7 小时建议差一截，今天别硬撑"],
    [{ latency: 35, deepRatio: 0.2, score: 80 }, "cloudy", "昨夜·浅滩夜航", "躺了 35 分钟才睡着，但总算睡够了"],
    [
      { score: 0, deepRatio: 0, metricAvailability: { ...all, score: false, deepRatio: false } },
      "clear",
      "睡眠记录",
      "入睡顺利，共睡 7h12m",
    ],
  ])("%o is %s", (over, weather, headline, line) => {
    expect(getWeatherType(record(over))).toBe(weather);
    expect(getWeatherMeta(record(over)).headline).toBe(headline);
    expect(getOneLiner(record(over))).toBe(line);
  });

  it("says nothing that was not measured", () => {
    const typedIn = { latency: undefined, awakenings: undefined, deepRatio: 0, score: 0 };
    const has = { ...none, duration: true };
    const lineOf = (over: Partial<SleepRecord>) =>
      getOneLiner(record({ ...typedIn, metricAvailability: has, ...over }));
    expect([0.2, 4, 6, 7.5].map((duration) => lineOf({ duration }))).toEqual([
      "昨晚数据较短，今晚开启监测让Velmo帮你记录",
      "总睡眠只有 4h，身体和大脑都还没修好",
      "共 6h，时长略欠",
      "共睡 7h30m",
    ]);
    expect(lineOf({ duration: 0, metricAvailability: none })).toBe("");
    expect(getWeatherMeta(record({ metricAvailability: has })).headline).toBe("睡眠记录");
    expect(getWeatherType(record({ latency: undefined, awakenings: undefined }))).toBe("clear");
  });

  it("calls an older night by its date, and advises nothing for its sake", () => {
    const older = record({ nightDate: "2026-01-05", duration: 5 });
    expect([getWeatherMeta(older).headline, getOneLiner(older)]).toEqual([
      "1月5日那晚·浅滩夜航",
      "睡了 5h，离 7 小时建议差一截",
    ]);
  });

  it("names a signal of the breath before anything good, and to the user alone", () => {
    const heard = record({ breathEvents: 120 });
    expect(getWeatherMeta(heard).headline).toBe("睡眠记录");
    expect(getOneLiner(heard)).toBe("记到 120 次可疑的呼吸事件，是什么要请医生看。共睡 7h12m");
    expect(lineForOthers(heard)).toBe("共睡 7h12m");
    expect(getOneLiner(record({ breathEvents: 2 }))).toBe("沾枕即眠，7h12m 深睡修复不错");
  });

  it("leaves the length of a night to the plan", () => {
    setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" });
    expect([2, 5, 6.7].map((duration) => getOneLiner(record({ duration })))).toEqual([
      "设备估计睡了 2h，计划期间按你的日记来看。今天别开车",
      "设备估计睡了 5h，计划期间按你的日记来看",
      "设备估计睡了 6h42m，计划期间按你的日记来看",
    ]);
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

  it("is compared with nights of the same source alone", () => {
    known(...Array<number>(7).fill(70), ...Array<number>(7).fill(80));
    const { allRecords } = buildConsumptionSleepState();
    for (const night of allRecords.slice(0, 7)) night.comparisonSource = "phone_motion:";
    const week = buildSleepPeriodStats(7);
    expect(week.trendVsPrior).toBeNull();
    expect(buildSleepSummaryText(week)).not.toMatch(/前一段/);
    expect(buildSleepSummaryText(buildSleepPeriodStats(14), { explainScores: true })).toContain("首末两次评分持平");
  });

  it.each([
    [80, 7.2, "off", "比前一段高 10 分，在慢慢变好。"],
    [80, 5.33, "off", "比前一段高 10 分，不过平均只睡了 5h20m。"],
    [80, 5.33, "on", "比前一段高 10 分，在慢慢变好。"],
    [70, 7.2, "off", "和前一段差不多。"],
  ] as const)("at %i points and %d hours, with the plan %s: %s", (score, duration, level, told) => {
    setPlanModeForTests({ ...PLAN_MODE_OFF, level });
    known(...Array<number>(7).fill(70), ...Array<number>(7).fill(score));
    for (const night of buildConsumptionSleepState().allRecords) night.duration = duration;
    expect(buildSleepSummaryText(buildSleepPeriodStats(7))).toContain(told);
  });

  it("has the means of what was measured", () => {
    known(80, 70, 60);
    const { allRecords } = buildConsumptionSleepState();
    Object.assign(allRecords[1] ?? {}, { score: 0, duration: 0, deepRatio: 0, metricAvailability: none });
    const stats = buildSleepPeriodStats(3);
    expect(stats).toMatchObject({ avgScore: 70, avgDuration: 7.2, avgDeepRatio: 0.31, worstNight: { score: 60 } });
    expect(buildSleepSummaryText(stats)).toBe(
      "过去 3 天有 3 晚记录。2 晚有评分，均分 70。平均睡眠时长 7h12m（2 晚）。平均深睡估计 31%（2 晚）。",
    );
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

it("names the bed that measured a night, and no other device", () => {
  const from = (primarySource: SleepNight["primarySource"], adapterId?: string) =>
    describeSleepSource({ primarySource, fieldSources: { sleepStages: { adapterId } } } as SleepNight);
  const heard = {
    primarySource: "phone_motion",
    durationMinutes: 0,
    fieldSources: { snore: { source: "pillow_ble" } },
  };
  expect(describeSleepSource(heard as SleepNight)).toBe("智能枕 · 只记了鼾声");
  expect([from("device_sleep", "qel-ib"), from("device_sleep", "crp-smart-ring"), from("phone_audio")]).toEqual([
    "Velmo智能床垫估计",
    "睡眠设备估计",
    "手机监测估计",
  ]);
});

it("has no point in the sleep radar for what nobody measured", () => {
  const minutes = { durationMinutes: 440, deepMinutes: 88, lightMinutes: 255, remMinutes: 97, awakeMinutes: 12 };
  const facts = { nightDate: "2026-03-07", primarySource: "device_sleep", score: 80, avgBreathRate: 14 };
  const night = { ...minutes, ...facts } as SleepNight;
  const isDrawn = (heartRate?: number) =>
    sleepRadarPoints({ ...night, avgHeartRate: heartRate }, []).map((value) => value !== null);
  expect(isDrawn()).toEqual([true, true, true, false, true, true]);
  expect(isDrawn(58)).toEqual(Array(6).fill(true));
});
