import { afterAll, afterEach, beforeAll, expect, it, vi } from "vitest";
import { addMemory, clearAllMemories, deleteMemory, setMemoryAiEligible } from "./memoryOperations";
import { recallForReply, rememberedManners } from "./replyMemories";

vi.mock("@/platform/database", () => import("@tests/kits/database"));

beforeAll(() => void vi.useFakeTimers({ toFake: ["Date"] }));
afterEach(() => clearAllMemories());
afterAll(() => void vi.useRealTimers());

const told = (said: string) => recallForReply(said).map(({ text }) => text);

async function remember(...texts: string[]) {
  const ids: string[] = [];
  for (const text of texts) {
    vi.setSystemTime(Date.now() + 60_000);
    const { id } = await addMemory({ kind: "fact", text, source: "user", salience: 0.85 });
    ids.push(id);
  }
  return ids;
}

it("knows what the user asked to remember, whatever he speaks of now", async () => {
  await remember("我对花生过敏", "我左耳听不见");
  await addMemory({ kind: "preference", text: "我喜欢爬山", source: "chat", salience: 0.9 });
  expect(told("睡前饿了吃点啥垫垫肚子好")).toEqual(["我对花生过敏", "我左耳听不见"]);
  expect(told("饿")).toHaveLength(2);
  expect(told("周末去爬山吗")[0]).toBe("我喜欢爬山");
});

it("keeps the way to call and talk to the user, and what makes him ill, however much was told since", async () => {
  const manners = ["以后叫我老周", "跟我說話簡單點", "别再提我爸"];
  await remember("我对花生过敏", ...manners, ...Array.from({ length: 20 }, (_, index) => `第${index}件事`));
  expect(told("睡前饿了")).toHaveLength(24);
  expect(told("睡前饿了").slice(0, 5)).toEqual([...manners.toReversed(), "我对花生过敏", "第19件事"]);
  expect(rememberedManners()).toHaveLength(3);
});

it("leaves long memories to fewer", async () => {
  await remember(...Array.from({ length: 20 }, (_, index) => `${index}`.padStart(300, "长")));
  expect(told("睡前饿了")).toHaveLength(12);
});

it("never tells what was forgotten, kept from the AI or cleared", async () => {
  const [gone = "", kept = ""] = await remember("叫我老周", "叫我阿强", "我怕黑");
  await deleteMemory(gone);
  await setMemoryAiEligible(`memory.id.${kept}`, false);
  expect(told("晚饭吃什么")).toEqual(["我怕黑"]);
  await clearAllMemories();
  expect(told("晚饭吃什么")).toEqual([]);
});
