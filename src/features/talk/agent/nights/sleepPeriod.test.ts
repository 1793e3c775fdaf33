import { afterEach, expect, it, vi } from "vitest";
import { readSleepPeriod } from "./sleepPeriod";

afterEach(() => void vi.useRealTimers());

/** As it is read in the last hour of Wednesday 9 December 2026: how many nights, and the morning of the last one. */
const told = (text: string) => {
  const { days = 0, endDate = "2026-12-09", against, unclear } = readSleepPeriod(text, "2026-12-09");
  return unclear ?? [`${days} ${endDate}`, against && `${against.days} ${against.endDate}`].filter(Boolean).join(" | ");
};

it.each([
  ["昨晚上睡了多久", "1 2026-12-09"],
  ["昨晚深睡占比多少", "1 2026-12-09"],
  ["大前天夜里我几点醒的", "1 2026-12-07"],
  ["礼拜二那晚睡了多少", "1 2026-12-09"],
  ["周三加班那天我几点睡的", "1 2026-12-03"],
  ["上週六晚上呢", "1 2026-12-06"],
  ["12月3号晚上睡了多久", "1 2026-12-04"],
  ["28号睡得怎么样", "1 2026-11-29"],
  ["9号晚上睡得怎么样", "1 2026-12-10"],
  ["9号睡得怎么样", "1 2026-12-09"],
  ["12月3号到5号睡得怎么样", "3 2026-12-06"],
  ["周一到周五哪晚最差", "5 2026-12-05"],
  ["最近三晚平均多少", "3 2026-12-09"],
  ["这半个月入睡早点没", "15 2026-12-09"],
  ["从国庆到现在有进步吗", "69 2026-12-09"],
  ["呢個禮拜瞓得好唔好", "3 2026-12-09"],
  ["上个月平均睡多久", "30 2026-11-30"],
  ["跟上个月比有没有进步", "9 2026-12-09 | 30 2026-11-30"],
  ["前天跟大前天，哪宿强点", "1 2026-12-08 | 1 2026-12-07"],
  ["昨晚比平时少睡多少", "7 2026-12-09 | 1 2026-12-09"],
  ["是不是一天比一天睡得少", "7 2026-12-09"],
  ["这周睡得比较浅吧", "3 2026-12-09"],
  ["这周一共睡了多久", "3 2026-12-09"],
  ["这周一起算睡了多久", "3 2026-12-09"],
  ["上周日均睡多久", "7 2026-12-06"],
  ["这周一起床几次", "1 2026-12-08"],
  ["出差那几天是不是睡得特别烂", "time"],
  ["换了枕头以后深睡有变多吗", "time"],
  ["最近睡得跟没睡一样", "7 2026-12-09"],
  ["周末比工作日多睡多少", "comparison"],
  ["喝酒的晚上跟不喝酒的晚上比", "comparison"],
])("%s: %s", (text, nights) => {
  expect(told(text)).toBe(nights);
});

it.each([
  ["2026-12-09T23:00", "2026-12-08", "2026-12-03"],
  ["2026-12-10T00:20", "2026-12-08", "2026-12-03"],
  ["2026-12-10T08:00", "2026-12-09", "2026-12-10"],
])("at %s the night before last ended on %s, and Wednesday's on %s", (now, beforeLast, wednesday) => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(`${now}:00+08:00`) });
  expect(readSleepPeriod("前天晚上睡了多久").endDate).toBe(beforeLast);
  expect(readSleepPeriod("周三晚上睡了多久").endDate).toBe(wednesday);
});
