import { expect, it } from "vitest";
import { readSleepTimes } from "./sleepTimes";

it.each([
  ["昨晚12点睡7点醒", "00:00", "07:00"],
  ["昨晚十一点半睡的，早上六点四十起床", "23:30", "06:40"],
  ["昨晚10点多就睡了，凌晨3点一刻醒了", "22:00", "03:15"],
  ["昨晚两点才睡着，中午12点起", "02:00", "12:00"],
  ["昨晚23:45睡，7:05被吵醒", "23:45", "07:05"],
  ["早上七点睡，下午两点半醒", "07:00", "14:30"],
  ["昨晚睡了7个小时", undefined, undefined],
  ["昨晚一点才睡", "01:00", undefined],
  ["昨晚99点睡，7点80醒", undefined, undefined],
])("%s: from %s to %s", (text, bedtime, wakeTime) => {
  expect(readSleepTimes(text)).toEqual({ bedtime, wakeTime });
});
