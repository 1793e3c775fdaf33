// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { useShellNavigation } from "./useShellNavigation";

afterEach(cleanup);

const pressBack = () => act(() => phone.back());

it("leads back from a night to the list it was opened from, after the sheet that lies above it", () => {
  const setHistoryOpen = vi.fn();
  const { result, rerender } = renderHook((scopeKey: string) => useShellNavigation({ scopeKey, setHistoryOpen }), {
    initialProps: "anna:1",
  });
  act(() => result.current.setActiveTab("发现"));
  act(() => result.current.openNightAnalysis("2026-03-08", "history"));
  expect(result.current).toMatchObject({ activeTab: "报告", requestedNightDate: "2026-03-08" });

  const closeSheet = vi.fn(() => true);
  const release = phone.subscribeBack(closeSheet);
  rerender("anna:1");
  pressBack();
  expect(closeSheet).toHaveBeenCalledTimes(1);
  expect(result.current.activeTab).toBe("报告");
  release();

  pressBack();
  expect(result.current).toMatchObject({ activeTab: "发现", requestedNightDate: null });
  expect(setHistoryOpen).toHaveBeenLastCalledWith(true);
});

it("forgets the night of an account that is gone, and takes no back press for it", () => {
  const { result, rerender } = renderHook(
    (scopeKey: string) => useShellNavigation({ scopeKey, setHistoryOpen: () => {} }),
    { initialProps: "anna:1" },
  );
  act(() => result.current.openNightAnalysis("2026-03-08", "home"));
  rerender("ben:2");
  expect(result.current.requestedNightDate).toBeNull();
  const exits = phone.exits();
  pressBack();
  expect(phone.exits()).toBe(exits + 1);
});
