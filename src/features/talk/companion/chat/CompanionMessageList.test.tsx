// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import type { ComponentProps } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { registerMessageCards } from "@/features/talk/cards/messageCards";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { consultCard, findOpenQuestion } from "@/features/talk/consult/card";
import { createConsultSession } from "@/features/talk/consult/session";
import { OpenQuestionContext } from "@/features/talk/consult/ui/openQuestion";
import { CompanionMessageList } from "./CompanionMessageList";

type Props = ComponentProps<typeof CompanionMessageList>;
/**
 * The given props are spread last, so each test overrides just what it is about. Every call makes
 * new refs and a new actions object, which also holds for a rerender.
 */
const list = (props: Pick<Props, "messages"> & Partial<Props>) => (
  <CompanionMessageList
    listRef={{ current: null }}
    isKeyboardUp={false}
    isWriting={{ current: false }}
    mood="normal"
    isTyping={false}
    actions={{} as Props["actions"]}
    onScrollToBottom={() => undefined}
    {...props}
  />
);

// Runs after a failed test too, so that fake timers cannot leak into the next one, which waits on
// a real timeout.
afterEach(() => void vi.useRealTimers());

it("starts with the newest messages, and adds older ones only on the reader's way up", () => {
  vi.useFakeTimers();
  const messages = Array.from(
    { length: 60 },
    (_, index): ChatMessage => ({ id: `${index}`, role: "user", text: `第${index}句` }),
  );
  render(list({ messages }));
  // Counts the rows in the tree, not those in view: jsdom has no layout.
  const count = () => screen.getAllByText(/第\d+句/).length;
  const first = count();
  expect(first).toBeLessThan(30);

  // Starts from the newest message because that one is drawn from the beginning, whatever the page
  // size.
  const scrollTo = (y: number) =>
    act(() => {
      // One of these is the list; the others don't listen.
      for (let box = screen.getByText("第59句").parentElement; box; box = box.parentElement) {
        fireEvent.scroll(Object.assign(box, { scrollTop: y }));
      }
      // Scroll events are throttled; the time that passes lets each position arrive before the
      // next one is set.
      vi.advanceTimersByTime(500);
    });
  // Positions that only grow are a way down. Even 10 and 300, close to the top, must not bring in
  // older messages.
  for (const y of [10, 300, 5000]) scrollTo(y);
  expect(count()).toBe(first);
  // From 5000 to 800 is a way up and within 1600 of the top, so one more page joins: 16 rows
  // become 32.
  scrollTo(800);
  expect(count()).toBe(first * 2);
});

it("follows a reply down to its card that comes late, though the typing's end moved the list up", async () => {
  const onScrollToBottom = vi.fn();
  const asked: ChatMessage = { id: "asked", role: "user", text: "睡不着" };
  const reply: ChatMessage = {
    id: "reply",
    role: "ai",
    text: "一步一步来",
    consultPayload: { phase: "pause" } as never,
  };
  registerMessageCards({ consultPayload: consultCard });
  const { rerender } = render(list({ messages: [asked], isTyping: true, onScrollToBottom }));
  const scrollTo = (scrollTop: number) => {
    for (let box = screen.getByText("睡不着").parentElement; box; box = box.parentElement) {
      // jsdom reports a height of 0, which would make every position the end of the list. With
      // 5000, a position of 850 is far from the end, and following must rest on the direction
      // alone.
      Object.defineProperty(box, "scrollHeight", { value: 5000, configurable: true });
      fireEvent.scroll(Object.assign(box, { scrollTop }));
    }
  };
  scrollTo(900);
  // A list tells of its way only now and then.
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)));
  // Typing ends and the reply arrives in one step. The new last message resets the remembered
  // offset to 0, so the 850 that follows is not taken for a way up from 900.
  rerender(list({ messages: [asked, reply], onScrollToBottom }));
  scrollTo(850);
  // Drops the calls made for the new message and the end of typing; what is counted from here on
  // comes from the card.
  onScrollToBottom.mockClear();
  await act(vi.dynamicImportSettled);
  expect(onScrollToBottom).toHaveBeenCalled();
  // What matters of a card is looked for once nothing more is typed, however late a slow phone ends that.
  rerender(list({ messages: [asked, reply], isTyping: true, onScrollToBottom }));
  onScrollToBottom.mockClear();
  // The messages are the same as before, so only the change of isTyping can cause the one call.
  rerender(list({ messages: [asked, reply], onScrollToBottom }));
  expect(onScrollToBottom).toHaveBeenCalledTimes(1);
});

it("takes an answer only on the card of the question that its own consultation waits for", async () => {
  // All three cards carry this same question, so its id cannot tell them apart; the session and
  // the place in the conversation must.
  const question = { id: "q1", slotKey: "onset", label: "入睡", prompt: "多久能睡着？", type: "single" } as const;
  const ask = (sessionId: string, label: string): ChatMessage => ({
    id: sessionId,
    role: "ai",
    text: "",
    consultPayload: { phase: "clarify", sessionId, question: { ...question, options: [{ id: "a", label }] } },
  });
  // The last card repeats the question within the same session under another message id, as when
  // it is asked again.
  const messages = [ask("old", "半小时"), ask("new", "一小时"), { ...ask("new", "一小时"), id: "again" }];
  const session = { ...createConsultSession("睡不着"), sessionId: "new", pendingQuestion: question };
  const onSelectOption = vi.fn();
  registerMessageCards({ consultPayload: consultCard });
  render(
    <OpenQuestionContext value={{ messageId: findOpenQuestion(messages, session)?.id, onSelectOption }}>
      {list({ messages })}
    </OpenQuestionContext>,
  );
  await act(vi.dynamicImportSettled);
  expect(screen.queryByRole("button", { name: "半小时" })).toBeNull();
  // getByRole throws when several elements match. That it finds one button proves that only one of
  // the two cards labelled 一小时 takes an answer.
  fireEvent.click(screen.getByRole("button", { name: "一小时" }));
  // In order: the slot, the option's id, its label, the question's id and the session. The last
  // one keeps the answer from reaching an older consultation.
  expect(onSelectOption).toHaveBeenCalledWith("onset", "a", "一小时", "q1", "new");
});
