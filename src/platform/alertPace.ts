import type { AlertButton, ShowAlert } from "./alert.types";

/** Nobody sees something new and means to press it sooner. */
export const UNSEEN_MS = 400;
const CLOSE: AlertButton = { text: "好" };

let movedAt = Number.NEGATIVE_INFINITY;

/** When a dialog was last asked for or answered: who taps soon after that means nothing that lies there. */
export const dialogMovedAt = (): number => movedAt;

let timer: ReturnType<typeof setTimeout> | undefined;
/** The dialog that is about to come. */
let next: (() => void) | undefined;

/** Nothing in the app can guard a system's dialog: it comes once nobody is tapping. */
function showSoon(dialog: () => void): void {
  next = dialog;
  clearTimeout(timer);
  timer = setTimeout(() => {
    next = undefined;
    dialog();
  }, UNSEEN_MS);
}

/** Who taps on and on means nothing that comes meanwhile: the next dialog waits until he has stopped. */
export function noteTap(): void {
  const at = Date.now();
  if (next || Math.abs(at - movedAt) < UNSEEN_MS) movedAt = at;
  if (next) showSoon(next);
}

/**
 * Shows one dialog after the other, in the order in which they were asked for; without buttons a dialog has one that closes it.
 * `longestMs`: so long the others wait for an answer, where one may never come.
 */
export function askInTurn(show: ShowAlert, longestMs?: number): ShowAlert {
  /** The first one is on the screen, or about to come. */
  const dialogs: { (): void; asks: string }[] = [];
  function showFirst() {
    movedAt = Date.now();
    const [first] = dialogs;
    if (first) showSoon(first);
  }
  function end(dialog: () => void) {
    if (dialogs[0] !== dialog) return;
    dialogs.shift();
    showFirst();
  }
  return (title, message, buttons = []) => {
    const asks = `${title}\n${message}`;
    if (dialogs.some((other) => other.asks === asks)) {
      // Both taps of a double one may ask, where the app has to look something up first. One answer is enough.
      const no = buttons.find(({ style }) => style === "cancel") ?? (buttons.length === 1 ? buttons[0] : undefined);
      no?.onPress?.();
      return;
    }
    const answers = (buttons.length ? buttons : [CLOSE]).map((button) => ({
      ...button,
      onPress() {
        end(dialog);
        button.onPress?.();
        movedAt = Date.now();
      },
    }));
    function dialog() {
      show(title, message, answers);
      if (longestMs) setTimeout(end, longestMs, dialog);
    }
    dialog.asks = asks;
    dialogs.push(dialog);
    if (dialogs.length === 1) showFirst();
  };
}
