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
  ["两点睡到九点", "02:00", "09:00"],
  ["00:40-08:00", "00:40", "08:00"],
  ["昨晚零点四十睡的，八点零五醒", "00:40", "08:05"],
  ["入睡一点，起床八点半", "01:00", "08:30"],
  ["十一點三上床六點半起身", "23:15", "06:30"],
  ["十点躺下翻到十一点才睡着，五点就醒了", "23:00", "05:00"],
  ["睡了七个小时，从九点开始", "21:00", "04:00"],
  ["下夜班十点倒床，一觉到四点半", "10:00", "16:30"],
  ["我不是十点睡的，改成12点40", "00:40", undefined],
  ["改一下起床时间 是八点不是七点", undefined, "08:00"],
])("%s: from %s to %s", (text, bedtime, wakeTime) => {
  expect(readSleepTimes(text)).toEqual({ bedtime, wakeTime });
});

it.each([
  ["午休12:10到12:50", { bedtime: "12:10", wakeTime: "12:50", isNap: true }],
  ["中午在沙发上睡了一个钟头", { isNap: true }],
  ["周六我是3点睡11点起的", { bedtime: "03:00", wakeTime: "11:00", nightDate: "2026-12-06" }],
  ["昨晚两点睡，中午才起", { bedtime: "02:00" }],
])("knows a nap and another night from last night: %s", (text, told) => {
  expect(readSleepTimes(text, "2026-12-09")).toEqual(told);
});
