/*
 * Checks what is told about a tag or a check-in answer, from scores written as short strings.
 * `compare` turns such a string into night records and tag entries and runs the correlation on
 * them. The cases then fix the wording, the confidence, the silence where too little is known, and
 * the filter for display.
 */
import { expect, it } from "vitest";
import type { SleepNight } from "@/features/nights/sleep/types";
import { computeCorrelations, correlateAnswers, getDisplayInsights } from "./tagCorrelations";

/** Nights from 05-01 on as "score/deep share", the first ones tagged with "tea"; those before "|" were told by another device. */
const compare = (nights: string, tagged: number) => {
  // Without a bar no night is old. With one, the count of words before it gives the nights of the
  // phone: "70 70 | 80" makes the first two old.
  const isOld = (index: number) => index < nights.split("|")[0]!.trim().split(" ").length && nights.includes("|");
  const records = nights.split(/[ |]+/).map((night, index) => {
    // A night without a share gets 20% of deep sleep, so plain scores differ in score alone.
    const [score = 0, deep = 20] = night.split("/").map(Number);
    return {
      date: `05-0${index + 1}`,
      score,
      deepRatio: deep / 100,
      comparisonSource: isOld(index) ? "phone" : "ring",
    };
  });
  const entries = records.slice(0, tagged).map(({ date }) => ({ date, tags: ["tea"] }));
  return computeCorrelations(records, entries);
};

// In the first case the means are 81 and 61, hence 20 points. Deep sleep is named only when it
// moves the same way as the score: 27% against 20% is 7 points up while the score falls, so the
// score is told.
it.each([
  ["80 82 60 62 61", 2, "2天睡前喝了茶/咖啡的夜晚，平均睡眠分高 20 分", "low"],
  ["57 58 60 60 60", 2, "2天睡前喝了茶/咖啡的夜晚，平均睡眠分低 2 分", "low"],
  ["59 59 60 60 60", 2, "睡前喝了茶/咖啡 似乎对你没什么影响", "low"],
  ["56/27 56/27 60 60 60", 2, "2天睡前喝了茶/咖啡的夜晚，平均睡眠分低 4 分", "low"],
  ["56/13 56/13 56/13 60 60", 3, "3天睡前喝了茶/咖啡的夜晚，深睡占比平均低 7%", "medium"],
  ["56/0 56/0 56/0 60 60", 3, "3天睡前喝了茶/咖啡的夜晚，平均睡眠分低 4 分", "medium"],
  ["70/30 70/30 70/30 70/30 60 60 60", 4, "4天睡前喝了茶/咖啡的夜晚，深睡占比平均高 10%", "high"],
])("%s with tea on the first %i nights: %s", (nights, tagged, text, confidence) => {
  expect(compare(nights, tagged)).toMatchObject([{ text, confidence }]);
});

// In order: fewer than four nights, no night without tea, a single night with it.
it.each([
  ["80 82 60", 2],
  ["80 82 60 62", 4],
  ["80 60 62 61", 1],
  // Nights without a score are no bad nights.
  ["0 0 0 62 61 60 63", 3],
  // A new ring scores higher than the phone did, with or without tea.
  ["70 70 70 70 | 80 80 80 80", 4],
])("%s with tea on the first %i nights says nothing", (nights, tagged) => {
  expect(compare(nights, tagged)).toEqual([]);
});

// The first has two tagged nights and so low confidence, the second differs by only one point. The
// third has 19 points at medium confidence.
it("tells the user only what is clear", () => {
  expect(getDisplayInsights(compare("80 82 60 62 61", 2))).toEqual([]);
  expect(getDisplayInsights(compare("59 59 59 60 60", 3))).toEqual([]);
  expect(getDisplayInsights(compare("80 82 80 62 61", 3))).toHaveLength(1);
});

it("compares what the check-in asks, over the nights with an answer", () => {
  const nights = ["60 yes", "62 yes", "64 yes", "80 no", "80 no", "20"].map((told, index) => {
    const [score, had] = told.split(" ");
    const minutes = { durationMinutes: 420, deepMinutes: 0, lightMinutes: 0, remMinutes: 0, awakeMinutes: 0 };
    const night = {
      nightDate: `2026-05-0${index + 1}`,
      score: Number(score),
      contributingDevices: ["crp-smart-ring:A1"],
      primarySource: "device_sleep",
      ...minutes,
    };
    // The sixth night carries no answer. Counted as a "no", its score of 20 would pull that side's
    // mean from 80 down to 60 and turn 18 points lower into 2 points higher. The naps of 0 minutes
    // are answers too, but leave no night on the side of "yes", so nothing is told of them.
    return { ...night, ...(had && { caffeineAfter14: had === "yes", napMinutes: 0 }) } as unknown as SleepNight;
  });
  expect(correlateAnswers(nights)).toMatchObject([
    { text: "3天下午喝了茶/咖啡的夜晚，平均睡眠分低 18 分", confidence: "medium" },
  ]);
});
