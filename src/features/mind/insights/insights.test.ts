/*
 * Checks the weekly narrative and its presentation on nights built from a list of durations. A
 * duration's place in the list fixes its date, so a null leaves a real gap in the week instead of
 * moving later nights forward. The plan mode is shared by the tests, so it is set back after each
 * of them.
 */
import { afterEach, describe, expect, it } from "vitest";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import { buildWeekNarrativePresentation } from "./rollingWeek";
import { generateWeeklyNarrative } from "./weeklyNarrative";

/** Nights from Monday 2 March 2026 on; null leaves one out. */
const week = (durations: (number | null)[], more: Partial<SleepRecord>[] = []): SleepRecord[] =>
  durations.flatMap((duration, index) => {
    // Index 0 is the 2nd, so index 6 is Sunday the 8th, the day on which the presentation tests
    // end their week.
    const day = String(index + 2).padStart(2, "0");
    if (duration === null) return [];
    const record: SleepRecord = {
      date: `03-${day}`,
      nightDate: `2026-03-${day}`,
      comparisonSource: "ring",
      metricAvailability: { duration: true, score: true, deepRatio: true },
      score: 80,
      duration,
      deepRatio: 0.25,
      remRatio: 0.2,
      latency: 20,
    };
    // Overrides go by the same index as durations, gaps included; where there is none, the spread
    // adds nothing.
    return [{ ...record, ...more[index] }];
  });
const latencies = (...minutes: number[]) => minutes.map((latency) => ({ latency }));
afterEach(() => setPlanModeForTests(null));

describe("the story of a week", () => {
  // The slipping and rollercoaster rows share their durations and differ in the third latency: 20
  // keeps the minutes rising each night, 15 makes a tie. In the weekend rows the null takes out
  // Friday, which leaves four weekday nights against Saturday and Sunday.
  it.each([
    ["steady", week([7, 7.2, 7.1, 7.4, 7.3]), "比较 5 晚同源记录，时长介于 7.0 小时 到 7.4 小时。"],
    ["slipping", week([6, 7, 8, 7, 6], latencies(10, 15, 20, 25, 30)), "入睡用时从 10 分钟增至 30 分钟"],
    ["rollercoaster", week([6, 7, 8, 7, 6], latencies(10, 15, 15, 25, 30)), "6.0 小时 到 8.0 小时"],
    ["weekend_effect", week([6, 6, 6, 6, null, 8, 8]), "周一至周五 4 晚平均 6.0 小时，周末 2 晚平均 8.0 小时。"],
    ["weekend_effect", week([6.7, 6.7, 6.7, 6.7, null, 8.2, 8.2]), "平均 6.7 小时，周末 2 晚平均 8.2 小时。"],
    ["insufficient_data", week([7, 7, 7, 7]), "窗口内有 4 晚记录。"],
  ])("is %s", (pattern, records, body) => {
    const narrative = generateWeeklyNarrative(records);
    expect(narrative?.pattern).toBe(pattern);
    expect(narrative?.body).toContain(body);
  });

  it("compares only what was measured alike, and never praises too little sleep", () => {
    // Two self-reported nights of 5 hours follow three ring nights of 8. The expected mean of 5
    // over 2 nights shows that the later source is taken, though it has fewer nights.
    const mixed = week([8, 8, 8, 5, 5], [{}, {}, {}, { comparisonSource: "self" }, { comparisonSource: "self" }]);
    expect(generateWeeklyNarrative(mixed)).toMatchObject({ avgDuration: 5, sampleCounts: { duration: 2 } });
    // A function, since the story has to be told again after the plan mode has changed.
    const short = () => generateWeeklyNarrative(week([2, 2, 2, 2, 2]));
    expect(short()).toMatchObject({ headline: "这段时间记录的睡眠时长很短" });
    setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" });
    expect(short()?.keyObservation).not.toContain("时长不足");
  });
});

// Nulls before the first night don't make a week gapped: three of them and then four nights are
// still building. Nulls between nights do.
it.each([
  [[7, null, 7, null, null, null, 7], "gapped", "3 晚有效 · 4 处空白"],
  [[null, null, null, 7, 7, 7, 7], "building", "已归档 4/7 晚"],
  [[null, 7, 7, 7, 7, 7, 7], "full", "近 7 日 6 晚"],
  [[null, 7, null, null, null, null, null], "seed", "已归档 1/7 晚"],
])("a week of %o is %s", (durations, mode, progressLabel) => {
  expect(buildWeekNarrativePresentation(week(durations), "2026-03-08")).toMatchObject({ mode, progressLabel });
});

it("recognises no pattern in a week that was only felt", () => {
  // The durations stay at 7 hours and only the availability flags change, so the flags must decide
  // whether a pattern is recognised.
  const felt = { metricAvailability: { duration: false, score: false, deepRatio: false } };
  const told = (more: object[]) => buildWeekNarrativePresentation(week(Array(7).fill(7), more), "2026-03-08");
  expect(told([])?.sectionSubtitle).toBe("完整周叙事 · 模式已识别");
  expect(told(Array(7).fill(felt))?.sectionSubtitle).toBe("完整周叙事");
});
