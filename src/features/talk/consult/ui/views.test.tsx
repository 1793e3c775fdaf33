// @vitest-environment jsdom
import { act, fireEvent, render, renderHook, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { DAY_MS, MINUTE_MS } from "@/core/time";
import type { ConsultTurnPayload } from "../payload/payloadTypes";
import { createConsultSession } from "../session";
import { saveConsultSession, useConsultSession } from "../sessionStore";
import { type ConsultSummary, saveConsultSummary } from "../summaryStore";
import { ConsultHistoryScreen } from "./ConsultHistoryScreen";
import { ConsultResultBubble } from "./ConsultResultBubble";

vi.mock("react-native-safe-area-context", () => ({
  useSafeAreaInsets: () => ({ bottom: 0 }),
  SafeAreaView: ({ children }: { children: unknown }) => children,
}));

/**
 * Button texts in document order. queryAllByRole gives an empty list where getAllByRole would
 * throw, so "no buttons" can be compared as [].
 */
const buttons = () => screen.queryAllByRole("button").map(({ textContent }) => textContent);
/**
 * Has all that tappable options need: a question with an option, and a sessionId. Of the two chips
 * only the first passes the night school filter.
 */
const asking: ConsultTurnPayload = {
  phase: "clarify",
  sessionId: "cs_1",
  ack: "记下了。",
  question: {
    id: "q_1",
    slotKey: "since",
    label: "",
    prompt: "多久了？",
    type: "single",
    options: [{ id: "a", label: "两周" }],
  },
  followUpChips: ["再说说", "去夜校看看"],
};

it("shows no case any more on a screen that was left open for a day", async () => {
  // Set before the session is made and the hook mounted, so the creation time and the hook's
  // timers run on the same fake clock.
  vi.useFakeTimers({ now: new Date("2026-06-08T22:00:00+08:00") });
  await saveConsultSession(createConsultSession("总是早醒"));
  const { result } = renderHook(() => useConsultSession());
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(result.current.isActive).toBe(true);
  // Nothing renders the hook again from outside, so it has to notice by itself that the day has
  // passed.
  await act(() => vi.advanceTimersByTimeAsync(DAY_MS + MINUTE_MS));
  expect(result.current.isActive).toBe(false);
  vi.useRealTimers();
});

it("offers the options of the open question only", () => {
  const onSelectOption = vi.fn();
  const { rerender } = render(<ConsultResultBubble payload={asking} onSelectOption={onSelectOption} />);
  fireEvent.click(screen.getByRole("button", { name: "两周" }));
  // The order is slot key, option id, label, question id, session id. All five are strings, so the
  // compiler would not notice a swap.
  expect(onSelectOption).toHaveBeenCalledWith("since", "a", "两周", "q_1", "cs_1");
  // The same reply as an older message would get it: the prompt stays, its option is gone, and the
  // remaining button is the chip.
  rerender(<ConsultResultBubble payload={asking} onSendChip={vi.fn()} />);
  expect(screen.getByText("多久了？")).toBeTruthy();
  expect(buttons()).toEqual(["再说说"]);
});

it("shows nothing beside a warning", () => {
  const safety = { title: "请先求助", bullets: ["请联系身边的人。"] };
  // Question, chips and both handlers are all given, so only the warning can be what hides them.
  render(<ConsultResultBubble payload={{ ...asking, safety }} onSelectOption={vi.fn()} onSendChip={vi.fn()} />);
  // The alert's own text is the title alone; the bullet is found as a separate element.
  expect(screen.getByRole("alert").textContent).toBe("请先求助");
  screen.getByText("请联系身边的人。");
  expect([screen.queryByText("多久了？"), buttons()]).toEqual([null, []]);
});

it("leaves out an analysis, a plan and advice that say nothing", () => {
  // Analysis and plan are present but hold only a blank, empty lists and a lone ".", so a plain
  // check for presence would fail here.
  const analysis = { summary: " ", mechanisms: [] };
  const plan = { tonight: [], thisWeek: [], whenToSeekCare: { department: ".", when: "" } };
  const { container } = render(<ConsultResultBubble payload={{ phase: "formulate", analysis, plan }} />);
  expect(container.textContent).toBe("");
});

it("opens the summary that it was asked for, and leads back over the list", async () => {
  const summary: ConsultSummary = {
    id: "summary_cs_1",
    sessionId: "cs_1",
    topicLabel: "早醒",
    heardSummary: "凌晨三点醒",
    mechanisms: [{ title: "压力", detail: "", confidence: "possible" }],
    planTonight: ["睡前写下明天的事"],
    planThisWeek: [],
    collectedSlots: [],
    closedAt: "2026-05-01T15:05:00.000Z",
  };
  await saveConsultSummary(summary);
  const onClose = vi.fn();
  const onStartConsult = vi.fn();
  const page = { onClose, onStartConsult, visible: true };
  render(<ConsultHistoryScreen {...page} sessionId="cs_1" />);
  // The list cards draw no mechanisms, so this text proves that the detail was opened at once.
  expect(screen.getByText("待确认")).toBeTruthy();
  // 15:05 UTC is 23:05 at UTC+8. The time is formatted by the local clock, so this holds only when
  // the tests run in that zone.
  expect(screen.getByText("5/1 23:05")).toBeTruthy();
  fireEvent.click(screen.getByRole("button", { name: "返回" }));
  // The line with this prefix belongs to a list card, which shows that going back led to the list
  // and did not close the screen.
  expect(screen.getByText("今晚：睡前写下明天的事")).toBeTruthy();
  fireEvent.click(screen.getByRole("button", { name: "开始新的专业咨询" }));
  expect([onClose, onStartConsult].map((action) => action.mock.calls.length)).toEqual([1, 1]);
  fireEvent.click(screen.getByRole("button", { name: "关闭" }));
  // The mocked onClose leaves visible at true, so the screen is still there after starting a
  // consultation, and the close button makes the second call.
  expect(onClose).toHaveBeenCalledTimes(2);
});
