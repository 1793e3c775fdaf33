// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { currentChatMessages, loadChatMessages } from "@/features/talk/chat/model/chatStore";
import { addNoteToVelmo, getPendingNotes } from "@/features/talk/chat/text/companionContent";
import { useRisingNotes } from "./useRisingNotes";

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date("2026-06-08T17:30:00+08:00"), toFake: ["Date"] });
  await loadChatMessages();
});
afterEach(() => void vi.useRealTimers());

/** The app is opened while Velmo gets up, and its entrance ends twice. */
async function open() {
  const { result } = renderHook(() => useRisingNotes(() => undefined));
  const state = getCircadianState(getPendingNotes());
  await act(() => result.current.deliverNotes(state, 0));
  await act(() => result.current.deliverNotes(state, 0));
  return currentChatMessages().length;
}

it("greets once an evening, and again only for a new note", async () => {
  expect([await open(), await open()]).toEqual([1, 1]);
  await addNoteToVelmo("买牛奶");
  expect([await open(), await open()]).toEqual([2, 2]);
  expect(currentChatMessages().at(-1)?.text).toContain("「买牛奶」");
  vi.setSystemTime(new Date("2026-06-09T17:30:00+08:00"));
  expect(await open()).toBe(3);
});
