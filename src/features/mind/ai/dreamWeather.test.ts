/*
 * Checks which trace wins when several point to different dreams: the top image comes first, then
 * a glad or hopeful mood, then the long counts, and sadness last.
 */
import { expect, it } from "vitest";
import { computeDreamWeather, type DreamTraces } from "./dreamWeather";

it.each<[string, Partial<DreamTraces>, string]>([
  ["nothing known", {}, "软梦"],
  ["the sea, though the last dream was glad", { topImagery: { 大海: 2 }, diaryMood: "愉快" }, "涌梦"],
  ["the first of two equals", { topImagery: { 猫: 1, 老家: 3, 大海: 3 } }, "旧地梦"],
  ["a wonder, after many nights", { diaryMood: "惊奇", consecutiveNights: 9 }, "亮梦"],
  ["a letter that looks forward", { letterMood: "有些期待" }, "亮梦"],
  ["five nights in a row, though sad", { diaryMood: "悲伤", consecutiveNights: 5 }, "深梦"],
  ["eight letters", { totalDispatches: 8 }, "深梦"],
  ["sad, and little else", { diaryMood: "悲伤", consecutiveNights: 4, totalDispatches: 7 }, "涌梦"],
  ["puzzled", { diaryMood: "困惑" }, "软梦"],
])("tells tomorrow's dreams by %s", (_, traces, label) => {
  // The row is spread last, over a user with no history. Four nights and seven letters stay just
  // below the limits of five and eight.
  const known = { topImagery: {}, consecutiveNights: 0, totalDispatches: 0, ...traces };
  expect(computeDreamWeather(known).label).toBe(label);
});
