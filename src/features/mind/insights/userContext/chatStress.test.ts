/*
 * Pins down how stress words are taken from chat, how they are matched to nights, and how nights
 * with and without a habit are compared. A night bears the date of its morning, so an evening on
 * the 8th belongs to the night of the 9th.
 */
import { nightsUntil } from "@tests/kits/nights";
import { expect, it } from "vitest";
import { correlateWithNights } from "../correlations";
import { buildChatStressHints, countChatStressNights, extractStressFromText } from "./chatStress";

// Denials, questions, other people's stress and quoted words yield nothing; of a conditional
// sentence only the consequence counts, so 加班 is dropped and 失眠 stays.
it.each([
  ["最近压力好大，老是睡不着", ["压力", "睡不着"]],
  ["今天没什么压力", []],
  ["压力大吗？", []],
  ["同事说他压力很大", []],
  ["如果加班到很晚，会失眠", ["失眠"]],
  ["她在群里发了「好焦虑」", []],
])("%s", (text, words) => {
  expect(extractStressFromText(text)).toEqual(words);
});

const nights = nightsUntil(9, [{}, {}, {}, {}]);
/**
 * The day comes with hour and minute, as "06T23:00", and is fixed to +08:00 whatever the machine's
 * zone.
 */
const said = (day: string, text = "压力好大") => ({ at: Date.parse(`2026-06-${day}:00+08:00`), text });

// The first row touches both edges, 18:00 and 12:00, and they count; one minute outside they do
// not. In the last row the evening of the 7th belongs to the 8th, so the streak is broken at the
// newest night.
it.each([
  ["three evenings in a row", [said("06T23:00"), said("07T18:00"), said("09T12:00")], 3],
  ["a minute too early, a minute too late", [said("08T17:59"), said("09T12:01")], 0],
  ["not last night", [said("07T23:00")], 0],
])("counts %s", (_, texts, streak) => {
  expect(countChatStressNights(nights, texts)).toBe(streak);
});

// 烦 and 失眠 are each said once more or on another night without being told twice, and 加班 falls
// beyond the limit of three.
it("tells three of the words, each once", () => {
  const texts = [said("06T23:00", "好烦，焦虑"), said("07T23:00", "失眠，好烦"), said("08T23:00", "加班")];
  expect(buildChatStressHints(nights, texts)).toEqual(["焦虑", "烦", "失眠"].map((word) => `睡前对话提到「${word}」`));
});

it("compares nights with a story or sounds and without, of the same ring", () => {
  // Stories on the evenings of the 3rd to 5th fall on the first three nights: median 82 against
  // 72, a difference of 10.
  const scores = [80, 82, 84, 70, 72, 75];
  const week = nightsUntil(
    9,
    scores.map((score) => ({ score })),
  );
  const stories = ["03", "04", "05"].map((day) => ({
    ...said(`${day}T23:00`),
    kind: "story" as const,
    text: "bedtime_story",
  }));
  expect(correlateWithNights(week, stories)).toMatchObject([
    {
      headline: "记录「睡前故事」的样本中，睡眠得分中位数较高",
      detail: "近 30 天内，有记录 3 晚、未记录 3 晚，差 10 分。仅用于观察。",
    },
  ]);
  // Without the first night only two nights have a story, too few for a comparison.
  expect(correlateWithNights(week.slice(1), stories)).toEqual([]);
  const heard = week.map((night, index) => ({ ...night, soundSummary: { usedSound: index < 3 } }));
  expect(correlateWithNights(heard, [])).toMatchObject([{ headline: expect.stringContaining("「助眠音律」") }]);
  // Deep sleep is 96 of 400 minutes against 80 of 400, or 24% against 20%. Light sleep makes up
  // the rest, so the stages still add up to 400.
  const deep = nightsUntil(
    9,
    [96, 96, 96, 80, 80, 80].map((deepMinutes) => ({
      ...{ durationMinutes: 400, deepMinutes, lightMinutes: 310 - deepMinutes, remMinutes: 90 },
    })),
  );
  const breathing = stories.map((story) => ({ ...story, kind: "tool" as const, text: "breathing" }));
  expect(correlateWithNights(deep, breathing)).toMatchObject([{ detail: expect.stringContaining("差 4 个百分点") }]);
});
