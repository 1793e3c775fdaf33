/*
 * Checks the means, trends and prompt text that are made from nights, with fixed dates so that the
 * day of the run doesn't matter. `week` lays durations out oldest first and ending on `END`;
 * `read` flattens each metric into one string.
 */
import { expect, it } from "vitest";
import { rollCivilDays } from "@/core/time";
import { toldNight } from "@/features/nights/sleep/toldNight";
import type { SleepNight, StoredNight } from "@/features/nights/sleep/types";
import { formatConsultEvidenceForPrompt, summarizeConsultHealthWindow } from "./evidence";

const END = "2026-05-08";
/**
 * Light sleep is what 60 deep and 40 REM minutes leave of the duration, so the stages add up
 * unless `more` replaces one.
 */
const night = (daysBefore: number, durationMinutes: number, more: Partial<StoredNight> = {}): SleepNight =>
  toldNight({
    id: String(daysBefore),
    nightDate: rollCivilDays(END, -daysBefore),
    timezone: "Asia/Shanghai",
    score: 80,
    durationMinutes,
    deepMinutes: 60,
    lightMinutes: durationMinutes - 100,
    remMinutes: 40,
    awakeMinutes: 10,
    primarySource: "device_sleep",
    confidence: "high",
    fieldSources: { sleepStages: { adapterId: "ring", deviceId: "1" } },
    contributingDevices: ["ring:1"],
    synthesizedAt: "",
    version: 1,
    ...more,
  });
const week = (durations: number[]) => durations.map((duration, index) => night(durations.length - 1 - index, duration));
/**
 * An undefined trend joins as an empty string, which leaves two spaces in the expected lines.
 */
const read = (nights: SleepNight[]) =>
  summarizeConsultHealthWindow(nights, END).metrics.map(({ label, value, trend, validNights }) =>
    [label, value, trend, validNights].join(" "),
  );

// The second row sits on the limit: 415 against 430 differs by exactly 15 minutes and is still
// flat, while 410 differs by 20.
it.each([
  [[400, 410, 420, 430, 440, 450, 460], "up"],
  [[430, 430, 430, 430, 415, 415, 415], "flat"],
  [[430, 430, 430, 430, 410, 410, 410], "down"],
])("compares %j: %s", (durations, trend) => {
  expect(summarizeConsultHealthWindow(week(durations), END).metrics[0]?.trend).toBe(trend);
});

it("gives means over nights that can be compared", () => {
  expect(read(week([420, 420, 420, 420]))).toEqual([
    "平均睡眠时长 7小时  4",
    "平均深睡估计 1小时  4",
    "平均睡眠评分 80  4",
  ]);
  // The newest night has another source, so it stands alone for duration; without deep sleep or a
  // score, it leaves those two means to the ring's nights.
  const lastByPhone = night(0, 400, { primarySource: "phone_motion", fieldSources: {}, score: 0, deepMinutes: 0 });
  expect(read([...week([420, 420, 420]).slice(0, 2), lastByPhone])).toEqual([
    "单晚睡眠时长 6小时40分钟  1",
    "平均深睡估计 1小时  2",
    "平均睡眠评分 80  2",
  ]);
});

it("says of which days it knows nothing", () => {
  // Seven days before `END` is 1 May, one day too early for a window that starts on 2 May.
  const evidence = summarizeConsultHealthWindow([night(7, 420)], END);
  expect(formatConsultEvidenceForPrompt(evidence)).toBe(
    "2026-05-02 至 2026-05-08 暂无可用睡眠指标，以下参考你的描述。",
  );
});
