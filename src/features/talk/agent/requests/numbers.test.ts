import { expect, it } from "vitest";
import { parseReportDays, parseSleepDays } from "./numbers";

it.each([
  ["最近两周睡得怎么样", 14],
  ["最近十四天", 14],
  ["过去二十一天", 21],
  ["过去五周", 30],
  ["最近一个月", 30],
  ["45天", 30],
  ["最近两三天", 2],
  ["三五天", 7],
  ["0天", 7],
  ["最近几天", 7],
])("%s: %i nights", (text, nights) => {
  expect(parseSleepDays(text)).toBe(nights);
});

it.each([
  ["看看14天的报告", 14],
  ["1天的报告", 3],
  ["100天", 30],
  ["两周的睡眠报告", 14],
  ["十四天的报告", 7],
])("%s: a report of %i nights", (text, nights) => {
  expect(parseReportDays(text)).toBe(nights);
});
