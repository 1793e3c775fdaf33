import { startServer } from "@server/app";
import { openTalk } from "@tests/talk";
import { afterEach, expect, it, vi } from "vitest";
import { HOME_ADVICE_KNOWLEDGE_BASE } from "@/features/mind/insights/advice/entries";
import { askToExplain, askToPlan } from "@/features/mind/insights/askedByPages";
import { FOLLOW_UP_CHIPS } from "@/features/mind/velmo/content/knowledgeReplies";

for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
afterEach(() => void vi.useRealTimers());

it("answers her own chips and the pages' questions in words, whatever they speak of", async () => {
  const server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const { say } = await openTalk(server);
  const planned = HOME_ADVICE_KNOWLEDGE_BASE.map(({ steps }) => askToPlan(steps[0]?.title ?? ""));
  const asked = [...Object.values(FOLLOW_UP_CHIPS), ...planned, askToExplain("昨夜", "总睡仅 2小时30分钟")];
  for (const question of asked) {
    const [, reply, ...more] = await say(question);
    const { chatStyle, agentResult, offer } = reply ?? {};
    expect([question, chatStyle, agentResult, offer, more]).toEqual([
      question,
      expect.anything(),
      undefined,
      undefined,
      [],
    ]);
    // What opens a consultation would take the next question for its answer.
    if (chatStyle === "consult") await say("结束咨询");
  }
  await server.close();
});
