/*
 * Checks the figures that a summary gives for small hand-made nights, and the rules that pick
 * which night is shown. The night and row helpers turn minutes after a fixed start into
 * timestamped samples, so that a case states only what it varies. Expected scores are mostly
 * written as sums, in the order of the five parts of the score: time in bed, rest, vitals, signal,
 * ways out of bed.
 */
import { expect, it } from "vitest";
import { chooseRadarNight, samplesSinceDusk, shownRadarNightDate, summarizeRadarLocalNight } from "./summary";
import type { RadarLocalSample } from "./types";

const START = Date.parse("2026-06-08T23:05:00+08:00");
/** One sample for each, by its minute. */
const night = (...samples: (Omit<RadarLocalSample, "t"> & { at: number })[]) =>
  summarizeRadarLocalNight(samples.map(({ at, ...told }) => ({ inBed: 1, ...told, t: START + at * 60_000 })));
/**
 * The place of a value is its minute. Samples stand one minute apart, with somebody in bed unless
 * the row says otherwise.
 */
const row = (field: "inBed" | "movement" | "hr", values: number[]) =>
  night(...values.map((value, at) => ({ at, [field]: value })));

it("needs two samples", () => {
  expect(night({ at: 0 })).toBeNull();
  // The samples are given in the wrong order on purpose. The score is 38 + 25 + 20 + 3 + 5: 480
  // minutes lie 30 from the best, and 40 - 30 / 12 = 37.5 rounds to 38.
  expect(night({ at: 480 }, { at: 0 })).toEqual({
    ...{ sampleCount: 2, startAt: START, endAt: START + 480 * 60_000, inBedMinutes: 480, outBedMinutes: 0 },
    ...{ outBedCount: 0, latencyMinutes: 480, restlessCount: 0, score: 91 },
    scoreNote: "这是Velmo按有人/体动估算的夜记，不是原厂深浅睡报告",
    segments: [{ start: START, end: START + 480 * 60_000, inBed: 1, label: "有人" }],
    ...{ heartSeries: [], breathSeries: [], categories: expect.any(Array) },
  });
});

// The first case adds up to 100 and is held at 99.
it.each([
  ["all is well", { hr: 60, br: 14, signal: 20 }, 99],
  ["heart too fast", { hr: 125, br: 14, signal: 20 }, 40 + 25 + 8 + 10 + 5],
  ["breath too fast", { hr: 60, br: 35, signal: 20 }, 40 + 25 + 8 + 10 + 5],
  ["a weak signal", { hr: 60, br: 14, signal: 14 }, 40 + 25 + 20 + 3 + 5],
])("scores 7.5 hours: %s", (_, told, score) => {
  expect(night({ at: 0, ...told }, { at: 450, ...told })?.score).toBe(score);
});

it("counts spikes of motion and ways out of bed", () => {
  const spikes = [
    [10, 35],
    [0, 79],
    [70, 95],
    [0, 80],
    [30, 54],
  ].map((values) => row("movement", values)?.restlessCount);
  // 10 to 35 is a jump of just 25. 0 to 79 is no jump, since nothing was measured before it, and
  // it stays under 80.
  expect(spikes).toEqual([1, 0, 1, 1, 0]);
  expect(row("inBed", [1, 1, 0, 1, 0, 0, 1])).toMatchObject({ outBedCount: 2, inBedMinutes: 3, outBedMinutes: 3 });
  // The 11 between bed and absence keeps this from counting as a way out, though its minute still
  // counts as out of bed.
  expect(row("inBed", [1, 11, 0])).toMatchObject({ outBedCount: 0, inBedMinutes: 1, outBedMinutes: 1 });
  expect(row("inBed", [0, 0])).toMatchObject({ latencyMinutes: null, inBedMinutes: 0, score: 0 + 25 + 20 + 3 + 5 });
});

it("says of the time only what it can", () => {
  const notes = [239, 240, 600, 601].map((at) => night({ at: 0 }, { at })?.scoreNote.slice(0, 4));
  expect(notes).toEqual(["有人时长", "这是Ve", "这是Ve", "有人偏长"]);
});

it("draws any night with 48 points", () => {
  const hundred = row(
    "hr",
    Array.from({ length: 100 }, (_, place) => place + 1),
  );
  // The first share holds 1 and 2, whose mean 1.5 rounds to 2; the last holds 98, 99 and 100.
  expect([hundred?.heartSeries.length, hundred?.heartSeries[0], hundred?.heartSeries.at(-1)]).toEqual([48, 2, 99]);
  const [last] =
    row(
      "hr",
      Array.from({ length: 49 }, (_, place) => place * 2 + 2),
    )?.heartSeries.slice(-1) ?? [];
  // With 49 values the last share takes two, 96 and 98.
  expect(last).toBe(97);
});

it.each([
  ["08T23:50", "2026-06-09"],
  ["09T00:10", "2026-06-09"],
  ["09T07:00", "2026-06-09"],
  ["09T13:00", "2026-06-09"],
  ["09T20:59", "2026-06-09"],
  ["09T21:00", "2026-06-10"],
])("at %s shows the night of %s", (time, nightDate) => {
  expect(shownRadarNightDate(Date.parse(`2026-06-${time}:00+08:00`))).toBe(nightDate);
});

it("leaves the afternoon out of the night", () => {
  const samples = ["08T12:30", "08T17:59", "08T18:00", "09T11:00"].map((time) => ({
    t: Date.parse(`2026-06-${time}+08:00`),
  }));
  const night = { deviceId: "", nightDate: "2026-06-09", samples, updatedAt: 0 };
  // The sample at 18:00 sharp belongs to the night.
  expect(samplesSinceDusk(night)).toEqual(samples.slice(2));
});

it("takes an older night for one that is missing, not the coming one", () => {
  const nights = ["2026-06-10", "2026-06-08"].map((nightDate) => ({
    deviceId: "",
    nightDate,
    samples: [],
    updatedAt: 0,
  }));
  expect(chooseRadarNight(nights, "2026-06-09")?.nightDate).toBe("2026-06-08");
  expect(chooseRadarNight(nights.slice(0, 1), "2026-06-09")).toBeNull();
});
