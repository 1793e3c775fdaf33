import { expect, it, vi } from "vitest";

const KEY = "@velmo_chat_messages_v1";
const AT = 1_767_225_600_000;

async function open(stored: unknown[]) {
  vi.resetModules();
  const { kv } = await import("@/platform/kv");
  await kv.setItem(KEY, JSON.stringify(stored));
  const [{ registerMessageCards }, { consultCard }] = await Promise.all([
    import("@/features/talk/cards/messageCards"),
    import("@/features/talk/consult/card"),
  ]);
  registerMessageCards({ consultPayload: consultCard });
  return import("./chatStore");
}

it("reads what older apps and other phones left, without what would harm the screen", async () => {
  const sounds = { kind: "sounds", title: "雨", items: [] };
  const stored = [
    null,
    { role: "ai" },
    { role: "user", text: "早", id: `${AT}` },
    { role: "ai", text: "欢迎", id: "welcome" },
    { role: "ai", text: "听雨", id: `${AT}:consult`, agentResult: { ...sounds, autoPlayId: "rain" } },
    { role: "ai", text: "咨询", id: "a", consultPayload: { phase: "plan", plan: "早睡", followUpChips: ["好", {}] } },
    { role: "tool", text: "", id: "b", tool: "role_play", state: "output", rolePlay: { role: "diver", scene: 1 } },
    { role: "ai", text: "来自明天", id: "c", cardOfTomorrow: { mood: "好" } },
  ];
  const { loadChatMessages, getChatMessagesForSync } = await open(stored);
  const [user, welcome, sound, consult, tool, newer, ...others] = await loadChatMessages();
  expect(others).toEqual([]);
  expect(user?.createdAt).toBe(new Date(AT).toISOString());
  expect([welcome?.createdAt, sound?.createdAt]).toEqual([undefined, undefined]);
  expect(sound?.agentResult).toEqual(sounds);
  expect(consult?.consultPayload).toMatchObject({ phase: "plan", followUpChips: ["好"] });
  expect(consult?.consultPayload?.plan).not.toBe("早睡");
  expect(tool).toMatchObject({ state: "opened", toolState: { role: "diver", scene: 1 } });
  expect(newer).toMatchObject({ cardOfTomorrow: { mood: "好" } });
  expect((await getChatMessagesForSync()).at(-1)).toEqual(newer);
});

it("joins the conversation of another phone by time and keeps a recording that is not yet sent", async () => {
  const store = await open([]);
  const line = (offset: number, text: string) => ({ id: `${AT + offset}`, role: "user", text }) as const;
  const draft = { id: "voice_1", role: "user", text: "", voicePending: { durationMs: 9, status: "queued" } } as const;
  await store.appendChatMessages(line(2, "二"), draft);
  await store.applyChatMessagesFromSync([line(1, "一"), line(3, "三"), "?"], (local, remote) => {
    const known = new Map([...remote, ...local].map((message) => [message.id, message]));
    return [...known.values()].sort((a, b) => Number(a.id) - Number(b.id));
  });
  expect(store.currentChatMessages().map(({ text }) => text)).toEqual(["一", "二", "三", ""]);
  expect((await store.getChatMessagesForSync()).map(({ text }) => text)).toEqual(["一", "二", "三"]);
});
