import { createContext, useContext, useLayoutEffect, useRef } from "react";
import { useScreenShown } from "./screenShown";

/** Two taps of one finger lie closer together than two buttons. */
const REACH = 32;
/** Nobody sees something new and means to press it sooner. */
const UNSEEN_MS = 400;

/** What somebody presses: a button is another one once it means something else. */
interface Target {
  since: number;
}

/** Where a press fell. The keyboard and a screen reader press without a place. */
interface PressEvent {
  nativeEvent: { pageX?: number; pageY?: number; detail?: unknown };
}

let last: { target: Target | null; x: number; y: number; at: number } | undefined;

function placeOf({ nativeEvent: { pageX: x, pageY: y, detail } }: PressEvent): { x: number; y: number } | null {
  // A browser's click without a pointer says so by its count.
  return x === undefined || y === undefined || detail === 0 ? null : { x, y };
}

function takesPress(target: Target | null, event: PressEvent): boolean {
  const place = placeOf(event);
  if (!place) return true;
  const now = Date.now();
  const isSecondHalf =
    last !== undefined &&
    last.target !== target &&
    Math.abs(place.x - last.x) <= REACH &&
    Math.abs(place.y - last.y) <= REACH &&
    (now - last.at < UNSEEN_MS || now - (target?.since ?? 0) < UNSEEN_MS);
  if (!isSecondHalf) last = { target, ...place, at: now };
  return !isSecondHalf;
}

/** Names the page that a sheet or a flow shows: a button that stays while it changes means something else. */
export const PressedPageContext = createContext<unknown>(undefined);

/**
 * Tells of each press whether it is meant. The second half of a double tap falls on what has just come to the same place, and
 * isn't; `meaning` says what the button does, where it stays and does something else. Nor is a press on a window that goes.
 */
export function useTakesPress(meaning?: string): (event: PressEvent) => boolean {
  const page = useContext(PressedPageContext);
  const isShown = useScreenShown();
  const target = useRef<Target>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: they make it another one
  useLayoutEffect(() => {
    target.current = { since: Date.now() };
  }, [meaning, page, isShown]);
  return (event) => isShown && takesPress(target.current, event);
}
