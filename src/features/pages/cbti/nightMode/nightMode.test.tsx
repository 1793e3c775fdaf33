// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { fireEvent, render, screen, waitFor } from "@testing-library/react";
import { SafeAreaInsetsContext } from "react-native-safe-area-context";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { fetchCbtiNightStatus } from "@/features/mind/cbti/api/cbtiClient";
import { recordCbtiNightEvent } from "@/features/mind/cbti/store/outbox";
import type { CbtiNightStatus } from "@/features/mind/cbti/types";
import { PLAN_MODE_OFF, type PlanMode } from "@/features/user/planMode/planPolicy";
import CbtiNightMode from "./CbtiNightMode";

/**
 * Hoisted because `vi.mock` is lifted above the imports, and its factory needs this object. Null
 * stands for the mode without a plan.
 */
const plan = vi.hoisted(() => ({ mode: null as PlanMode | null }));
// Only the mode is made up; the rule for the night window is the real one. The mode is read at
// each call, so a test can change it at any time.
vi.mock("@/features/mind/cbti/usePlanMode", async () => {
  const policy = await import("@/features/user/planMode/planPolicy");
  return { isInNightWindow: policy.isInNightWindow, getPlanMode: () => plan.mode ?? policy.PLAN_MODE_OFF };
});

vi.mock("@/features/mind/cbti/api/cbtiClient", () => ({ fetchCbtiNightStatus: vi.fn() }));
vi.mock("@/features/mind/cbti/store/outbox", () => ({ recordCbtiNightEvent: vi.fn() }));

/**
 * A fresh mattress with somebody in it, unless told otherwise. The change is laid over the top
 * level: a given `source` replaces the whole one.
 */
const seen = (change: Partial<CbtiNightStatus> = {}) => {
  const status = { state: "in_bed", userOutByButton: false, source: { fresh: true, tier: "mattress" }, ...change };
  vi.mocked(fetchCbtiNightStatus).mockResolvedValue({ ok: true, data: { status: status as CbtiNightStatus } });
};
const close = vi.fn();
const view = (visible = true, startBreathing = false) => (
  <SafeAreaInsetsContext value={{ top: 0, bottom: 0, left: 0, right: 0 }}>
    <CbtiNightMode visible={visible} startBreathing={startBreathing} onClose={close} onOpenChat={vi.fn()} />
  </SafeAreaInsetsContext>
);
/**
 * Takes day and time in June 2026, at a fixed offset: "09T03:00" becomes
 * 2026-06-09T03:00:00+08:00.
 */
const at = (time: string) => vi.setSystemTime(new Date(`2026-06-${time}:00+08:00`));
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

beforeEach(() => {
  // Only the date is faked. Real timers keep `waitFor` and `findByText` working.
  vi.useFakeTimers({ toFake: ["Date"] });
  at("09T03:00");
  seen();
});
afterEach(() => {
  vi.useRealTimers();
  // Clears the recorded calls, as `close` and the mocks are shared by all tests.
  vi.clearAllMocks();
  plan.mode = null;
});

// Each row gives what the server answers, then the title and the line expected. In the third the
// state still says "in_bed", but the button counts for more, so the advice to somebody lying awake
// is gone.
it.each([
  ["somebody in bed", {}, /^睡不着/, /^看起来你还躺着/],
  ["somebody up", { state: "out_of_bed" }, /^困了再回去$/, null],
  ["a button that said so", { userOutByButton: true }, /^困了再回去$/, null],
  ["a bed out of reach", { source: { fresh: false, tier: "mattress" } }, /^睡不着/, /^床边设备这会儿没连上/],
  ["no bed", { state: "unknown", source: null }, /^睡不着/, null],
] as const)("tells what it knows of %s", async (_who, status, title, line) => {
  seen(status);
  render(view());
  // The title may start as for somebody in bed, so the test waits for the answer to arrive.
  await waitFor(() => expect(screen.getByRole("heading").textContent).toMatch(title));
  if (line) expect((await screen.findByText(line)).isConnected).toBe(true);
  else expect(screen.queryByText(/躺着|没连上/)).toBeNull();
});

it("records each press, and begins the next night anew", async () => {
  const { rerender } = render(view(true, true));
  expect(screen.getByText("吸气").isConnected).toBe(true);
  press("我起来了");
  press("我起来了");
  expect(screen.getByRole("heading").textContent).toBe("困了再回去");
  expect(screen.getByText(/^这一步做对了/).isConnected).toBe(true);
  // Closed and opened again within one night, the screen keeps what the last press said, while the
  // breathing guide follows the new `startBreathing`.
  rerender(view(false));
  rerender(view());
  expect(screen.queryByText("吸气")).toBeNull();
  expect(screen.getByText(/^这一步做对了/).isConnected).toBe(true);
  rerender(view(false));
  // A day later the sleep night has another date, and the view starts empty.
  at("10T03:00");
  rerender(view());
  expect(screen.queryByText(/^这一步做对了/)).toBeNull();
  // Cuts the date down to its day: "2026-06-09" becomes "09".
  const told = vi.mocked(recordCbtiNightEvent).mock.calls.map(([kind, night]) => `${kind} ${night.slice(8)}`);
  // Two presses give two events, with no merging, and each of the three openings gives one of its
  // own.
  expect(told).toEqual([
    "app_foreground 09",
    ...Array(2).fill("leave_bed 09"),
    "app_foreground 09",
    "app_foreground 10",
  ]);
});

it("counts no press before the night, and ends with it", async () => {
  plan.mode = { ...PLAN_MODE_OFF, level: "on", nightWindow: { start: "22:00", end: "07:00" } };
  // Two hours before the window opens the screen is only being tried: the press is taken, but just
  // the opening is recorded.
  at("09T20:00");
  const { rerender } = render(view());
  press("我起来了");
  expect(vi.mocked(recordCbtiNightEvent).mock.calls.map(([kind]) => kind)).toEqual(["app_foreground"]);
  rerender(view(false));
  // Opened at 06:59, still inside the window, so the watch knows it has seen the night. Without
  // that it would not close the screen later.
  at("10T06:59");
  rerender(view());
  // Coming back to the foreground makes the watch look at once, instead of at its next turn.
  phone.appState.set("background");
  phone.appState.set("active");
  expect(close).not.toHaveBeenCalled();
  phone.appState.set("background");
  // Now the window is past, and the next look ends the night with a single call.
  at("10T07:35");
  phone.appState.set("active");
  expect(close).toHaveBeenCalledOnce();
});

it("believes a press more than what was asked of the bed before it", async () => {
  // The promise runs its function at once, so `answer` is the real resolver before anything calls
  // it.
  let answer: (status: unknown) => void = () => undefined;
  const asked = new Promise((resolve) => {
    answer = resolve;
  });
  vi.mocked(fetchCbtiNightStatus).mockReturnValue(asked as ReturnType<typeof fetchCbtiNightStatus>);
  render(view());
  press("我起来了");
  // Taken at its word, this answer would put the user back in bed. It was asked for before the
  // press, so the watch drops it.
  answer({ ok: true, data: { status: { state: "in_bed", userOutByButton: false, source: null } } });
  await asked;
  await waitFor(() => expect(screen.getByRole("heading").textContent).toBe("困了再回去"));
});
