import { afterEach, expect, it, vi } from "vitest";
import { offerSensorEpoch, TRUST } from "@/features/sound/bridge";
import { stopPlayback } from "@/features/sound/sound";
import { soundPlayTool } from "./sound";

afterEach(() => {
  stopPlayback();
  vi.useRealTimers();
});

it.each(["我睡了", "我要睡了", "我睡啦晚安", "我去睡了哈"])("starts the mix of the night for %s", async (text) => {
  expect((await soundPlayTool.run({ text })).payload).toMatchObject({ autoPlayId: "deep_rain_night" });
});

it.each([
  ["我去睡了", "来点火的声音，我去睡了", "壁炉"],
  ["放雨声", "放雨声，我要睡了", "夏雨"],
])("begins the night with what is named beside %s", async (text, message, name) => {
  expect((await soundPlayTool.run({ text, message })).summary).toMatch(`晚安。「${name}」放上了，60 分钟后自己停。`);
});

it("promises a silence that comes with sleep only while a bed reports", async () => {
  vi.useFakeTimers({ now: new Date("2026-03-01T23:00:00+08:00") });
  const goodNight = async () => (await soundPlayTool.run({ text: "我睡了" })).summary;
  expect(await goodNight()).toContain("60 分钟后声音会慢慢淡出");
  offerSensorEpoch({ timestamp: Date.now(), inBed: true, motion: 0.3, sn: "bed" }, TRUST.bed);
  expect(await goodNight()).toContain("入睡后声音将自动隐退");
});
