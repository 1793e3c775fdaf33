import { type RunningServer, startServer } from "@server/app";
import { CODE } from "@tests/phones";
import { openTalk, pause, through } from "@tests/talk";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

/** What another feature brings: an answer to a request, a card of its own, and one that opens a page. */
async function bringTools() {
  const { registerAgentTools } = await import("@/features/talk/agent/joinedTools");
  const { registerCreativeTools } = await import("@/features/talk/creativeTools/creativeTools");
  const [openGarden, openPath] = [vi.fn(), vi.fn()];
  registerAgentTools([
    {
      id: "garden.look",
      before: "sleep.last_night",
      request: { finds: (text) => text.includes("花园"), plainly: /^看看我的花园的?睡眠$/ },
      run: async () => ({
        summary: "开了 3 朵。",
        payload: { kind: "text", markdown: "3 朵" },
        followUpChips: ["打开种子瓶", "今晚帮我安排"],
        open: openGarden,
      }),
      wording: "exact",
      isReadable: true,
      revisit: "花园：",
    },
  ]);
  const words = {
    desc: "",
    triggers: [],
    guides: ["选一颗种子。", "选一颗种子。"],
    tier: "fun",
    glyph: "Sparkles",
  } as const;
  const form = { submit: "种下" };
  registerCreativeTools([
    {
      ...words,
      id: "seeds",
      name: "种子瓶",
      shortName: "种子",
      form,
      run: async ({ choice }) => ({ text: `种下了${choice}`, next: { label: "浇水", state: { water: 1 } } }),
      goOn: ({ water }) => ({ text: `浇了${water}次` }),
    },
    {
      ...words,
      id: "path",
      name: "花园小路",
      shortName: "小路",
      form,
      run: async () => null,
      page: { open: openPath, asked: "走吧。", picked: "来了。" },
    },
  ]);
  return { openGarden, openPath };
}

let server: RunningServer;
beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

it("answers with the tools that other features bring", async () => {
  const talk = await openTalk(server);
  const { openGarden, openPath } = await bringTools();

  const [, answer] = await talk.say("看看我的花园的睡眠");
  expect(answer).toMatchObject({
    text: "开了 3 朵。",
    agentResult: { kind: "text" },
    agentFollowUpChips: ["打开种子瓶", "今晚帮我安排"],
  });
  expect(openGarden).toHaveBeenCalledOnce();
  await pause();
  expect(talk.listMemoriesForUi().map(({ text }) => text)).toEqual(["花园：开了 3 朵。"]);
  const [, shown, explained] = await talk.say("看看我的花园睡眠，然后讲讲深睡是什么");
  expect([shown?.text, explained?.chatStyle]).toEqual(["开了 3 朵。", "explain"]);

  const [, guide, card] = await talk.say("打开种子瓶");
  expect([guide?.text, card]).toMatchObject(["选一颗种子。", { role: "tool", tool: "seeds", state: "opened" }]);
  const { continueToolCard, runToolCard } = await import("../model/toolCards");
  await through(runToolCard(card?.id ?? "", { choice: "月见草" }));
  expect(talk.currentChatMessages().at(-1)).toMatchObject({
    state: "done",
    output: "种下了月见草",
    footerActions: "浇水",
  });
  continueToolCard(card?.id ?? "");
  expect(talk.currentChatMessages().at(-1)).toMatchObject({ output: "浇了1次", footerActions: undefined });

  expect((await talk.say("进入花园小路")).map(({ text }) => text)).toEqual(["进入花园小路", "走吧。"]);
  expect(openPath).toHaveBeenCalledOnce();
});
