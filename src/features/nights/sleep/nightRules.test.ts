import { describe, expect, it, vi } from "vitest";
import {
  activityWindowForAnalysisNight,
  analysisMetricValue,
  getAnalysisNightState,
  median,
  minuteOfDayInZone,
  selectNightWindow,
  sleepClockDifference,
} from "./nightAnalysis";
import {
  formatLegacyRecordDate,
  getLastCompletedSleepNightDate,
  getSleepNightDate,
  isPlausibleNightDate,
  legacyDateToNightDate,
} from "./nightDate";
import { computeSleepScore, sanitizeSleepSummaryMinutes, stageTimestampToMs } from "./sleepMinutes";
import { sleepNightToRecord } from "./sleepRecords";
import { toldNight } from "./toldNight";
import type { StoredNight } from "./types";

const shanghai = (text: string) => Date.parse(`${text}+08:00`);
const night = (fields: Partial<StoredNight>): StoredNight => ({
  id: "n",
  nightDate: "2026-06-08",
  timezone: "Asia/Shanghai",
  score: 0,
  durationMinutes: 400,
  deepMinutes: 0,
  lightMinutes: 0,
  remMinutes: 0,
  awakeMinutes: 0,
  primarySource: "device_sleep",
  confidence: "medium",
  fieldSources: {},
  contributingDevices: ["ring:A"],
  synthesizedAt: "",
  version: 1,
  ...fields,
});
const toldOf = (fields: Partial<StoredNight>) => toldNight(night(fields));
const from = (start: string, minutes: number) => ({
  sleepStartTimeMs: shanghai(start),
  sleepEndTimeMs: shanghai(start) + minutes * 60_000,
});

describe("night dates", () => {
  it.each([
    ["2024-05-02T11:59", "2024-05-02", "2024-05-02"],
    ["2024-05-02T12:00", "2024-05-03", "2024-05-02"],
    ["2024-05-02T23:30", "2024-05-03", "2024-05-02"],
    ["2024-05-03T00:30", "2024-05-03", "2024-05-03"],
  ])("at %s the night is %s and the last one %s", (time, current, last) => {
    expect([getSleepNightDate(shanghai(time)), getLastCompletedSleepNightDate(shanghai(time))]).toEqual([
      current,
      last,
    ]);
  });

  it("believes dates from tomorrow back to 123 days ago", () => {
    const now = shanghai("2024-05-03T09:00");
    const dates = ["2024-05-04", "2024-05-05", "2024-01-01", "2023-12-31", "2024-02-30", "2024-5-3", ""];
    expect(dates.map((date) => isPlausibleNightDate(date, now))).toEqual([
      true,
      false,
      true,
      false,
      false,
      false,
      false,
    ]);
  });

  it.each([
    ["5-3", "2024-05-03"],
    ["13-01", "13-01"],
    ["2024-13-45", "2024-13-45"],
  ])("reads the row date %s as %s", (date, expected) => {
    expect(legacyDateToNightDate(date, 2024)).toBe(expected);
    expect(formatLegacyRecordDate("2024-05-03")).toBe("5月3日");
  });
});

describe("minutes", () => {
  it.each([
    [480, [90, 250, 100, 40], 440],
    [0, [90, 250, 100, 0], 440],
    [500, [90, 250, 100, 0], 500],
    [800, [90, 250, 100, 0], 0],
    [720, [100, 518, 100, 0], 718],
    [420, [90, 250, undefined, 0], 420],
  ])("takes %s minutes with stages %j as %s asleep", (total, [deep, light, rem, awake], expected) => {
    const parts = { deepMinutes: deep, lightMinutes: light, remMinutes: rem, awakeMinutes: awake };
    expect(sanitizeSleepSummaryMinutes(total, parts)).toBe(expected);
  });

  it.each([
    [480, 96, 96, 82],
    [170, 60, 40, 52],
    [420, 0, 0, 50],
    [0, 0, 0, 0],
  ])("scores %s minutes with %s deep and %s REM as %s", (total, deep, rem, score) => {
    expect(computeSleepScore(total, deep, rem)).toBe(score);
  });

  it("takes seconds and milliseconds, but no broken clock", () => {
    vi.setSystemTime(shanghai("2026-06-08T09:00"));
    expect(stageTimestampToMs(1_700_000_000)).toBe(1_700_000_000_000);
    expect([0, shanghai("2019-12-31T12:00"), shanghai("2026-06-09T10:00")].map(stageTimestampToMs)).toEqual([
      null,
      null,
      null,
    ]);
    vi.useRealTimers();
  });
});

