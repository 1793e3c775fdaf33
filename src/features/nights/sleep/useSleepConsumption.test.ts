// @vitest-environment jsdom
import { act, renderHook, waitFor } from "@testing-library/react";
import { useEffect } from "react";
import { expect, it, vi } from "vitest";
import { closeSleepInsightScope, openSleepInsightScope } from "@/features/user/account/insightScope";
import { notifySleepDataUpdated } from "./sleepRecords";
import { useSleepConsumption } from "./useSleepConsumption";

it("draws its screen again only for another night", async () => {
  // The hook's effect returns at once while no scope is open, so without this `ready` would stay
  // false and the wait below would fail.
  openSleepInsightScope("guest:a", closeSleepInsightScope());
  const draw = vi.fn();
  const { result, rerender } = renderHook(
    ({ nightDate }: { nightDate?: string }) => {
      // Without a dependency list the effect runs after each commit, so `draw` counts drawings.
      useEffect(() => draw());
      return useSleepConsumption(true, nightDate);
    },
    { initialProps: {} },
  );
  await waitFor(() => expect(result.current.ready).toBe(true));
  // Forgets the drawings made up to `ready`, so that just those caused by the reload and the
  // notice are counted.
  draw.mockClear();
  await act(() => result.current.reload());
  act(notifySleepDataUpdated);
  expect(draw).not.toHaveBeenCalled();
  rerender({ nightDate: "2026-06-09" });
  await waitFor(() => expect(result.current).toMatchObject({ ready: true, targetNightDate: "2026-06-09" }));
});
