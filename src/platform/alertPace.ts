import type { AlertButton, ShowAlert } from "./alert.types";

/** Nothing in the app can guard a system's dialog: it comes once the second half of a double tap is over. */
const AFTER_TAP_MS = 300;
const CLOSE: AlertButton = { text: "好" };

let movedAt = Number.NEGATIVE_INFINITY;

/** When a dialog was last asked for or answered: who taps soon after that means nothing that lies there. */
export const dialogMovedAt = (): number => movedAt;

/**
 * Shows one dialog after the other, in the order in which they were asked for; without buttons a dialog has one that closes it.
 * `longestMs`: so long the others wait for an answer, where one may never come.
 */
export function askInTurn(show: ShowAlert, longestMs?: number): ShowAlert {
  /** The first one is on the screen, or about to come. */
  const dialogs: (() => void)[] = [];
  function showFirst() {
    movedAt = Date.now();
    const [first] = dialogs;
    if (first) setTimeout(first, AFTER_TAP_MS);
  }
  function end(dialog: () => void) {
    if (dialogs[0] !== dialog) return;
    dialogs.shift();
    showFirst();
  }
  return (title, message, buttons = []) => {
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
    dialogs.push(dialog);
    if (dialogs.length === 1) showFirst();
  };
}
