import { checkInNight, nightsUntil, ringNight } from "@tests/kits/nights";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import { shouldShowMorningCheckInStrip } from "./checkInStrip";
import { buildSleepMetricPills } from "./metricPills";

vi.mock("@/platform/database", () => import("@tests/kits/database"));
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-06-10T09:00+08:00"), toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

it("asks for the check-in from dawn on, late in the evening only for an empty week", () => {
  const week = nightsUntil(10, [{}, {}]).map(sleepNightToRecord);
  const at = (hour: number, records = week) => shouldShowMorningCheckInStrip(false, hour, records);
  expect([4, 5, 21, 22].map((hour) => at(hour))).toEqual([false, true, true, false]);
  expect([4, 5, 23].map((hour) => at(hour, []))).toEqual([false, true, true]);
  expect(shouldShowMorningCheckInStrip(true, 9, [])).toBe(false);
});

it("tells a night in four figures, and nothing that wasn't measured", () => {
  const pills = buildSleepMetricPills(ringNight("2026-06-10", { durationMinutes: 450, avgHeartRate: 61.5 }));
  expect(pills.map(({ value }) => value)).toEqual(["1小时30分钟", "7小时30分钟", "1小时30分钟", "61.5"]);
  expect(pills[0]?.detail).toBe("深睡 1小时30分钟，占 20%，占比达到参考范围");

  const short = buildSleepMetricPills(ringNight("2026-06-10", { durationMinutes: 360 }));
  expect(short.map(({ detail }) => detail)).toEqual([
    "深睡 1小时30分钟，占 25%；总时长不足 7 小时，暂不据此判断深睡是否充足",
    "昨夜总睡眠 6小时，略低于 7 小时建议",
    "REM 1小时30分钟，占 25%",
    "戒指未同步到心率，可在设备页测量",
  ]);

  const told = buildSleepMetricPills(checkInNight("2026-06-10", { durationMinutes: 420 }));
  expect(told.map(({ value }) => value)).toEqual(["—", "7小时", "—", "—"]);
  expect(buildSleepMetricPills(null).every(({ value, detail }) => value === "—" && detail.startsWith("连接戒指"))).toBe(
    true,
  );
});
