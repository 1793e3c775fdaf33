// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { logAdviceAnalytics } from "@/features/mind/insights/adviceAnalytics";
import { useSleepInsightImpressions } from "./useSleepInsightImpressions";

// The spy is never cleared, so the lists expected below grow through the whole test.
vi.mock("@/features/mind/insights/adviceAnalytics", () => ({ logAdviceAnalytics: vi.fn() }));

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/**
 * The cast widens session so that a later rerender may pass null.
 */
const start = {
  enabled: true,
  session: "user:anna:1" as string | null,
  analysis: { revision: "a1", coarseState: "complete" },
  advice: { revision: "b1", coarseState: "ready" },
};
const layout = (y: number, height: number) => ({ nativeEvent: { layout: { y, height } } }) as never;
const scroll = (y: number) => ({ nativeEvent: { contentOffset: { y }, layoutMeasurement: { height: 600 } } }) as never;

it("counts a card that was half seen for a second, and each of its states once", () => {
  const { result, rerender, unmount } = renderHook(useSleepInsightImpressions, { initialProps: start });
  const view = result.current;
  // Keeps the card's part of the event name: analysis_card_impression becomes analysis.
  const seen = () => vi.mocked(logAdviceAnalytics).mock.calls.map(([{ name }]) => name.split("_")[0]);
  const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms));

  // The viewport ends at 600 and the first card spans 401 to 801, so 199 of its 400 are visible,
  // one short of half.
  view.onViewportLayout(layout(0, 600));
  view.onCardLayout("analysis", layout(401, 400));
  view.onCardLayout("advice", layout(900, 400));
  pass(2000);
  expect(seen()).toEqual([]);

  // One step of scrolling makes it exactly half, but leaving after 999 ms throws that time away.
  view.onScroll(scroll(1));
  pass(999);
  view.onScroll(scroll(0));
  pass(2000);
  expect(seen()).toEqual([]);
  view.onScroll(scroll(1));
  pass(999);
  // Going to the background also drops the time gathered, so a full second is needed after the
  // return.
  act(() => phone.appState.set("background"));
  pass(2000);
  act(() => phone.appState.set("active"));
  pass(1000);
  expect(seen()).toEqual(["analysis"]);
  expect(logAdviceAnalytics).toHaveBeenCalledWith({
    name: "analysis_card_impression",
    origin: "home",
    coarseState: "complete",
  });

  // The view now spans 700 to 1300 and holds the whole advice card.
  view.onScroll(scroll(700));
  pass(1000);
  expect(seen()).toEqual(["analysis", "advice"]);
  // A new revision counts again without any scrolling, though its coarse state is the same.
  rerender({ ...start, advice: { revision: "b2", coarseState: "ready" } });
  pass(1000);
  expect(seen()).toEqual(["analysis", "advice", "advice"]);
  rerender({ ...start, session: null });
  rerender({ ...start, enabled: false, session: "user:ben:1" });
  pass(2000);
  rerender({ ...start, session: "user:ben:1" });
  // At 1200 just 100 of the advice card's 400 remain, too little for the new session to count it.
  view.onScroll(scroll(1200));
  pass(1000);
  expect(seen()).toHaveLength(3);
  // The card is in view again, but unmounting must cancel the wait.
  view.onScroll(scroll(900));
  unmount();
  pass(2000);
  expect(seen()).toHaveLength(3);
});
