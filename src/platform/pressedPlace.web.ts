import type { ViewProps } from "react-native";

const REACH = 32;

let pressed: { x: number; y: number } | undefined;

export const pressedPlaceProps: ViewProps = {
  onPointerDown({ nativeEvent: { clientX: x, clientY: y } }) {
    pressed = { x, y };
  },
};

/** A click doesn't ask who took the touch, so that something has to lie there. */
export function coverPressedPlace(): () => void {
  if (!pressed) return () => {};
  const cover = document.createElement("div");
  cover.ariaHidden = "true";
  const [left, top, size] = [pressed.x - REACH, pressed.y - REACH, 2 * REACH].map((length) => `${length}px`);
  Object.assign(cover.style, { position: "fixed", zIndex: "10000", left, top, width: size, height: size });
  // The field in which somebody writes keeps the focus.
  cover.addEventListener("mousedown", (event) => event.preventDefault());
  document.body.append(cover);
  return () => cover.remove();
}
