// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { useCompanionState } from "./useCompanionState";

/**
 * Vitest lifts `vi.mock` above the imports, so what its factory refers to must be lifted too. The
 * mock reads `isNew` at each call, which lets every case set it before rendering.
 */
const user = vi.hoisted(() => ({ isNew: false }));
vi.mock("@/features/mind/velmo/persona/grace", () => ({
  ensureCircadianGraceLoaded: async () => undefined,
  isCircadianGraceActive: () => user.isNew,
  subscribeCircadianGrace: () => () => undefined,
}));
afterEach(() => void vi.useRealTimers());

it.each([
  ["gets up at five", false, ["Velmo逐渐苏醒，准备今晚～"]],
  ["doesn't wake up in the middle of a talk with a new user", true, []],
])("%s", async (_name, isNew, toasts) => {
  user.isNew = isNew;
  vi.useFakeTimers({ now: new Date("2026-06-08T16:59:00+08:00") });
  const told: string[] = [];
  const { result } = renderHook(() => useCompanionState(null, true, true, (text) => told.push(text)));
  await act(() => vi.advanceTimersByTimeAsync(120_000));
  // The phase turns to rising in both cases, between 16:59 and 17:01. Grace holds back only the
  // entrance and the toast.
  expect([result.current.circadianState.phase, result.current.isRising, told]).toEqual(["rising", !isNew, toasts]);
});
