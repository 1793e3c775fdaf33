/*
 * Checks that the report's advice on slow sleep onset needs several slow nights, not one.
 */
import { storedRingNight } from "@tests/kits/nights";
import { expect, it, vi } from "vitest";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import { buildSleepReportSections } from "./reportSections";

it("advises on what most nights tell, not on one slow evening", async () => {
  // Only `Date` is faked, so timers used while storing still run.
  vi.useFakeTimers({ now: new Date("2026-06-09T08:30+08:00"), toFake: ["Date"] });
  const sleep = async (day: number, latencyMinutes?: number) =>
    upsertSleepNight({ ...storedRingNight(`2026-06-0${day}`), latencyMinutes });
  const speaksOfLatency = () => JSON.stringify(buildSleepReportSections().sections).includes("入睡偏慢");
  for (const day of [5, 6, 7, 8]) await sleep(day);
  await sleep(9, 70);
  expect(speaksOfLatency()).toBe(false);
  // Overwrites two nights stored without a latency; now three of five are slow.
  for (const day of [7, 8]) await sleep(day, 60);
  expect(speaksOfLatency()).toBe(true);
  vi.useRealTimers();
});
