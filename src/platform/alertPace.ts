import type { AlertButton, ShowAlert } from "./alert.types";

/** Nothing in the app can guard a system's dialog: it comes once the second half of a double tap is over. */
const AFTER_TAP_MS = 300;
const CLOSE: AlertButton = { text: "好" };

let movedAt = Number.NEGATIVE_INFINITY;

/** When a dialog was last asked for or answered: who taps soon after that means nothing that lies there. */
export const dialogMovedAt = (): number => movedAt;

/** Without buttons a dialog has one that closes it. */
export const askAfterTap =
  (show: ShowAlert): ShowAlert =>
  (title, message, buttons = []) => {
    const answers = (buttons.length ? buttons : [CLOSE]).map((button) => ({
      ...button,
      onPress() {
        button.onPress?.();
        movedAt = Date.now();
      },
    }));
    movedAt = Date.now();
    setTimeout(show, AFTER_TAP_MS, title, message, answers);
  };