describe("which nights can be compared", () => {
  const watched = { recordedMetrics: ["awakeMinutes" as const], adapterId: "a", deviceId: "b" };
  it.each<[string, Partial<StoredNight>, string]>([
    ["longer than its own span", from("2026-06-07T23:00", 350), "fragment"],
    ["nearly as long as its span", from("2026-06-07T23:00", 397), "complete"],
    ["not the main sleep", { fieldSources: { sleepStages: { mainSleep: false } } }, "fragment"],
    [
      "short but watched from end to end",
      {
        durationMinutes: 20,
        awakeMinutes: 128,
        ...from("2026-06-07T23:00", 150),
        fieldSources: { sleepStages: watched },
      },
      "complete",
    ],
    [
      "short and half watched",
      {
        durationMinutes: 20,
        awakeMinutes: 120,
        ...from("2026-06-07T23:00", 150),
        fieldSources: { sleepStages: watched },
      },
      "fragment",
    ],
    ["live readings only", { primarySource: "device_radar_realtime" }, "fragment"],
    ["of no date", { nightDate: "2026-02-30" }, "missing"],
    ["told by the user", { primarySource: "user_self_report" }, "self_report"],
  ])("%s", (_name, fields, state) => {
    expect(getAnalysisNightState(night(fields))).toBe(state);
  });

  it("gives a stage of zero only when the device looked for it", () => {
    const stages = { durationMinutes: 400, lightMinutes: 300, remMinutes: 100 };
    expect(analysisMetricValue(toldOf(stages), "deep")).toBeNull();
    const looked = { ...stages, fieldSources: { sleepStages: { recordedMetrics: ["deepMinutes" as const] } } };
    expect(analysisMetricValue(toldOf(looked), "deep")).toBe(0);
    expect(analysisMetricValue(toldOf({ ...stages, primarySource: "user_self_report" }), "light")).toBeNull();
  });

  it("cuts windows, medians and clock times exactly", () => {
    const dates = ["2026-06-01", "2026-06-02", "2026-06-08", "2026-06-09"].map((nightDate) => night({ nightDate }));
    expect(selectNightWindow(dates, "2026-06-08", 7).map(({ nightDate }) => nightDate)).toEqual([
      "2026-06-02",
      "2026-06-08",
    ]);
    expect([median([3, 1, 2]), median([4, 1, 2, 3]), median([])]).toEqual([2, 2.5, Number.NaN]);
    expect(minuteOfDayInZone(Date.parse("2026-06-07T16:30:00Z"), "Asia/Shanghai")).toBe(30);
    expect(minuteOfDayInZone(0, "No/Where")).toBeNull();
    expect([sleepClockDifference(30, 1410), sleepClockDifference(0, 720)]).toEqual([60, -720]);
    const { startMs, endMs } = activityWindowForAnalysisNight(night({}));
    expect([startMs, endMs]).toEqual([Date.parse("2026-06-07T10:00Z"), Date.parse("2026-06-08T04:00Z")]);
  });
});

it("keeps a night's length to the minute for those who tell it in hours", () => {
  const told = [388, 428, 444].map((durationMinutes) => sleepNightToRecord(toldOf({ durationMinutes })).duration * 60);
  expect(told.map(Math.round)).toEqual([388, 428, 444]);
});
