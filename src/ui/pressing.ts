import { createContext, useContext, useLayoutEffect, useRef, useState } from "react";
import { dialogMovedAt, UNSEEN_MS } from "@/platform/alertPace";

/** Two taps of one finger lie closer together than two buttons. */
const REACH = 32;
/** A double tap is faster than "next, next, next". */
const DOUBLE_TAP_MS = 250;

/** What somebody presses: a button is another one once it means something else. */
interface Target {
  /** The same as long as it is drawn, whatever it means. */
  button: object;
  meaning: string | undefined;
  cameAt: number;
  wentAt?: number;
}

interface Press {
  target: Target;
  x: number;
  y: number;
  at: number;
  /** When the finger was there: a busy page hears of it later. */
  tappedAt: number;
}

/** A press as phones and browsers tell it. */
export interface PressEvent {
  timeStamp: number;
  nativeEvent: { pageX?: number; pageY?: number; detail?: unknown };
}

let last: Press | undefined;

/** The phone's clock may have been set back meanwhile. */
const isSoon = (earlier: number, later: number): boolean => Math.abs(later - earlier) < UNSEEN_MS;

function isSecondHalf({ target, x, y, at, tappedAt }: Press): boolean {
  if (!last || last.target === target) return false;
  if (Math.abs(x - last.x) > REACH || Math.abs(y - last.y) > REACH) return false;
  // Either it came over what was pressed, or it lay there before and what was pressed is gone.
  const cameAt = target.cameAt > last.at ? target.cameAt : last.target.wentAt;
  return isSoon(last.tappedAt, tappedAt) || (cameAt !== undefined && isSoon(cameAt, at));
}

/**
 * Page after page is turned by one button, whose words stay: each may be turned once it was seen, however long that goes on.
 * Another button with the same words is the next row's, which nobody has meant yet.
 */
const isOnward = ({ target, tappedAt }: Press, before: Press): boolean =>
  target.button === before.target.button &&
  target.meaning === before.target.meaning &&
  Math.abs(tappedAt - before.tappedAt) > DOUBLE_TAP_MS;

function takesPress(target: Target, { timeStamp, nativeEvent: { pageX: x, pageY: y, detail } }: PressEvent): boolean {
  // The keyboard and a screen reader press without a place; a browser's click says so by its count.
  if (x === undefined || y === undefined || detail === 0) return true;
  const press: Press = { target, x, y, at: Date.now(), tappedAt: timeStamp };
  if (isSoon(dialogMovedAt(), press.at)) return false;
  const isMeant = !isSecondHalf(press);
  if (isMeant) last = press;
  // Who goes on tapping still means what he saw first.
  else if (last && !isOnward(press, last)) last.tappedAt = timeStamp;
  return isMeant;
}

/** What was pressed is out of sight, though it stays: another of the shell's screens is shown. */
export function notePressedGone(): void {
  if (last) last.target.wentAt = Date.now();
}

/** False in a window on its way out. */
export const WindowStandsContext = createContext(true);

/** Names the page that a window or a flow shows: a button that stays while it changes means something else. */
export const PressedPageContext = createContext<unknown>(undefined);

/**
 * Tells of each press whether it is meant. The second half of a double tap falls on what has just come to the same place, and
 * isn't; `meaning` says what the button does, where it stays and does something else. Nor is a press on a window that goes.
 */
export function useTakesPress(meaning?: string): (event: PressEvent) => boolean {
  const page = useContext(PressedPageContext);
  const stands = useContext(WindowStandsContext);
  const [button] = useState(() => ({}));
  const shown = useRef<Target>({ button, meaning, cameAt: 0 });
  // biome-ignore lint/correctness/useExhaustiveDependencies: they make it another one
  useLayoutEffect(() => {
    const target: Target = { button, meaning, cameAt: Date.now() };
    shown.current = target;
    return () => {
      target.wentAt = Date.now();
    };
  }, [button, meaning, page, stands]);
  return (event) => stands && takesPress(shown.current, event);
}
