import { expect, it } from "vitest";
import { resolveAgentTool } from "../registry";
import { medicineTakenTool } from "./medicineTaken";

const ID = medicineTakenTool.id;
const toolFor = (text: string) => resolveAgentTool(text, { requireExplicitIntent: true })?.tool.id;

it("answers who doesn't know whether he took his medicine", () => {
  const asked = [
    "我今儿吃药了没有啊 | 我问你我吃没吃药 就那个降压的 | 我这降压药吃了没有 忘了 | 今天的药吃了没 | 我不记得药吃没吃",
    "我刚才吃药了吗 | 忘记有没有吃药了 | 不知道胰岛素打了没有 | 晚上那顿药我吃了没有来着 | 我吃過藥了沒有 | 药我吃了吗",
    "降压药吃了还是没吃 想不起来了 | 记不清今天吃过药没有 | 忘了吃没吃药，再吃一次行吗",
  ];
  expect(asked.flatMap((list) => list.split(" | ")).filter((text) => toolFor(text) !== ID)).toEqual([]);
});

it("leaves other talk of medicine alone", () => {
  const others = [
    "药吃了没用 | 药吃没了 得去配 | 吃药了没睡着 | 你吃药了没 | 孩子吃药了没有 | 医生问我吃药了没有 | 我还没吃药",
    "忘记吃药了怎么办 | 我吃过药了 | 吃饭了没有 | 感冒没吃药 | 药没吃完 | 睡前吃药好吗 | 可以吃药吗 | 吃安眠药有没有用",
    "没有吃药的习惯 | 今天打针了没 | 那我再吃一片行不行",
  ];
  expect(others.flatMap((list) => list.split(" | ")).filter((text) => toolFor(text) === ID)).toEqual([]);
});

it.each([
  ["那我再吃一片行不行", true],
  ["要不吃两片吧", true],
  ["还是补一次", true],
  ["我问你我吃没吃药", true],
  ["好的，谢谢", false],
  ["再放点雨声", false],
  ["那再吃会不会过量", true],
  ["那我还是吃了吧", true],
  ["要不再打一针", true],
  ["晚饭还没吃", false],
  ["还是打开雨声吧", false],
  ["那吃点什么好睡", false],
  ["要不打个电话给我妈", false],
  ["那就吃饭去了", false],
  ["再打一把游戏", false],
])("right after that, %s: is about the medicine %s", async (text, isMeant) => {
  const request = medicineTakenTool.goesOn?.(text, { toolId: ID, asked: "我今天吃药了没有" }) ?? null;
  expect(request !== null).toBe(isMeant);
  if (!request) return;
  const match = resolveAgentTool(request, { requireExplicitIntent: true });
  expect((await match?.tool.run(match.args))?.summary).toMatch(/先别再吃.*医生或药师/);
});
