// @vitest-environment jsdom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { StepButton } from "./StepButton";

const END = 3;
// Gives the real clock back even when a test fails midway, so that fake time can't leak into the
// next one.
afterEach(() => void vi.useRealTimers());

/**
 * Counts up to `END`, where the step button is disabled. The second button carries the count as
 * its name and sets it back to 0, which enables stepping again.
 */
function Airbag() {
  const [value, setValue] = useState(0);
  return (
    <>
      <StepButton label="增加" disabled={value >= END} onStep={() => setValue(value + 1)} />
      <button type="button" onClick={() => setValue(0)}>
        {value}
      </button>
    </>
  );
}
/**
 * Passes 2000 ms in ticks of 100, each in its own `act`, so that React can render and run effects
 * in between.
 */
const pass = () => {
  for (let step = 0; step < 20; step += 1) act(() => void vi.advanceTimersByTime(100));
};

it("stops at the end, and doesn't run on by itself once it can again", () => {
  vi.useFakeTimers();
  render(<Airbag />);
  const more = screen.getByRole("button", { name: "增加" });
  fireEvent.mouseDown(more, { button: 0 });
  pass();
  fireEvent.mouseUp(more, { button: 0 });
  // Finding the button by the name "3" already shows that the long hold stopped at the end.
  fireEvent.click(screen.getByRole("button", { name: String(END) }));
  pass();
  expect(screen.getByRole("button", { name: "0" })).toBeTruthy();
});
