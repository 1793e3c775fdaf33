/*
 * Checks the rules and wordings behind the older home cards by calling their functions directly,
 * without drawing anything. Each case sits on or next to a bound, so a shifted comparison shows
 * up. The date is held at a fixed morning, because the name of a night depends on which one was
 * last.
 */
import { checkInNight, nightsUntil, ringNight } from "@tests/kits/nights";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { StandinMission } from "@/features/mind/dreams/proxy/types";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import { shouldShowMorningCheckInStrip } from "./checkInStrip";
import { interpretLines, standinLines } from "./dreamLines";
import { buildSleepMetricPills } from "./metricPills";

// Vitest lifts this above the imports, so the modules loaded there already get the kit's database.
vi.mock("@/platform/database", () => import("@tests/kits/database"));
// Only Date is replaced; real timers go on, so nothing that waits on them gets stuck.
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-06-10T09:00+08:00"), toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

it("asks for the check-in from dawn on, late in the evening only for an empty week", () => {
  const week = nightsUntil(10, [{}, {}]).map(sleepNightToRecord);
  const at = (hour: number, records = week) => shouldShowMorningCheckInStrip(false, hour, records);
  // Each bound is tried from both sides: 4 and 5 for dawn, 21 and 22 for late evening.
  expect([4, 5, 21, 22].map((hour) => at(hour))).toEqual([false, true, true, false]);
  expect([4, 5, 23].map((hour) => at(hour, []))).toEqual([false, true, true]);
  // Having checked in outweighs even an empty week at a good hour.
  expect(shouldShowMorningCheckInStrip(true, 9, [])).toBe(false);
});

it("tells a night in four figures, and nothing that wasn't measured", () => {
  // 90 of 450 minutes is exactly 20%, the lowest share that gets the favourable verdict. The heart
  // rate must come through unrounded.
  const pills = buildSleepMetricPills(ringNight("2026-06-10", { durationMinutes: 450, avgHeartRate: 61.5 }));
  expect(pills.map(({ value }) => value)).toEqual(["1小时30分钟", "7小时30分钟", "1小时30分钟", "61.5"]);
  expect(pills[0]?.detail).toBe("深睡 1小时30分钟，占 20%，占比达到参考范围");

  // Here 25% would be enough, but six hours are too short for a verdict. With no heart rate given,
  // the last pill must speak of syncing.
  const short = buildSleepMetricPills(ringNight("2026-06-10", { durationMinutes: 360 }));
  expect(short.map(({ detail }) => detail)).toEqual([
    "深睡 1小时30分钟，占 25%；总时长不足 7 小时，暂不据此判断深睡是否充足",
    "昨夜总睡眠 6小时，略低于 7 小时建议",
    "REM 1小时30分钟，占 25%",
    "戒指未同步到心率，可在设备页测量",
  ]);

  // A night from a check-in brings a duration only, so the other three stay open.
  const told = buildSleepMetricPills(checkInNight("2026-06-10", { durationMinutes: 420 }));
  expect(told.map(({ value }) => value)).toEqual(["—", "7小时", "—", "—"]);
  expect(buildSleepMetricPills(null).every(({ value, detail }) => value === "—" && detail.startsWith("连接戒指"))).toBe(
    true,
  );
});

it("tells what Velmo does in the user's dreams", () => {
  const habits = { totalDispatches: 0 };
  // Holds just the fields that standinLines reads, hence the cast.
  const mission = {
    wish: "海",
    source: "user",
    revealAfter: Date.parse("2026-03-06T07:00:00+08:00"),
  } as StandinMission;
  // The last case is both autonomous and lazy_bed, which pins down that the source wins.
  const subtitles = [
    standinLines(null, habits),
    standinLines(null, { totalDispatches: 3 }),
    standinLines(null, { totalDispatches: 3, lastSideNote: "你常去海边。" }),
    standinLines(mission, habits),
    standinLines({ ...mission, isAutonomous: true }, habits),
    standinLines({ ...mission, isAutonomous: true, source: "lazy_bed" }, habits),
  ].map(({ subtitle }) => subtitle);
  expect(subtitles).toEqual([
    "今晚让Velmo替你入梦，醒来听她讲梦",
    "继续你的夜游连续剧，或派她去新的地方",
    "你常去海边。",
    "Velmo在梦里 · 预计 3月6日 07:00 回来",
    "Velmo续梦中 · 海…",
    "赖床加成进行中 · 海…",
  ]);
  const nothing = { sessions: [], totalInterprets: 0 };
  // One character over the limit, the shortest echo that gets cut.
  expect(interpretLines(nothing, "长".repeat(57)).subtitle).toBe(`${"长".repeat(56)}…`);
  // A count without a kept session changes the action but not the subtitle.
  expect(interpretLines({ ...nothing, totalInterprets: 1 }, null)).toEqual({
    subtitle: "三层拆读 · 个人意象星图 · 可派遣验证",
    action: "打开档案",
  });
});
