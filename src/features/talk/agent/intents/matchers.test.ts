/*
 * Pins down which intent each matcher gives for typical requests, above all where several rules
 * could claim the same words.
 */
import { expect, it } from "vitest";
import * as match from "./matchers";

// A null row matters as much as the others: "帮我测一下" names nothing to measure. The two night school
// rows differ by one character, which decides between opening the page and the general answer.
it.each([
  [match.matchDeviceIntent, "连上戒指测一下心率", { id: "device.connect", thenMeasure: true, metric: "heart" }],
  [match.matchDeviceIntent, "测一下SpO2", { id: "device.measure", metric: "spo2" }],
  [match.matchDeviceIntent, "帮我测一下", null],
  [match.matchSleepIntent, "过去两周睡得如何", { id: "sleep.summary", days: 14 }],
  [match.matchReportIntent, "晨间打卡的报告", { id: "sleep.diary_progress" }],
  [match.matchReportIntent, "两周的睡眠报告", { id: "sleep.report", days: 14 }],
  [match.matchShopIntent, "帮我找一下助眠眼罩", { id: "shop.search", query: "助眠眼罩" }],
  [match.matchShopIntent, "去商城看看好物", { id: "shop.recommend" }],
  [match.matchTaskIntent, "今晚先睡了", { id: "sound.play" }],
  [match.matchTaskIntent, "开始一段冥想", { id: "task.meditation" }],
  [match.matchNightSchoolIntent, " 打开夜校 ", { id: "sleep.night_school.open" }],
  [match.matchNightSchoolIntent, "打开夜校吧", { id: "sleep.night_school" }],
])("%o %s", (matcher, text, intent) => {
  expect(matcher(text)).toEqual(intent);
});

it("takes a wish to forget for no request to remember", () => {
  expect(match.matchMemoryIntent("你还记得我说过什么吗")).toBe(true);
  expect(match.matchMemoryIntent("你还记得我说过别记这个吗")).toBe(false);
});
