// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createStoredState } from "@/core/storedState";
import { localClock } from "@/core/time";
import { kv } from "@/platform/kv";
import { useLive } from "./useLive";

const store = createStoredState<string>({ key: "x", storage: kv, follows: "phone", empty: () => "", decode: String });

// Half past 23:58 leaves 90 seconds to midnight: 89,999 ms still fall on the old date, and the one
// after them begins 2026-06-10.
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-06-09T23:58:30+08:00") }));
afterEach(() => void vi.useRealTimers());

it("follows midnight, every store and the app's return, with one clock for all, and draws nothing in vain", async () => {
  const draw = vi.fn();
  const pages = [1, 2].map(() => renderHook(() => draw(useLive(() => `${localClock().date} ${store.get()}`))));
  // Two hooks are mounted but share one timer, as only the first follower makes useLive listen.
  expect(vi.getTimerCount()).toBe(1);
  // Forgets earlier draws first, so what it returns was drawn because of this piece of news alone.
  const drawn = async (news: () => unknown) => {
    draw.mockClear();
    await act(async () => void (await news()));
    return draw.mock.calls.map(([text]) => text);
  };
  expect(await drawn(() => vi.advanceTimersByTime(89_999))).toEqual([]);
  expect(await drawn(() => vi.advanceTimersByTime(1))).toEqual(["2026-06-10 ", "2026-06-10 "]);
  expect(await drawn(() => store.change(() => "a"))).toEqual(["2026-06-10 a", "2026-06-10 a"]);
  // On a phone asleep in somebody's pocket no clock runs.
  phone.appState.set("background");
  // This sets the clock without firing timers, so the new date can only show through the app state
  // that follows.
  vi.setSystemTime(new Date("2026-06-12T07:00+08:00"));
  expect(await drawn(() => phone.appState.set("active"))).toEqual(["2026-06-12 a", "2026-06-12 a"]);
  for (const { unmount } of pages) unmount();
  // The last page to leave ends the shared listening, and its timer with it.
  expect(vi.getTimerCount()).toBe(0);
});
