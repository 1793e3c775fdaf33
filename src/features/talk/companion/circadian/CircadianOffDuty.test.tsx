// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { currentDanger } from "@/features/talk/chat/routing/alarmCard";
import { CircadianOffDuty } from "./CircadianOffDuty";

/**
 * Hoisted so that the mock factories below can use it. Without a set answer it returns undefined,
 * which the awaiting hook takes as a note that was kept.
 */
const addNote = vi.hoisted(() => vi.fn<(text: string) => Promise<void>>());
const alert = vi.hoisted(() => vi.fn());
vi.mock("@/features/talk/chat/text/companionContent", () => ({ addNoteToVelmo: addNote, getPendingNotes: () => [] }));
vi.mock("@/platform/alert", () => ({ alert }));

const onNoteInputFocused = vi.fn();
const view = (focusNoteInput = false) => (
  <CircadianOffDuty
    state={getCircadianState()}
    focusNoteInput={focusNoteInput}
    onNoteInputFocused={onNoteInputFocused}
    onForceWake={() => undefined}
  />
);
const input = () => screen.getByLabelText<HTMLInputElement>("写便签给Velmo");
const write = (value: string) => fireEvent.change(input(), { target: { value } });
const send = () => fireEvent.click(screen.getByRole("button", { name: "留下便签" }));
/**
 * The async variant also lets promises settle, so pass(0) is enough to carry a submit through its
 * awaits.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-06-08T09:00:00+08:00") });
  // Forgets recorded calls but not set answers: the promise given by mockReturnValue in the first
  // test remains the answer for later ones.
  vi.clearAllMocks();
});
afterEach(() => void vi.useRealTimers());

it("keeps a note once, and what is typed while it is being saved", async () => {
  let finish = () => {};
  addNote.mockReturnValue(
    new Promise((resolve) => {
      finish = resolve;
    }),
  );
  render(view());
  write(" 买牛奶 ");
  send();
  // The first click has already set the phase to "saving", so this one returns before it reaches
  // addNote.
  send();
  // Clearing compares the trimmed draft with the text that was sent. This longer text differs from
  // it, so it survives the save.
  write("买牛奶和面包");
  finish();
  await pass(0);
  expect(addNote.mock.calls).toEqual([["买牛奶"]]);
  expect(input().value).toBe("买牛奶和面包");
  screen.getByText("便签已留下，Velmo醒来后会看到");
  // Equals SAVED_MS, after which the phase returns to "writing" and the usual line is back.
  await pass(3000);
  screen.getByText("她现在在休息，留言是最自然的互动方式");
});

it("leaves a note that could not be saved for another try", async () => {
  addNote.mockRejectedValueOnce(new Error("full"));
  render(view());
  write("买牛奶");
  send();
  await pass(0);
  expect(alert).toHaveBeenCalledWith("便签保存失败", "内容仍在输入框，可以重试。");
  expect(input().value).toBe("买牛奶");
});

it("answers danger with help, and keeps no note of it nor seems to", async () => {
  render(view());
  write("买牛奶");
  send();
  await pass(0);
  // The acknowledgement has to stand first, or its absence at the end would prove nothing.
  screen.getByText(/^便签已留下/);
  write("我不想活了");
  send();
  // Nothing is awaited after the click: the danger check answers within the submit itself, before
  // its first await.
  expect(currentDanger()).toMatchObject({ kind: "psych" });
  expect([addNote.mock.calls, input().value, screen.queryByText(/^便签已留下/)]).toEqual([[["买牛奶"]], "", null]);
});

it("asks for the keyboard only when a note was wished for, and reports that it did", async () => {
  const { rerender } = render(view());
  // Well beyond the 400 ms focus delay, so a timer started without the wish would have shown
  // itself.
  await pass(1000);
  expect(document.activeElement).not.toBe(input());
  rerender(view(true));
  await pass(400);
  expect(document.activeElement).toBe(input());
  expect(onNoteInputFocused).toHaveBeenCalledOnce();
});
