import { expect, it } from "vitest";
import { readNightFigures } from "./nightFigures";

it.each([
  ["我昨天几点睡的 几点醒的", ["asleep", "wokenUp"]],
  ["昨晚躺下多久才睡着", ["latency"]],
  ["昨晚睡了多久", ["duration"]],
  ["深睡有一个小时没", ["deep"]],
  ["昨夜大约醒了几回，每回醒了多久", ["awakenings", "awakeFor"]],
  ["琴晚瞓咗幾多個鐘", ["duration"]],
  ["昨晚睡得怎么样", []],
])("%s", (question, figures) => {
  expect(readNightFigures(question)).toEqual(figures);
});
