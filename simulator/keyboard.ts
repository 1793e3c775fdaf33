import { createEmitter } from "@/core/emitter";
import type { KeyboardPlace } from "@/platform/keyboardPlace";

/** Stands under the keyboard, and an Android phone doesn't count it in. */
const SYSTEM_BAR = 48;

/** Lies over the app as a phone's does: what is under it can be neither seen nor touched. */
export function createKeyboard() {
  const places = createEmitter<[KeyboardPlace | null]>();
  let drawn: HTMLElement | undefined;
  function hide() {
    if (!drawn) return;
    drawn.remove();
    drawn = undefined;
    places.emit(null);
  }
  return {
    subscribe: places.subscribe,
    show(height = 300) {
      drawn ??= document.body.appendChild(document.createElement("div"));
      drawn.ariaHidden = "true";
      drawn.style.cssText = `position: fixed; inset: auto 0 0; height: ${height + SYSTEM_BAR}px; z-index: 99999; background: #2b2d33`;
      places.emit({ height, screenY: window.innerHeight - height - SYSTEM_BAR });
    },
    hide,
  };
}
