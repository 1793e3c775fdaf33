// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { changeChatMessages, currentChatMessages, loadChatMessages } from "@/features/talk/chat/model/chatStore";
import { addNoteToVelmo, getPendingNotes } from "@/features/talk/chat/text/companionContent";
import { buildWelcomeMessage } from "./chat/openingMessages";
import { useRisingNotes } from "./useRisingNotes";

beforeEach(async () => {
  // Only the date is faked: timers keep running, so the store's own waiting is not frozen, and
  // `setSystemTime` moves the evening on.
  vi.useFakeTimers({ now: new Date("2026-06-08T17:30:00+08:00"), toFake: ["Date"] });
  await loadChatMessages();
  await changeChatMessages(() => []);
});
afterEach(() => void vi.useRealTimers());

/** The app is opened: while Velmo gets up, whose entrance then ends twice, or later. */
async function open({ rises = true } = {}) {
  const state = getCircadianState(getPendingNotes());
  // Starts with `isUp` false when Velmo rises, so that the hook's effect does not read the notes
  // before the greeting does.
  const { result, rerender } = renderHook(({ isUp }) => useRisingNotes(state, isUp, () => undefined), {
    initialProps: { isUp: !rises },
  });
  await act(async () => {
    if (!rises) return;
    // Not awaited before the rerender: `isUp` turns true while this greeting is under way, and
    // another follows it. Even so, one opening may add no more than one message.
    const greeting = result.current.greet();
    rerender({ isUp: true });
    await greeting;
    await result.current.greet();
  });
  return currentChatMessages().length;
}

it("greets once an evening, and again only for a new note", async () => {
  expect([await open(), await open()]).toEqual([1, 1]);
  await addNoteToVelmo("买牛奶");
  // The note brings a second message although Velmo has greeted today. Reading clears it, so the
  // next opening finds nothing to say and the count stays at 2.
  expect([await open(), await open()]).toEqual([2, 2]);
  expect(currentChatMessages().at(-1)?.text).toContain("「买牛奶」");
  await addNoteToVelmo("想聊聊工作");
  vi.setSystemTime(new Date("2026-06-11T17:30:00+08:00"));
  // A new day and a waiting note together make one message, not two: 3 and not 4.
  expect(await open()).toBe(3);
  expect(currentChatMessages().at(-1)?.text).toContain("你6月8日留的便签我看到了：「想聊聊工作」");
});

it("reads what was left for it when the app is opened late in the evening, each note once", async () => {
  await addNoteToVelmo("买牛奶");
  await addNoteToVelmo("想聊聊工作");
  vi.setSystemTime(new Date("2026-06-08T22:00:00+08:00"));
  await open({ rises: false });
  expect(await open({ rises: false })).toBe(1);
  const [{ text = "" } = {}] = currentChatMessages();
  // A text split at a part that occurs n times falls into n + 1 pieces, so 2 means that each part
  // is said exactly once.
  expect(["买牛奶", "想聊聊工作", "另外看到你留了 1 张便签"].map((part) => text.split(part).length)).toEqual([2, 2, 2]);
});

it("knows that a note was left this evening", async () => {
  vi.setSystemTime(new Date("2026-06-08T21:04:00+08:00"));
  await addNoteToVelmo("买牛奶");
  vi.setSystemTime(new Date("2026-06-08T21:05:00+08:00"));
  await open({ rises: false });
  expect(currentChatMessages().at(-1)?.text).toContain("你今晚留的便签我看到了：「买牛奶」");
});

it("says no hello beside the first words of a conversation", async () => {
  // Later than all before: the conversation's time never goes back.
  vi.setSystemTime(new Date("2026-06-12T17:30:00+08:00"));
  // The opening words carry today's date, which `hasRisenToday` takes for a hello, so the count
  // stays at 1. A day later they are yesterday's, and the hello makes it 2.
  await changeChatMessages(() => [buildWelcomeMessage({ persona: null, circadian: getCircadianState([]) })]);
  expect(await open()).toBe(1);
  vi.setSystemTime(new Date("2026-06-13T17:30:00+08:00"));
  expect(await open()).toBe(2);
});
