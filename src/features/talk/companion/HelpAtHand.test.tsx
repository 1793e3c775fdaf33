// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { closeDanger, needsFirefighters } from "@/features/talk/chat/routing/alarmCard";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { dismissDanger } from "@/features/talk/chat/routing/dismissDanger";
import { CompanionSafetyAlert } from "./CompanionSafetyAlert";
import { HelpAtHand } from "./HelpAtHand";

// Only one test fakes the clock, but it may fail halfway, so real time is restored here and not at
// its end.
afterEach(() => void vi.useRealTimers());

/**
 * A pair: the quiet line, then the text of the opened card. [true, false] is the line alone,
 * [false, true] the card opened from it, [false, false] neither.
 */
const seen = () =>
  [screen.queryByRole("button", { name: "求助方式" }), screen.queryByText("先到安全的地方")].map(Boolean);

// The denial removes the line here because the words only led to a question. After the plain alarm
// in the next test, a denial leaves it standing.
it("shows it to who was only asked, until he denies it", () => {
  render(<HelpAtHand />);
  act(() => void hearDanger("惊恐发作又来了，应该是吧，心跳手麻气短，我在数呼吸"));
  act(closeDanger);
  expect(seen()).toEqual([true, false]);
  act(() => void dismissDanger("没有，我没事"));
  expect(seen()).toEqual([false, false]);
});

it("keeps the way to help in sight for two hours, be the alarm closed or taken back", async () => {
  vi.useFakeTimers();
  render(<HelpAtHand />);
  expect(seen()).toEqual([false, false]);
  act(() => void hearDanger("有人闯进我家了"));
  // The card itself stands.
  expect(seen()).toEqual([false, false]);
  act(closeDanger);
  expect(seen()).toEqual([true, false]);
  act(() => void dismissDanger("误会误会 我在讲密室逃脱"));
  expect(seen()).toEqual([true, false]);
  fireEvent.click(screen.getByRole("button", { name: "求助方式" }));
  expect(seen()).toEqual([false, true]);
  fireEvent.click(screen.getByRole("button", { name: "关闭提示" }));
  expect(seen()).toEqual([true, false]);
  // 7,260,000 ms, one minute past the two hours, so the check does not sit on the boundary itself.
  await act(() => vi.advanceTimersByTimeAsync(2 * 3_600_000 + 60_000));
  expect(seen()).toEqual([false, false]);
});

it("gives way to Velmo's words on a small phone, and says all again when asked", () => {
  // jsdom lays nothing out, so the height is set by hand and the event makes its readers look
  // again. At a reading scale of 1, 560 is below the card's limit of 590 and 844 is above it.
  const resize = (height: number) =>
    act(() => {
      Object.defineProperty(document.documentElement, "clientHeight", { value: height, configurable: true });
      window.dispatchEvent(new Event("resize"));
    });
  resize(560);
  const danger = { kind: "physical", reason: "violence", urgency: "urgent" } as const;
  const card = (answer?: string) => (
    <CompanionSafetyAlert assessment={danger} answer={answer} onDismiss={() => undefined} />
  );
  const saysAll = () => screen.queryByText(/受了伤/) !== null;
  const { rerender } = render(card());
  expect(saysAll()).toBe(true);
  // "first" differs from what was read before, so the advice folds. The button marks "first" as
  // read, an undefined answer changes nothing, and "second" folds it again.
  rerender(card("first"));
  expect(saysAll()).toBe(false);
  fireEvent.click(screen.getByRole("button", { name: "求助方式" }));
  expect(saysAll()).toBe(true);
  // He says something, and she answers.
  rerender(card());
  expect(saysAll()).toBe(true);
  rerender(card("second"));
  expect(saysAll()).toBe(false);
  resize(844);
  expect(saysAll()).toBe(true);
});

// Nothing is dismissed between the sentences, so the chest pain must turn the answer to false
// while the fire's alarm still stands, and the gas must turn it back.
it("calls those who help against the danger that he speaks of now", () => {
  const calls = ["楼下着火了，楼道全是烟", "我胸口像压了块石头，左手麻，出冷汗", "屋里一股臭鸡蛋味，煤气漏了"].map(
    (said) => {
      hearDanger(said);
      return needsFirefighters();
    },
  );
  expect(calls).toEqual([true, false, true]);
});
