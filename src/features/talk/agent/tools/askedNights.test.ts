import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import { resolveAgentTool, toolForHeard } from "../registry";

const measured = { durationMinutes: 450, deepMinutes: 120, lightMinutes: 240, remMinutes: 90 };

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-09T23:00:00+08:00") });
  for (const [nightDate, score] of [
    ["2026-11-27", 90],
    ["2026-12-04", 72],
    ["2026-12-08", 84],
    ["2026-12-09", 80],
  ] as const) {
    await upsertSleepNight({ nightDate, score, primarySource: "device_sleep", ...measured });
  }
});
afterAll(() => void vi.useRealTimers());

async function ask(text: string) {
  const match =
    resolveAgentTool(text, { requireExplicitIntent: true }) ?? toolForHeard({ label: "nights", sureness: 1 }, text);
  const { summary, payload } = (await match?.tool.run(match.args)) ?? {};
  return JSON.stringify([summary, payload]);
}

it.each([
  ["昨天夜里睡了几个钟", ["昨夜 · ", '"12-09","80"']],
  ["12月3号晚上我睡了多久", ["12月3日晚到4日早：", '"12-04","72"']],
  ["前天呢", ["12月7日晚到8日早", '"12-08","84"']],
  ["周五晚上睡得咋样", ["12月4日晚到5日早没有记录。"]],
  ["10月3号晚上睡得咋样", ["没有记录。我这儿最早的一晚是11月26日晚到27日早。"]],
  ["9号晚上睡得咋样", ["这一晚还没过完"]],
  ["12月20号晚上睡得咋样", ["还没到呢"]],
  ["这周比上周强点没", ["这周的评分比上周高 10 分。", '["记录","2 晚","1 晚"]', '["平均评分","82","72"]']],
  ["前天跟昨晚哪宿强", ["12月7日晚上的评分比昨夜高 4 分。", '["评分","84","80"]']],
  ["跟上上周比呢", ["这周的评分比上上周低 8 分。"]],
  ["跟十月份比呢", ["10月没有记录，比不了。"]],
  ["这周哪天睡得最拉胯", ["评分最低的是昨夜。这周有 2 晚记录。"]],
  ["出差那几天睡得烂不烂", ["那是几号到几号的事？"]],
  ["周末比工作日多睡多少", ["这样分开来比，我还不会。"]],
])("%s", async (text, told) => {
  const answer = await ask(text);
  for (const words of told) expect(answer).toContain(words);
});
