// @vitest-environment jsdom
import { act, cleanup, fireEvent, render } from "@testing-library/react";
import { Text } from "react-native";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { pressedPlaceProps } from "@/platform/pressedPlace";
import { AppModal } from "./AppModal";
import { AppSheet } from "./AppSheet";

// As on a phone: there each touch passes through the view around the app.
vi.mock("@/platform/pressedPlace", () => vi.importActual("../platform/pressedPlace.ts"));
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));

beforeEach(() => void vi.useFakeTimers());
// The timer that ends a cover outlives the unmounted app. It must run while the clock is still the
// fake one, or its cover would reach into the next test.
afterEach(() => {
  cleanup();
  vi.runAllTimers();
  vi.useRealTimers();
});

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
/** Whether the touch reaches what lies there. */
const touch = (pageX: number, pageY: number) =>
  !pressedPlaceProps.onStartShouldSetResponderCapture?.({ nativeEvent: { pageX, pageY } } as never);

/**
 * `sheet` is the page shown, and undefined means closed; page 0 is an open sheet.
 */
interface Shown {
  sheet?: number;
  help?: boolean;
}
const App = ({ sheet, help = false }: Shown) => (
  <>
    <AppSheet visible={sheet !== undefined} page={sheet} onClose={() => {}}>
      <Text>{sheet}</Text>
    </AppSheet>
    <AppModal visible={help} isGrave onRequestClose={() => {}} />
  </>
);

// The last column says whether a second tap at the same place gets through.
it.each<[string, Shown, Shown, boolean]>([
  ["a sheet that opens", {}, { sheet: 0 }, false],
  ["a sheet's next page", { sheet: 0 }, { sheet: 1 }, false],
  ["what lies beneath a sheet that closes", { sheet: 0 }, {}, false],
  ["a button that stays", { sheet: 0 }, { sheet: 0 }, true],
  ["help, whatever closes beneath it", { sheet: 0 }, { help: true }, true],
])("a double tap's second half and %s", async (_, before, after, isHeeded) => {
  const { rerender } = render(<App {...before} />);
  // Long enough for the cover from the sheet's own opening to end, so that the first tap counts.
  await pass(1000);
  expect(touch(200, 700)).toBe(true);
  rerender(<App {...after} />);
  // Still within the 400 ms for which the pressed place is covered.
  await pass(300);
  // Ten points off is still the same place, a hundred points off is another one. The near touch is
  // tried twice, since one held back must not use up the cover.
  expect([touch(210, 690), touch(210, 690), touch(200, 600)]).toEqual([isHeeded, isHeeded, true]);
  // Now 500 ms after the change, when the cover is gone.
  await pass(200);
  expect(touch(210, 690)).toBe(true);
});

it("a sheet that has just come isn't put away by a tap beside it", async () => {
  const onClose = vi.fn();
  render(<AppSheet visible title="睡前" onClose={onClose} />);
  const shade = document.querySelector('[aria-hidden="true"]') as Element;
  const tap = () => {
    fireEvent.mouseDown(shade, { buttons: 1 });
    fireEvent.mouseUp(shade);
  };
  // Short of the 600 ms a sheet needs to settle; the next wait brings it to 700.
  await pass(500);
  tap();
  expect(onClose).not.toHaveBeenCalled();
  await pass(200);
  tap();
  expect(onClose).toHaveBeenCalledOnce();
});
