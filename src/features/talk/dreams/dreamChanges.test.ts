import { expect, it } from "vitest";
import type { LastAnswer } from "@/features/talk/agent/agentTypes";
import { dreamGoesOn, readDreamChange } from "./dreamChanges";

const NOTED: LastAnswer = {
  isLatest: true,
  toolId: "dream.record",
  asked: "记下来",
  payload: { kind: "text", markdown: "她在洗衣裳" },
};
const ASKED: LastAnswer = {
  isLatest: true,
  toolId: "dream.change",
  asked: "删了吧",
  payload: { kind: "action", action: "forget_dream", message: "她在洗衣裳", source: "梦境日记 · dream_1" },
};

it.each([
  [NOTED, "刚才存的那个 删了吧", { do: "delete", about: "", isSure: false }],
  [NOTED, "删了那个洗衣裳的", { do: "delete", about: "洗衣裳", isSure: false }],
  [ASKED, "删掉它", { id: "dream_1", do: "delete", about: "", isSure: true }],
  [ASKED, "留着", { id: "dream_1", do: "keep" }],
  [NOTED, "再添一句 她拎著菜籃子", { do: "add", text: "她拎著菜籃子" }],
  [NOTED, "她穿的是红拖鞋，补进去", { do: "add", text: "她穿的是红拖鞋" }],
  [NOTED, "刚才那个错了 不是洗衣裳 是洗菜", { do: "correct", from: "洗衣裳", to: "洗菜" }],
  [NOTED, "改成 老伴儿在厨房和面", { do: "rewrite", text: "老伴儿在厨房和面", isSure: false }],
  [NOTED, "念一遍我听听", { do: "tell" }],
])("reads, after %j, what %j changes", (last, message, change) => {
  expect(readDreamChange(dreamGoesOn(message, last) ?? "")).toEqual(change);
});

it("deletes nothing for a yes to something else, said later", () => {
  const later = [ASKED, NOTED].map((last) => ({ ...last, isLatest: false }));
  const words = ["嗯", "好", "删了吧", "什么意思啊"];
  expect(later.flatMap((last) => words.map((word) => dreamGoesOn(word, last))).filter(Boolean)).toEqual([]);
});

it.each(["把这个梦删了", "删掉刚才那个梦", "不要记这个梦"])("asks before it deletes for %j", (message) => {
  expect(readDreamChange(message)).toMatchObject({ do: "delete", isSure: false });
});

it.each([
  "好的啊",
  "哈哈",
  "我去了",
  "前天我妈来了",
  "不是我不想睡 是睡不着",
  "不是我，是我妈做的梦",
  "再加点雨声",
  "把我的梦都删了",
  "我昨晚做梦",
])("leaves %j to the talk", (message) => {
  expect([dreamGoesOn(message, NOTED), readDreamChange(message)]).toEqual([null, null]);
});
