/*
 * Checks the wording that depends on dates: the resonance line, whose number must come out the
 * same for the same type and date, and the timeline, with its order, its labels and its missing
 * figures. Both run on fixed data without any stored state.
 */
import { expect, it } from "vitest";
import { toldNight } from "@/features/nights/sleep/toldNight";
import type { SleepNight, StoredNight } from "@/features/nights/sleep/types";
import { buildGalaxyTimeline } from "./galaxyTimeline";
import { formatPublishResonanceLine } from "./resonance";

it.each([
  ["03-05", "zu参考：约 18 位「深睡稳定型」旅人也在关注这个节奏"],
  ["2026-03-05", "zu参考：约 19 位「深睡稳定型」旅人也在关注这个节奏"],
])("counts for %s always the same", (date, line) => {
  expect(formatPublishResonanceLine("深睡稳定型", date)).toBe(line);
});

/**
 * All measures begin at 0, which counts as not measured; `more` is spread last and so wins over
 * them.
 */
const night = (nightDate: string, more: Partial<StoredNight> = {}): SleepNight =>
  toldNight({
    ...{ id: nightDate, nightDate, timezone: "Asia/Shanghai", primarySource: "device_sleep", confidence: "high" },
    ...{ score: 0, durationMinutes: 0, deepMinutes: 0, lightMinutes: 0, remMinutes: 0, awakeMinutes: 0 },
    ...{ fieldSources: {}, contributingDevices: [], synthesizedAt: "", version: 1, ...more },
  });

it("lists the newest nights first, with what was measured alone", () => {
  // With a count of 2 the oldest of these three nights has to drop out.
  const nights = [night("2025-12-30"), night("2025-12-31"), night("2026-01-01", { durationMinutes: 450, score: 82 })];
  const shared = [{ nightDate: "2025-12-31", publishedAt: "" }];
  const timeline = buildGalaxyTimeline(nights, shared, "2026-01-01", 2);
  // The second entry is given in full, so a score or duration of 0 turning up there would fail the
  // test.
  expect(timeline).toEqual([
    expect.objectContaining({ label: "1月1日周四", score: 82, durationLabel: "7h30m", published: false }),
    { nightDate: "2025-12-31", label: "2025年12月31日周三", published: true, headline: "睡眠记录" },
  ]);
});
