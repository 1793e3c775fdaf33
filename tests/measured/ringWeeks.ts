import { readFileSync } from "node:fs";
import type { RunningServer } from "@server/app";
import { storedRingNight } from "@tests/kits/nights";
import { openTalk, through } from "@tests/talk";
import { vi } from "vitest";
import { rollCivilDays } from "@/core/time";

export const readRows = (name: string): string[][] =>
  readFileSync(new URL(`../../src/features/talk/agent/nights/learnt/${name}`, import.meta.url), "utf8")
    .trim()
    .split("\n")
    .slice(1)
    .map((line) => line.split("\t"));

export const DAY = 1440;
export const minuteOf = (clock = ""): number => Number(clock.slice(0, 2)) * 60 + Number(clock.slice(3));

/** The nights that a ring has told, by the day of their evening; hours count from noon on, so that one is later than eleven. */
const nights = readRows("askedNights.tsv").map(([evening = "", asleep, woke, ...rest]) => {
  const [slept = 0, deep = 0, light = 0, rem = 0, awake = 0, times = 0, latency = 0, score = 0, heart = 0, snore = 0] =
    rest.map(Number);
  const hours = { asleep: (minuteOf(asleep) + DAY / 2) % DAY, woke: minuteOf(woke) + DAY / 2 };
  return {
    evening,
    from: asleep,
    figures: { ...hours, slept, deep, light, rem, awake, times, latency, score, heart, snore },
  };
});
export type Night = (typeof nights)[number];

/** The week that the ring has told by then. */
export const weekBefore = (now: string): Night[] =>
  nights.filter(({ evening }) => evening.slice(0, 7) === now.slice(0, 7));

/** The conversation on that evening, with the seven nights before it. */
export async function openWeek(server: RunningServer, now: string): ReturnType<typeof openTalk> {
  vi.useFakeTimers({
    toFake: ["setTimeout", "clearTimeout", "Date"],
    now: new Date(`${now.replace(" ", "T")}:00+08:00`),
  });
  const talk = await openTalk(server);
  for (const { evening, from, figures } of weekBefore(now)) {
    const { slept, deep, light, rem, awake, times, latency, score, heart, snore, woke } = figures;
    const night = storedRingNight(rollCivilDays(evening, 1), {
      ...{ from, durationMinutes: slept, deepMinutes: deep, lightMinutes: light, remMinutes: rem, awakeMinutes: awake },
      ...{ awakenings: times, latencyMinutes: latency, score, avgHeartRate: heart, snoreMinutes: snore },
    });
    const sleepEndTimeMs = Date.parse(`${night.nightDate}T00:00:00+08:00`) + (woke - DAY / 2) * 60_000;
    await through(talk.upsertSleepNight({ ...night, sleepEndTimeMs }));
  }
  return talk;
}
