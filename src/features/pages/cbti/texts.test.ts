/*
 * Checks the wording and the small choices behind it: which lesson a week teaches, where the
 * questionnaires go on, what their result says, and how a settlement names its nights. The inputs
 * are partial literals cast to the full types, so code that begins to read another field finds
 * undefined there. The expected sentences are written out whole, and a changed word fails here.
 */
import { describe, expect, it } from "vitest";
import type { CbtiPlan, CbtiSettlement, CbtiState } from "@/features/mind/cbti/types";
import { cbtiLessonForWeek } from "./lessons/lessons";
import { resultText, stageOf } from "./questionnaire/questionnaireTexts";
import { settlementSources } from "./report/settlementSources";

// The week is cut to a whole number and held between 1 and 6. A missing week counts as the first.
it.each([
  [0, 1],
  [undefined, 1],
  [-3, 1],
  [2.9, 2],
  [7, 6],
])("teaches in week %s the lesson %s", (week, lesson) => expect(cbtiLessonForWeek(week).week).toBe(lesson));

describe("the questionnaires", () => {
  const baseline = { status: "baseline", startDate: "2026-06-01", wakeAnchor: "07:00" } as CbtiPlan;
  const night = { bedTime: "23:00", wakeTime: "07:00", solMin: 60, wasoMin: 0, emaMin: 0, special: null };
  // Of the four nights two count: 05-31 lies before the plan's start, and 06-04 is marked as
  // special.
  const state = (plan: Partial<CbtiPlan>) =>
    ({
      current: { plan: { ...baseline, ...plan } },
      confirmedDiary: [
        { ...night, nightDate: "2026-05-31" },
        { ...night, nightDate: "2026-06-02" },
        { ...night, nightDate: "2026-06-03", wakeTime: "06:00" },
        { ...night, nightDate: "2026-06-04", special: "sick" },
      ],
      nightFacts: [],
    }) as unknown as CbtiState;

  it("go on where they were left", () => {
    const stages = [{}, { isiBaseline: 0 }, { isiBaseline: 9, essBaseline: 3 }].map((scores) =>
      stageOf({ ...baseline, ...scores }, "baseline"),
    );
    // A score of 0 is an answer, so the second plan goes on to `ess`. A test for truthiness would
    // ask the first questionnaire again.
    expect(stages).toEqual(["isi", "ess", "done"]);
    expect(stageOf({ ...baseline, isiBaseline: 9, essBaseline: 3 }, "final")).toBe("isi");
  });

  it.each([
    ["full", {}, "基线周结束后，Velmo会按你的记录给出第一个睡眠窗口。"],
    ["full", { status: "active", earliestBedTime: "00:30" }, "你的第一个睡眠窗口：最早 00:30 上床，07:00 起床。"],
    ["gentle", {}, "接下来用温和方式：守住起床时间，困了再上床。基线周结束时会再核对一次。"],
    ["gentle", { status: "active" }, "接下来用温和方式：守住起床时间，困了再上床。"],
    ["none", {}, "目前的困扰还不需要这么强的计划，日记会保留。"],
  ] as const)("tell what follows from them (%s, %o)", (track, plan, next) => {
    // In bed 480 and 420 minutes, on average 450; each less 60 to fall asleep is 420 and 360, on
    // average 390.
    const summary = "这 2 晚你平均躺了约 7 小时 30 分钟，睡着约 6 小时 30 分钟。";
    expect(resultText("baseline", track, state(plan))).toBe(summary + next);
  });

  it("compare the end with the beginning", () => {
    const end = "六周辛苦了，接下来进入维持。";
    expect(resultText("final", undefined, state({ isiBaseline: 17, isiFinal: 6 }))).toBe(
      `和入组时相比，失眠问卷从 17 分变成 6 分。${end}`,
    );
    // Without a first score there is nothing to compare, and the closing sentence stands alone.
    expect(resultText("final", undefined, state({ isiFinal: 6 }))).toBe(end);
    // With policy 2 the diary does not count by itself: the same two nights yield nothing while
    // `nightFacts` is empty.
    expect(resultText("baseline", undefined, state({ factPolicyVersion: 2 }))).toBe(
      "目前还没有足够的有效睡眠记录，确认记录后再判断睡眠窗口。",
    );
  });
});

it("names the nights that a settlement was made from", () => {
  const settled = (inputSnapshot?: CbtiSettlement["inputSnapshot"]) =>
    settlementSources({ inputSnapshot } as CbtiSettlement);
  // A settlement without a snapshot still gets a line of explanation, and an empty list instead of
  // an error.
  expect(settled()).toEqual({ summary: ["历史结算 · 日记来源明细不可用"], nights: [] });
  const [windowStart, windowEnd] = ["2026-06-02", "2026-06-04"];
  // The first two nights have neither mode nor source and are named as diary nights. The excluded
  // one stays in the total, hence 2 of 3.
  const nights = [
    { nightDate: windowStart, exclusion: null },
    { nightDate: "2026-06-03", exclusion: "special_night" },
    {
      nightDate: windowEnd,
      exclusion: null,
      mode: "device",
      source: { kind: "qel_ib", role: "primary_sleep" },
    } as const,
  ];
  const change = { wakeAnchor: "07:00", nextWakeAnchor: "06:30", calendarSource: "legacy_pause_offset" };
  expect(settled({ windowStart, windowEnd, source: "diary", nights, ...change })).toEqual({
    summary: ["6月2日 – 6月4日 · 日记 2/3 晚纳入", "特殊夜 1 晚", "起床时间 07:00 → 06:30", "历史暂停按累计天数计入"],
    nights: ["6月2日 · 用户日记 · 已纳入", "6月3日 · 用户日记 · 特殊夜", "6月4日 · 智能床垫 · 主睡眠 · 已纳入"],
  });
});
