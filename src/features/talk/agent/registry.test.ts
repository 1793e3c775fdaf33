import { expect, it } from "vitest";
import { createPlacedList } from "@/core/placedRecords";
import { nightSchoolTools } from "@/features/play/nightSchool/tools";
import { shopTools } from "@/features/play/shop/shopTools";
import { taskTonightTool } from "@/features/play/tasks/tonightTool";
import { registerAgentTools } from "./joinedTools";
import { resolveAgentTool } from "./registry";

registerAgentTools([...nightSchoolTools, taskTonightTool, ...shopTools]);

it.each([
  ["连上戒指测一下心率", { id: "chain.connect_measure" }],
  ["连接戒指并测血氧", { id: "chain.connect_measure" }],
  ["配对手环", { id: "device.connect" }],
  ["测一下SpO2", { id: "device.measure", metric: "spo2" }],
  ["帮我测一下", undefined],
  ["过去两周睡得如何", { id: "sleep.summary", days: 14 }],
  ["最近14天老醒", { id: "sleep.summary", days: 7 }],
  ["晨间打卡的报告", { id: "sleep.diary_progress" }],
  ["两周的睡眠报告", { id: "sleep.report", days: 14 }],
  ["帮我找一下助眠眼罩", { id: "shop.search", query: "助眠眼罩" }],
  ["搜个眼罩", { id: "shop.search", query: "眼罩" }],
  ["去商城看看好物", { id: "shop.recommend" }],
  ["今晚先睡了", { id: "sound.play" }],
  ["打开夜校", undefined],
  ["我的秘方", { id: "sleep.night_lab.advice" }],
  ["你还记得我说过什么吗", { id: "memory.recall" }],
  ["你还记得我说过别记这个吗", undefined],
])("%s speaks of %o", (text, expected) => {
  const { tool, args } = resolveAgentTool(text) ?? {};
  expect(tool && { id: tool.id, ...args }).toEqual(expected && { ...expected, text });
});

it("gives each tool the place that it asks for, and takes none that could not be found", () => {
  const listWith = (...more: { id: string; before?: string }[]) => {
    const list = createPlacedList<{ id: string; before?: string }>(() => [{ id: "a" }, { id: "b" }]);
    expect(list.read()).toHaveLength(2);
    list.add(more);
    return list.read().map(({ id }) => id);
  };
  const ids = listWith({ id: "c" }, { id: "d", before: "b" }, { id: "e", before: "b" });
  expect(ids).toEqual(["a", "d", "e", "b", "c"]);
  expect(() => listWith({ id: "a" })).toThrow("two");
  expect(() => listWith({ id: "f", before: "g" })).toThrow("before");
});
