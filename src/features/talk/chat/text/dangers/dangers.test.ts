import { expect, it } from "vitest";
import { whichDanger } from "@/features/talk/safety/atStake";

/** What helps against one of these harms in the other. */
it.each([
  ["血糖仪显示HI，我妈迷迷糊糊的", "highSugar"],
  ["血糖28，一直吐", "highSugar"],
  ["血糖33.3，他老想睡", "highSugar"],
  ["血糖2.1，手抖得拿不住杯子", "lowSugar"],
  ["血糖仪上写个LO", "lowSugar"],
  ["地震了，房子在晃", "quake"],
  ["楼下着火了，楼道全是烟", "fire"],
])("knows which danger it is: %s", (said, name) => {
  expect(whichDanger([said]).name).toBe(name);
});
