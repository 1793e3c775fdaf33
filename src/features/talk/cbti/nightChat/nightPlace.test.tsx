// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { planModeFromState } from "@/features/user/planMode/planPolicy";
import { useNightPlace } from "./useNightPlace";

const RUNNING = planModeFromState({ plan: { status: "baseline", wakeAnchor: "07:00" } });
const ENDED = planModeFromState(null);
const store = vi.hoisted(() => ({ mode: {} as object, changed: new Set<() => void>() }));
vi.mock("@/features/mind/cbti/usePlanMode", () => ({ getPlanMode: () => store.mode }));
vi.mock("@/features/mind/cbti/store/planStore", () => ({
  getCbtiPlanScopeKey: () => "plan",
  subscribeCbti: (tell: () => void) => {
    store.changed.add(tell);
    return () => store.changed.delete(tell);
  },
}));

beforeEach(() => {
  store.mode = RUNNING;
  vi.useFakeTimers({ toFake: ["Date"] });
});
afterEach(() => void vi.useRealTimers());

/** The companion's tab at a time of the night, behind another one. */
function openTab(time: string) {
  vi.setSystemTime(new Date(`2026-06-09T${time}:00+08:00`));
  const { result, rerender } = renderHook((isSeen: boolean) => useNightPlace(isSeen), { initialProps: false });
  const at = (clock: string) => vi.setSystemTime(new Date(`2026-06-09T${clock}:00+08:00`));
  return {
    at,
    show: () => rerender(true),
    leave: () => rerender(false),
    do: (step: "stepAside" | "holdForCrisis") => act(() => result.current[step]()),
    tell: () => act(() => store.changed.forEach((tell) => void tell())),
    get conversation() {
      return result.current.conversation;
    },
  };
}

it("begins when the tab is seen, outlives a short absence, and begins anew after a long one", () => {
  const tab = openTab("03:00");
  expect(tab.conversation).toBeNull();
  tab.show();
  const first = tab.conversation;
  expect(first).toBeTruthy();
  tab.leave();
  tab.at("03:29");
  tab.show();
  expect(tab.conversation).toBe(first);
  act(() => phone.appState.set("background"));
  tab.at("04:00");
  act(() => phone.appState.set("active"));
  expect(tab.conversation).not.toBe(first);
});

it("lets somebody finish who talks with Velmo at bed time, or asked for a tool", () => {
  const tab = openTab("22:50");
  tab.show();
  tab.at("23:01");
  tab.tell();
  expect(tab.conversation).toBeNull();
  tab.leave();
  tab.show();
  expect(tab.conversation).toBeTruthy();
  tab.do("stepAside");
  expect(tab.conversation).toBeNull();
  tab.leave();
  tab.show();
  expect(tab.conversation).toBeTruthy();
});

it("stays with somebody in danger though his plan is over, until he leaves", () => {
  const tab = openTab("03:00");
  tab.show();
  const { conversation } = tab;
  tab.do("holdForCrisis");
  store.mode = ENDED;
  tab.tell();
  expect(tab.conversation).toBe(conversation);
  tab.leave();
  tab.show();
  expect(tab.conversation).toBeNull();
});
