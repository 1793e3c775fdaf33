// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, renderHook } from "@testing-library/react";
import { beforeEach, expect, it, vi } from "vitest";
import { closeSleepInsightScope, openSleepInsightScope } from "@/features/user/account/insightScope";
import { openPage } from "@/ui";
import { placeTabs, showTab, useTabs } from "./tabs";

// Once for the whole file, since the pages are registered for the module and not for a test.
// `openPage` leads nowhere without it.
placeTabs();
beforeEach(() => openSleepInsightScope("user:anna", closeSleepInsightScope()));

const pressBack = () => act(() => phone.back());

it("leads back from a night to the list it was opened from, after the sheet that lies above it", () => {
  const onReturn = vi.fn();
  const { result } = renderHook(useTabs);
  act(() => showTab("discover"));
  act(() => openPage("report", { nightDate: "2026-03-08", onReturn }));
  expect(result.current).toMatchObject({ tab: "report", told: { report: { nightDate: "2026-03-08" } } });

  const closeSheet = vi.fn(() => true);
  // Subscribed after the hook's own handler, so it is asked first. Its `true` takes the press, and
  // the report has to stay until the sheet is released.
  const release = phone.subscribeBack(closeSheet);
  pressBack();
  expect(closeSheet).toHaveBeenCalledTimes(1);
  expect(result.current.tab).toBe("report");
  release();

  pressBack();
  expect(result.current).toMatchObject({ tab: "discover", told: { report: undefined } });
  expect(onReturn).toHaveBeenCalledTimes(1);
});

it("forgets the night of an account that is gone, and takes no back press for it", () => {
  const { result } = renderHook(useTabs);
  act(() => openPage("report", { nightDate: "2026-03-08" }));
  act(() => openSleepInsightScope("user:ben", closeSleepInsightScope()));
  expect(result.current.told.report).toBeUndefined();
  // Forgetting the night also drops where it was asked for, so the hook no longer listens for
  // back, though the report is still the shown tab. The press then falls through and leaves the
  // app.
  const exits = phone.exits();
  pressBack();
  expect(phone.exits()).toBe(exits + 1);
});

it("tells a tab what it is opened for, and lets the next account begin on the first", () => {
  const { result, unmount } = renderHook(useTabs);
  act(() => openPage("shop", { productId: "tea" }));
  expect(result.current).toEqual({ tab: "shop", told: { shop: { productId: "tea" } } });
  // The tabs live in the module and not in the hook. Unmounting resets them, which the second hook
  // shows by starting on home.
  unmount();
  expect(renderHook(useTabs).result.current).toEqual({ tab: "home", told: {} });
});
