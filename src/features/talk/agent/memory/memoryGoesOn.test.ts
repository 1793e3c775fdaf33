import { beforeAll, expect, it, vi } from "vitest";
import { addMemory } from "@/features/mind/memory/memoryOperations";
import type { LastAnswer } from "../agentTypes";
import { memoryGoesOn, TELL_ME } from "./memoryGoesOn";

vi.mock("@/platform/database", () => import("@tests/kits/database"));
beforeAll(async () => {
  for (const text of ["明天买蛋糕", "九点吃药", "我闺女叫小燕", "我这脑子不行了"])
    await addMemory({ text, kind: "fact", source: "user", salience: 0.85 });
});

const KEPT: LastAnswer = { toolId: "memory.recall", isLatest: true, asked: "记住：明天买蛋糕" };
const TOLD: LastAnswer = { toolId: "memory.recall", asked: "我几点吃药", said: "我记着：「九点吃药」。" };
const announced = (asked: string): LastAnswer => ({ toolId: "memory.recall", isLatest: true, asked, said: TELL_ME });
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
  [{ ...KEPT, asked: "记住：车停三楼" }, "三楼三楼", "把「车停三楼」改成整条：车停三楼"],
  [{ ...KEPT, asked: "记住：姆妈要吃沈大成的青团" }, "是杏花楼", "把「姆妈要吃沈大成的青团」改成后来说：是杏花楼"],
  [{ ...KEPT, isLatest: false, since: ["今天好累"] }, "不对 是后天", "把「明天买蛋糕」改成后来说：是后天"],
  [KEPT, "大夫给我换药了，换成缬沙坦了", "要不要把「明天买蛋糕」改成后来说：大夫给我换药了，换成缬沙坦了"],
  [KEPT, "还有 买二斤韭菜", "把「明天买蛋糕」改成还有：买二斤韭菜"],
  [KEPT, "还有 后天下午我妈复诊", "把「明天买蛋糕」改成还有：后天下午我妈复诊"],
  [TOLD, "记错了 是八点", "把「九点吃药」改成八点"],
  [announced("帮我记个事"), "我下个月结婚", "记住：我下个月结婚"],
  [announced("帮我记住我老公手机号"), "13812345678", "记住：我老公手机号13812345678"],
  [LIST, "第二条删了", "忘掉「我闺女叫小燕」"],
  [LIST, "把刚才那条脑子不行了的去了", "忘掉「我这脑子不行了」"],
])("reads, after %j, %j as %j", (last, message, words) => {
  expect(memoryGoesOn(message, last)).toBe(words);
});

it.each([
  "明天明天",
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
  "蛋糕什么时候买",
])("leaves %j to the talk, whatever was shown", (message) => {
  expect([KEPT, TOLD, LIST].map((last) => memoryGoesOn(message, last))).toEqual([null, null, null]);
});

it("takes a bare word for an answer's only right after it", () => {
  const later = { ...KEPT, isLatest: false };
  expect(["改成八点", "还有 我妈来了", "还有 买二斤韭菜"].map((message) => memoryGoesOn(message, later))).toEqual([
    null,
    null,
    null,
  ]);
});
