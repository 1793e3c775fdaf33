import type { ViewProps } from "react-native";

/** Two taps of one finger lie closer together than two buttons. */
const REACH = 32;

interface Place {
  x: number;
  y: number;
}

let pressed: Place | undefined;
let covered: Place | undefined;

/** For the view around the whole app: touches in its windows pass through it, too. */
export const pressedPlaceProps: ViewProps = {
  onStartShouldSetResponderCapture({ nativeEvent: { pageX: x, pageY: y } }) {
    if (covered && Math.abs(x - covered.x) <= REACH && Math.abs(y - covered.y) <= REACH) return true;
    pressed = { x, y };
    return false;
  },
};

/** Where the user pressed last no touch gets through, until what it answers is called. Screen readers press otherwise. */
export function coverPressedPlace(): () => void {
  const place = pressed;
  covered = place;
  return () => {
    if (covered === place) covered = undefined;
  };
}
