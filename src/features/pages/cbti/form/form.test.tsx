// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { ChoiceChips, CountStepper, HmStepper } from "./formControls";

vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));

// Runs even when a test fails halfway, so fake timers don't leak into the next one.
afterEach(() => void vi.useRealTimers());
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

// `back` and `on` are the times expected from one press each way, null where the step is refused.
// The value prop stays fixed, so both presses start from the same time. Midnight wraps, and an
// empty field without a time as placeholder starts at 23:00.
it.each<[string | null, Partial<Parameters<typeof HmStepper>[0]>, back: string | null, on: string | null]>([
  ["00:00", {}, "23:45", "00:15"],
  [null, {}, "22:45", "23:15"],
  [null, { placeholder: "07:00" }, "06:45", "07:15"],
  ["09:45", { min: "05:00", max: "10:00" }, "09:30", "10:00"],
  ["10:00", { min: "05:00", max: "10:00" }, "09:45", null],
  ["05:00", { min: "05:00", max: "10:00" }, null, "05:15"],
])("a time of %s moves a step", (value, props, back, on) => {
  const onChange = vi.fn();
  render(<HmStepper value={value} onChange={onChange} {...props} />);
  press("提前");
  press("推后");
  // Refused steps make no call at all, so the nulls are dropped before comparing.
  expect(onChange.mock.calls.flat()).toEqual([back, on].filter(Boolean));
});

it("takes the grey time at a tap", () => {
  const onChange = vi.fn();
  render(<HmStepper value={null} placeholder="23:00" onChange={onChange} />);
  press("未填，就是 23:00");
  expect(onChange).toHaveBeenCalledWith("23:00");
});

/**
 * Holding needs a parent that feeds the new time back; with a bare mock each step would start from
 * 23:00 again.
 */
function Alarm() {
  const [value, setValue] = useState<string | null>("23:00");
  return <HmStepper value={value} onChange={setValue} />;
}
const pass = (steps: number) => {
  // Each 100 ms gets its own act, so React renders between ticks and the next step starts from the
  // updated time.
  for (let step = 0; step < steps; step += 1) act(() => void vi.advanceTimersByTime(100));
};

it("runs on while it is held", () => {
  vi.useFakeTimers();
  render(<Alarm />);
  const later = screen.getByRole("button", { name: "推后" });
  fireEvent.mouseDown(later, { button: 0 });
  pass(12);
  const reached = screen.getByText(/^\d\d:\d\d$/).textContent ?? "";
  // Between 00:15 and 03:00 lie more than 5 and fewer than 16 quarter-hour steps from 23:00.
  // Comparing text works here because both bounds are past midnight.
  expect(reached > "00:15" && reached < "03:00").toBe(true);
  fireEvent.mouseUp(later, { button: 0 });
  // A browser sends a click after the button is released; it must not add another step, nor may
  // the run go on in the two seconds that follow.
  fireEvent.click(later);
  pass(20);
  expect(screen.getByText(reached)).toBeTruthy();
});

it("counts within its bounds, from nothing too", () => {
  const onChange = vi.fn();
  const count = (value: number | null) => <CountStepper value={value} max={2} onChange={onChange} />;
  const { rerender } = render(count(null));
  press("减少");
  press("增加");
  rerender(count(2));
  press("增加");
  // From null, less gives 0 and more gives 1. At the maximum the call is still made, with 2 again.
  expect(onChange.mock.calls.flat()).toEqual([0, 1, 2]);
});

it("knows the choice 0 from none", () => {
  const options = [0, 1].map((value) => ({ value, label: `${value} 分` }));
  const onChange = vi.fn();
  const chips = (value: number | null) => <ChoiceChips options={options} value={value} onChange={onChange} />;
  const { rerender } = render(chips(null));
  const pressed = () => screen.getAllByRole("button").map((chip) => chip.getAttribute("aria-pressed"));
  expect(pressed()).toEqual(["false", "false"]);
  // 0 must light its chip although it is falsy.
  rerender(chips(0));
  expect(pressed()).toEqual(["true", "false"]);
  press("0 分");
  // The number comes back, not the text "0" that the chip group works with.
  expect(onChange).toHaveBeenCalledWith(0);
});
