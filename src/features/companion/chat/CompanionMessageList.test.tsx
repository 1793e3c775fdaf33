// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import type { ChatMessage } from "@/features/chat/model/chatTypes";
import { CompanionMessageList } from "./CompanionMessageList";

// Runs after a failed test too, so a faked clock can't leak into the next one.
afterEach(() => vi.useRealTimers());

it("starts with the newest messages, and adds older ones only on the reader's way up", () => {
  vi.useFakeTimers();
  const messages = Array.from(
    { length: 60 },
    (_, index): ChatMessage => ({ id: `${index}`, role: "user", text: `第${index}句` }),
  );
  // The cast stands in for real handlers; nothing in this test presses a message.
  const actions = {} as Parameters<typeof CompanionMessageList>[0]["actions"];
  render(
    <CompanionMessageList
      scrollRef={{ current: null }}
      messages={messages}
      mood="normal"
      isTyping={false}
      isLyingIn={false}
      openQuestionId={undefined}
      actions={actions}
      onScrollToBottom={() => undefined}
    />,
  );
  const count = () => screen.getAllByText(/第\d+句/).length;
  const first = count();
  expect(first).toBeLessThan(30);

  const scrollTo = (y: number) =>
    act(() => {
      // One of these is the list; the others don't listen.
      for (let box = screen.getByText("第59句").parentElement; box; box = box.parentElement) {
        fireEvent.scroll(Object.assign(box, { scrollTop: y }));
      }
      // Lets timers started by the scroll run out inside `act`, so their updates are rendered
      // before the next count.
      vi.advanceTimersByTime(500);
    });
  // Rising offsets are a way down, so even 10, close to the top, must add nothing. The step from
  // 5000 to 800 is the first one up. As `first` is below 30, its double stays below the 60
  // messages there are.
  for (const y of [10, 300, 5000]) scrollTo(y);
  expect(count()).toBe(first);
  scrollTo(800);
  expect(count()).toBe(first * 2);
});
