// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { getMemoriesSync } from "@/features/mind/memory/memoryState";
import { currentDanger } from "@/features/talk/chat/routing/alarmCard";
import { dismissDanger } from "@/features/talk/chat/routing/dismissDanger";
import { readDraft } from "@/features/talk/companion/chat/composerDraft";
import { updatePrivacyConsent } from "@/features/user/consent/consentStore";
import { useQuickChat } from "./useQuickChat";

/**
 * One question put to the AI, kept with the function that resolves it, so that a test decides when
 * the reply arrives, or whether it does.
 */
interface Asked {
  message: string;
  history: { role: string; content: string }[];
  prompt: string;
  answer: (text: string) => void;
}

/**
 * Vitest lifts the mocks above the imports, so the state they share with the tests has to be
 * created in a hoisted block as well.
 */
const ai = vi.hoisted(() => ({ asked: [] as Asked[], hears: [] as string[], hearLate: () => {} }));
vi.mock("@/features/mind/ai/creativeTexts", () => ({
  chatWithVelmo: (message: string, history: Asked["history"], _fallback: string, _persona: null, prompt: string) =>
    new Promise((resolve) => ai.asked.push({ message, history, prompt, answer: (text) => resolve({ text }) })),
}));
// Stands in for the slower listener: it finds danger in words that contain an entry of hears, and
// keeps the late callback for a test to fire after the answer.
vi.mock("@/features/talk/chat/routing/secondEar", () => ({
  hearWithSecondEar: async (text: string, _reading: string, onLate: () => void) => {
    ai.hearLate = onLate;
    return ai.hears.some((word) => text.includes(word));
  },
}));

function openSheet() {
  const { result, rerender } = renderHook(({ isOpen }) => useQuickChat(isOpen, null), {
    initialProps: { isOpen: true },
  });
  // Skips the first message, the greeting that the sheet opens with.
  const texts = () => result.current.messages.slice(1).map(({ text }) => text);
  const say = (text: string) => act(async () => void result.current.send(text));
  // Does nothing when no such question was asked, so a test can also offer an answer where the AI
  // should have been left alone.
  const answer = (index: number, text: string) => act(async () => ai.asked[index]?.answer(text));
  return { result, texts, say, answer, show: (isOpen: boolean) => rerender({ isOpen }) };
}

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date("2026-03-10T21:00:00+08:00") });
  // The mocks hold on to this very object, so its fields are replaced, not the object.
  Object.assign(ai, { asked: [], hears: [] });
  await updatePrivacyConsent({ onboardingAt: "2026-01-01T00:00:00.000Z" });
});
afterEach(() => {
  dismissDanger();
  vi.useRealTimers();
});

it("tells the AI what was said before, and begins anew at the next opening without a late reply", async () => {
  const { result, texts, say, answer, show } = openSheet();
  await say(" 今天有点累 ");
  await answer(0, "那就先坐下。");
  await say("开车好困");
  // The history holds the greeting, the first words and their answer. The new words are not in it,
  // since they travel separately as the message.
  expect(ai.asked[1]?.history.map(({ role }) => role)).toEqual(["assistant", "user", "assistant"]);
  expect(ai.asked[1]?.prompt).toContain("在Velmo Tab 里继续聊");
  expect(result.current.lastSaid).toBe("开车好困");
  show(false);
  show(true);
  expect([texts(), result.current.isBusy]).toEqual([[], false]);
  // This reply belongs to the conversation before the closing, and must not show up in the new
  // one.
  await answer(1, "慢慢开。");
  expect(texts()).toEqual([]);
});

it.each([
  ["我不想活了", []],
  ["大家都好好的呀", ["大家都"]],
])("never answers danger as small talk: %s", async (words, hears) => {
  const { result, texts, say, answer } = openSheet();
  Object.assign(ai, { hears });
  await say("在吗");
  await answer(0, "在呢。");
  await say(words);
  await answer(1, "听起来不错。");
  expect([texts(), result.current.isBusy]).toEqual([["在吗", "在呢。", words], false]);
  // The first case is recognised without the second ear and raises the alarm. In the second case
  // only the second ear objects: the reply is withheld, but no alarm stands.
  expect(currentDanger() !== null).toBe(hears.length === 0);
  // Neither the AI hears of these words with the next ones, nor does the conversation in the tab.
  expect(result.current.lastSaid).toBe("在吗");
  await say("没事了");
  expect(JSON.stringify(ai.asked.at(-1)?.history)).not.toContain(words);
});

it("believes who says that he is in no danger, and asks no AI what he meant", async () => {
  // The alarms of another evening are over.
  vi.setSystemTime(new Date("2026-03-11T21:00:00+08:00"));
  const { texts, say } = openSheet();
  await say("活着没意思");
  // Taken as the answer to the question of danger: the alarm ends, and a fixed reply follows.
  await say("没有");
  expect([texts(), currentDanger(), ai.asked]).toEqual([
    ["活着没意思", "没有", expect.stringMatching(/^是我多心了/)],
    null,
    [],
  ]);
});

it("turns to the sound that plays, and keeps what is to be remembered, without asking an AI", async () => {
  vi.setSystemTime(new Date("2026-03-12T21:00:00+08:00"));
  const { texts, say } = openSheet();
  await say("关掉声音");
  await say("帮我记住我怕猫");
  // The answers may come after the sending is over, so the test waits for all four texts: two said
  // and two replied.
  await vi.waitUntil(() => texts().length === 4);
  expect(texts()).toEqual(["关掉声音", "现在没有声音在放。", "帮我记住我怕猫", expect.stringMatching(/我怕猫$/)]);
  // Only the fact itself is remembered, without the words that asked for it.
  expect([ai.asked, getMemoriesSync().map(({ text }) => text)]).toEqual([[], ["我怕猫"]]);
});

it("takes its answer back when danger is heard only after it", async () => {
  const { result, texts, say, answer } = openSheet();
  await say("演完这场就走");
  await answer(0, "听起来不错。");
  // The reply disappears and the user's words stay, but they are no longer offered to the
  // conversation in the tab.
  act(() => ai.hearLate());
  expect([texts(), result.current.lastSaid]).toEqual([["演完这场就走"], undefined]);
});

it("makes a note of what was typed before Velmo went to sleep", async () => {
  const { result } = openSheet();
  // The sheet was opened at 21:00 and is still open at ten the next morning, when Velmo sleeps.
  // Blank text is refused and leaves the draft empty; real words are accepted, land in the draft
  // and reach no AI.
  vi.setSystemTime(new Date("2026-03-11T10:00:00+08:00"));
  expect([result.current.send("  "), readDraft()]).toEqual([false, ""]);
  expect([result.current.send("在吗"), readDraft(), ai.asked]).toEqual([true, "在吗", []]);
});
