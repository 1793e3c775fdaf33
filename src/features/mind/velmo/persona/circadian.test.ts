/*
 * Checks how the hour and the recent nights decide Velmo's phase and mood. The first tests feed
 * hand-made records straight to the pure functions; the last one stores nights and reads the whole
 * state under a fake clock. That one changes the module's debug hour and the timers, so both are
 * put back after it.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { getCircadianState, getPhaseByHour, getUserFatigueFactor, getVelmoMood, setDebugHour } from "./circadian";

/**
 * The cast lets a record carry just the two fields that the fatigue reads; the same score goes to
 * each night.
 */
const nights = (latencies: (number | undefined)[], score = 80) =>
  latencies.map((latency) => ({ latency, score }) as SleepRecord);
const moodAfter = (...night: Parameters<typeof nights>) =>
  getVelmoMood("active", getUserFatigueFactor(nights(...night)));

it("gives every hour its phase", () => {
  const phases = Array.from({ length: 24 }, (_, hour) => getPhaseByHour(hour));
  // Keeps an hour only where its phase differs from the hour before. Hour 0 has no predecessor, so
  // guarding appears twice: once from 0 and again from 23.
  const runs = phases.flatMap((phase, hour) => (phase === phases[hour - 1] ? [] : [`${hour} ${phase}`]));
  expect(runs).toEqual([
    "0 guarding",
    "2 standing_watch",
    "5 dreaming",
    "7 off_duty",
    "12 light_sleep",
    "17 rising",
    "19 active",
    "23 guarding",
  ]);
});

describe("Velmo's mood follows the user's last five nights", () => {
  // Latencies run from the oldest night to the newest. An undefined one counts as 30 minutes,
  // neither quick nor slow, so it breaks the run of five that "energetic" needs.
  it.each([
    ["no nights", [], 80, "normal"],
    ["five quick nights, well slept", [10, 20, 5, 10, 20], 85, "energetic"],
    ["the same, slept a little worse", [10, 20, 5, 10, 20], 84, "normal"],
    ["an older slow night outside the window", [90, 10, 10, 10, 10, 10], 85, "energetic"],
    ["four quick nights of five", [undefined, 10, 10, 10, 10], 95, "normal"],
    ["one slow night between quick ones", [10, 10, 60, 10, 10], 90, "tired"],
    ["three slow nights in a row, high scores", [46, 46, 46, 10, 10], 95, "worn_out"],
    ["an average of 72", [30, 30], 72, "tired"],
    ["an average of 78", [30, 30], 78, "normal"],
    ["nights that have no score", [30, 30], 0, "normal"],
  ])("%s", (_, latencies, score, mood) => {
    expect(moodAfter(latencies, score)).toBe(mood);
  });

  it("counts the longest runs", () => {
    expect(getUserFatigueFactor(nights([10, 10, 60, 10, 10]))).toMatchObject({
      consecutiveEarly: 2,
      consecutiveLate: 1,
    });
  });
});

describe("the state of the hour", () => {
  afterEach(() => {
    setDebugHour(null);
    vi.useRealTimers();
  });

  it("reads the stored nights anew after each change", async () => {
    vi.useFakeTimers({ now: new Date("2026-06-08T20:15:00+08:00") });
    const night = { primarySource: "device_sleep", durationMinutes: 450, score: 90 } as const;
    for (const day of [4, 5, 6, 7])
      await upsertSleepNight({ ...night, nightDate: `2026-06-0${day}`, latencyMinutes: 8 });
    // Four quick nights aren't enough, whatever their score: the mood stays normal until the fifth
    // is stored below.
    expect(getCircadianState()).toMatchObject({ phase: "active", mood: "normal", energy: 90, canChat: true });
    await upsertSleepNight({ ...night, nightDate: "2026-06-08", latencyMinutes: 8 });
    expect(getCircadianState()).toMatchObject({ mood: "energetic", consecutiveEarlyNights: 5 });
    // Hour 9 is off duty, and that phase makes Velmo tired even though the same five nights had
    // just made it energetic.
    setDebugHour(9);
    expect(getCircadianState(["买牛奶"])).toMatchObject({
      phaseName: "休班",
      mood: "tired",
      energy: 10,
      canChat: false,
      pendingNotes: ["买牛奶"],
    });
  });
});
