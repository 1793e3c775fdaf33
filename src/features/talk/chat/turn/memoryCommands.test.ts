import { type RunningServer, startServer } from "@server/app";
import { openTalk, pause, through } from "@tests/talk";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  talk = await openTalk(server);
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

const know = async (...texts: string[]) => {
  for (const text of texts) await through(talk.addMemory({ text, kind: "fact", source: "user", salience: 0.8 }));
};
const known = () => talk.listMemoriesForUi().map(({ text }) => text);

describe("a bare 忘记", () => {
  it("deletes nothing without a question", async () => {
    await know("明天带伞", "喜欢雨声");
    const [, question] = await talk.say("忘记带伞。");
    expect(question).toMatchObject({ text: "要我忘掉「明天带伞」吗？", agentFollowUpChips: ["忘掉它", "留着"] });
    expect((await talk.say("留着"))[1]?.text).toBe("好，我还记着。");
    expect(known()).toHaveLength(2);
    await talk.say("忘記帶傘吧");
    expect((await talk.say("嗯。"))[1]?.text).toBe("好，我不记「明天带伞」了。");
    expect(known()).toEqual(["喜欢雨声"]);
    // Nothing is asked any more.
    expect((await talk.say("嗯"))[0]?.memoryControl).toBeUndefined();
  });

  it.each(["忘记吃药了怎么办", "忘记吃药了", "忘记他好难", "忘记关灯", "别记仇了", "我忘记带伞了"])(
    "is talk: %s",
    async (words) => {
      await know("每晚九点吃药", "明天带伞");
      const [told, reply] = await talk.say(words);
      expect([told?.memoryControl, reply?.memoryControl, known().length]).toEqual([undefined, undefined, 2]);
    },
  );
});

it.each([
  "帮我记一下昨晚12点睡7点醒",
  "帮我记一下，昨晚十二点睡，七点醒。",
  "昨晚一点睡的，帮我记下来吧",
  "记录昨晚的睡眠",
])("opens the page of the nights for %s", async (words) => {
  const { openedPages } = await import("@/ui/pages");
  await talk.say(words);
  expect([openedPages().map(({ name }) => name), known()]).toEqual([["sleepEntry"], []]);
});

it.each([
  ["帮我记一下明天七点起床", ["明天七点起床"]],
  ["帮我记下我每天12点睡7点醒", ["我每天12点睡7点醒"]],
  ["明天下午三点复诊，帮我记一下，谢谢", ["明天下午三点复诊"]],
  ["Velmo，帮我记一下", []],
  ["記住我叫陳偉", ["我叫陳偉"]],
  ["昨晚12点睡7点醒", []],
  ["要记得的事情太多了，睡不着", []],
  ["昨天晚上梦见外婆在包饺子，帮我记一下", []],
  ["我老是梦见考试，帮我记一下", ["我老是梦见考试"]],
  // A report that could not be made is nothing to come back to.
  ["看睡眠报告", []],
  ["我是什么睡眠类型", []],
])("remembers of %s: %j", async (words, memories) => {
  const { openedPages } = await import("@/ui/pages");
  await talk.say(words);
  await pause();
  expect([openedPages(), known()]).toEqual([[], memories]);
});
