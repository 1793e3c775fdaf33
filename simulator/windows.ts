/** One of the phone's windows: the app's own, or one that lies in another. */
export interface PhoneWindow {
  /** The window that lies in this one. */
  above: PhoneWindow | null;
  isMoving: boolean;
}

const MOVE_MS = 300;

/** How an iPhone shows windows. What it can't do it doesn't do, without any error: the app must see to it. */
export function createWindows() {
  const newWindow = (): PhoneWindow => ({ above: null, isMoving: false });
  const move = (window: PhoneWindow, onEnd: () => void) => {
    window.isMoving = true;
    setTimeout(() => {
      window.isMoving = false;
      onEnd();
    }, MOVE_MS);
  };
  return {
    /** The windows are an iPhone's; else they are an Android phone's, which take any order. */
    areIPhones: globalThis.localStorage?.getItem("phoneWindows") === "iPhone",
    /** What was asked for and not done. */
    refusals: [] as string[],
    app: newWindow(),
    newWindow,
    show(window: PhoneWindow, on: PhoneWindow, onShow: () => void): boolean {
      if (on.above || on.isMoving) {
        this.refusals.push(on.above ? "a second window in one place" : "a window on one that moves");
        return false;
      }
      on.above = window;
      move(window, onShow);
      return true;
    },
    hide(window: PhoneWindow, on: PhoneWindow, onGone: () => void): void {
      if (on.above !== window) return;
      if (window.above || window.isMoving) {
        this.refusals.push(window.above ? "to close a window under another" : "to close a window that moves");
        return;
      }
      move(window, () => {
        on.above = null;
        onGone();
      });
    },
  };
}
