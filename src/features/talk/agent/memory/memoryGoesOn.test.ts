import { expect, it } from "vitest";
import type { LastAnswer } from "../agentTypes";
import { asksToKeepThat } from "./keepThat";
import { memoryGoesOn } from "./memoryGoesOn";

const KEPT: LastAnswer = { toolId: "memory.recall", isLatest: true, asked: "记住：明天买蛋糕" };
const TOLD: LastAnswer = { toolId: "memory.recall", asked: "我几点吃药", said: "我记着：「九点吃药」。" };
const rows = [
  ["事实", "我爱听雨", "12/24", "可参考"],
  ["事实", "我闺女叫小燕…", "12/24", "可参考"],
];
const LIST: LastAnswer = {
  toolId: "memory.recall",
  asked: "你记得什么",
  payload: { kind: "table", title: "Velmo记得", columns: [], rows },
};

it.each([
  [KEPT, "忘了吧", "忘掉「明天买蛋糕」"],
  [KEPT, "算了不用记了", "忘掉「明天买蛋糕」"],
  [KEPT, "改了，改成十點", "把「明天买蛋糕」改成十點"],
  [KEPT, "不对 我是让你记我老伴儿的名字 秀兰", "记住：我老伴儿的名字 秀兰"],
  [KEPT, "还有 买二斤韭菜", "记住：买二斤韭菜"],
  [KEPT, "还有 后天下午我妈复诊", "记住：后天下午我妈复诊"],
  [KEPT, "再记一条 她对虾过敏", "记住：她对虾过敏"],
  [TOLD, "记错了 是八点", "把「九点吃药」改成八点"],
  [LIST, "第二条删了", "忘掉「我闺女叫小燕」"],
  [LIST, "把刚才那条脑子不行了的去了", "忘掉「脑子不行了」"],
])("reads, after %j, %j as %j", (last, message, words) => {
  expect(memoryGoesOn(message, last)).toBe(words);
});

it.each([
  "忘了",
  "我忘了",
  "算了",
  "好的",
  "还有点冷",
  "还有，我今天好累",
  "还有，好烦啊",
  "还有，睡不着",
  "还有，给我讲个故事",
  "还有，他又没回我",
  "我叫你记的药呢",
  "他改成夜班了",
  "那就改天吧",
  "第三个孩子要出生了",
])("leaves %j to the talk, whatever was shown", (message) => {
  expect([KEPT, TOLD, LIST].map((last) => memoryGoesOn(message, last))).toEqual([null, null, null]);
});

it("takes a bare word for an answer's only right after it", () => {
  const later = { ...KEPT, isLatest: false };
  expect(["忘了吧", "改成八点", "还有 我妈来了"].map((message) => memoryGoesOn(message, later))).toEqual([
    null,
    null,
    null,
  ]);
});

it.each([
  ["记下来", "that"],
  ["记上记上", "that"],
  ["你给我记着点儿 我这脑子不行了", "that"],
  ["这个梦帮我记下来 别明儿又忘了", "dream"],
  ["幫我把這個夢記下來", "dream"],
  ["给我记到梦里头", "dream"],
  ["记住了", null],
  ["我记着呢", null],
  ["记下来了吗", null],
  ["帮我记个事 明天去医院", null],
])("takes %j for a wish to keep %s, told before", (message, what) => {
  expect(asksToKeepThat(message)).toBe(what);
});
