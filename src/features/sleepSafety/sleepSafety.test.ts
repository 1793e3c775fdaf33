/*
 * Pins the thresholds and phrases of the sleep safety rules with worked nights. Contexts come from
 * minutes per night or from a line of facts, and AI texts are then judged against them. Plan mode
 * is shared module state that changes the verdicts, so it is reset after each test.
 */
import { afterEach, describe, expect, it } from "vitest";
import { setPlanModeForTests } from "@/features/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/planMode/planPolicy";
import {
  buildSleepSafetyContext,
  buildSleepSafetyContextFromFacts,
  buildSleepSafetyPrompt,
  classifySleepHealthAdequacy,
  violatesSleepSafety,
} from "./sleepSafety";

const nights = (...minutes: number[]) =>
  buildSleepSafetyContext(minutes.map((durationMinutes) => ({ durationMinutes })));
const planOn = () => setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on", status: "active" });
afterEach(() => setPlanModeForTests(null));

it("keeps apart how regular sleep is and whether it is enough", () => {
  // Each threshold belongs to the better class: 180 is already low, 300 insufficient, 420
  // adequate. Zero means nothing was measured, not a critical night.
  expect([0, 179.9, 180, 299.9, 300, 419.9, 420].map(classifySleepHealthAdequacy)).toEqual([
    "unknown",
    "critical",
    "low",
    "low",
    "insufficient",
    "insufficient",
    "adequate",
  ]);
  // These average 400 minutes: steady, yet under 420, so regularity must not read as praise.
  expect(nights(390, 400, 410).factsDisclosure).toContain("时长稳定地不足");
  expect(
    [nights(300, 420, 540), nights(100, 800), nights(0, 400)].map((context) => context.statisticalStability),
  ).toEqual(["variable", "insufficient_data", "insufficient_data"]);
});

// 6.5 hours become 390 minutes. An average without a usable count stands for one night, and an
// average of zero for none.
it.each([
  ["均时长 6.5 小时，近 5 晚", 390, 5, "stable"],
  ["近 0 晚 平均 400 分钟", 400, 1, "insufficient_data"],
  ["平均 0 分钟", 0, 0, "insufficient_data"],
])("reads the facts %s", (facts, averageDurationMinutes, nightCount, statisticalStability) => {
  expect(buildSleepSafetyContextFromFacts(facts)).toMatchObject({
    averageDurationMinutes,
    nightCount,
    statisticalStability,
  });
});

describe("an AI text", () => {
  const estimated = buildSleepSafetyContext([{ durationMinutes: 450, subjectiveEstimated: true }]);
  it.each([
    ["继续保持", nights(360), true],
    ["继续保持", nights(450), false],
    ["保持当前状态就好", nights(360), true],
    ["睡眠评分 82", nights(), true],
    ["深睡占比约 20%", nights(), true],
    ["睡眠评分还没有", nights(), false],
    ["rem 较少", estimated, true],
    ["深睡较少（主观估算）", estimated, false],
    [" ", nights(), false],
  ])("%s", (text, context, isUnsafe) => expect(violatesSleepSafety(text, context)).toBe(isUnsafe));

  it("follows the plan while one is on", () => {
    planOn();
    // Advice on a fixed wake time passes despite 360 minutes, while praise of the rhythm itself
    // does not.
    expect(violatesSleepSafety("继续保持固定起床时间", nights(360))).toBe(false);
    expect(violatesSleepSafety("继续保持这个节奏", nights(360))).toBe(true);
    expect(violatesSleepSafety("今晚早点睡", nights(450))).toBe(true);
    expect(nights(250).factsDisclosure).toContain("平均 250 分钟（计划期间不按 7 小时评价）");
    // The plan lifts the 7-hour yardstick, but 150 minutes is still called a severe shortage.
    expect(nights(150).factsDisclosure).toContain("严重不足");
    expect(buildSleepSafetyPrompt(nights(250))).toMatch(/^【6 周睡眠节律计划】/);
  });
});
