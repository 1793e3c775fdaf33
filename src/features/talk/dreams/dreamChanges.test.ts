/*
 * Checks the way from loose talk to a diary change: `dreamGoesOn` turns a message and the last
 * answer into a fixed sentence, and `readDreamChange` reads that sentence back. The cases also
 * hold that an old question can't be answered with a yes, and that ordinary talk changes nothing.
 */
import { beforeAll, expect, it } from "vitest";
import { addDreamEntry } from "@/features/mind/dreams/diary/diaryStore";
import type { LastAnswer } from "@/features/talk/agent/agentTypes";
import { dreamGoesOn, openEars, readDreamChange } from "./dreamChanges";

const DREAM = { id: "dream_1", date: "12-24", text: "她在洗衣裳", tags: [], mood: "未知" };
// Both are needed before any case: without the ears most wishes go unheard, and without the entry
// there is no dream to find.
beforeAll(() => Promise.all([openEars(), addDreamEntry(DREAM)]));

/**
 * The id in `source` travels through the sentence and comes back as the change's `id`.
 */
const NOTED: LastAnswer = {
  isLatest: true,
  toolId: "dream.record",
  asked: "记下来",
  payload: { kind: "text", markdown: "她在洗衣裳", source: "梦境日记 · dream_1" },
};
const ASKED: LastAnswer = {
  isLatest: true,
  toolId: "dream.change",
  asked: "删了吧",
  payload: { kind: "action", action: "forget_dream", message: "她在洗衣裳", source: "梦境日记 · dream_1" },
};

it.each([
  [NOTED, "刚才存的那个 删了吧", { do: "delete", about: "", isSure: false }],
  [NOTED, "删了那个洗衣裳的", { do: "delete", about: "", isSure: false }],
  [ASKED, "删掉它", { do: "delete", about: "", isSure: true }],
  [ASKED, "留着", { do: "keep" }],
  [NOTED, "再添一句 她拎著菜籃子", { do: "add", text: "她拎著菜籃子" }],
  [NOTED, "她穿的是红拖鞋，补进去", { do: "add", text: "她穿的是红拖鞋" }],
  [NOTED, "刚才那个错了 不是洗衣裳 是洗菜", { do: "correct", from: "洗衣裳", to: "洗菜" }],
  [NOTED, "改成 老伴儿在厨房和面", { do: "rewrite", text: "老伴儿在厨房和面", isSure: false }],
  [NOTED, "念一遍我听听", { do: "tell" }],
])("reads, after %j, what %j changes", (last, message, change) => {
  // Where `dreamGoesOn` gives null, the empty string reads as no change and the case fails.
  expect(readDreamChange(dreamGoesOn(message, last) ?? "")).toEqual({ id: DREAM.id, ...change });
});

it("deletes nothing for a yes to something else, said later", () => {
  const later = [ASKED, NOTED].map((last) => ({ ...last, isLatest: false }));
  // Two answers times three words make the six nulls.
  expect(later.flatMap((last) => ["嗯", "好", "什么意思啊"].map((word) => dreamGoesOn(word, last)))).toEqual(
    Array(6).fill(null),
  );
  // The old question gives null even for this, so the sentence comes from `NOTED`, and it still
  // has to ask first.
  expect(readDreamChange(later.map((last) => dreamGoesOn("删了吧", last)).find(Boolean) ?? "")).toMatchObject({
    isSure: false,
  });
});

it.each(["把这个梦删了", "删掉刚才那个梦", "不要记这个梦"])("asks before it deletes for %j", (message) => {
  expect(readDreamChange(message)).toMatchObject({ do: "delete", isSure: false });
});

it.each(["把所有梦都删了", "把我的梦都删了", "清空梦境日记"])("deletes no single dream for %j", (message) => {
  // `toEqual` overlooks the `id` that is present but undefined.
  expect(readDreamChange(message)).toEqual({ do: "clear" });
});

it.each([
  "好的啊",
  "哈哈",
  "我去了",
  "前天我妈来了",
  "不是我不想睡 是睡不着",
  "不是我，是我妈做的梦",
  "再加点雨声",
  "我昨晚做梦",
])("leaves %j to the talk", (message) => {
  // Both ways in must refuse: as a follow-up to a noted dream, and as a message by itself.
  expect([dreamGoesOn(message, NOTED), readDreamChange(message)]).toEqual([null, null]);
});
