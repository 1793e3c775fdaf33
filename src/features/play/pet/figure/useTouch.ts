import { useEffect, useRef } from "react";
import type { GestureResponderEvent } from "react-native";
import type { Place } from "./places";

const LONG_PRESS_MS = 480;
/** A finger that moves no further taps. */
const TAP = 6;
/** So far a finger must have moved to take Velmo by her bubble. */
const PULL = 3;

interface Touch {
  from: Place;
  by: Place;
  hasMoved: boolean;
  isLong: boolean;
}

interface Handling {
  isDrawn: boolean;
  isPeeking: boolean;
  place: Place;
  onHold: (isHeld: boolean) => void;
  onTap: (event: GestureResponderEvent) => void;
  onLongPress: () => void;
  onMove: (place: Place, isDrag: boolean) => void;
  /** At the end of each drag, however it ends. */
  onDrop: (place: Place) => void;
}

const furthest = ({ x, y }: Place) => Math.max(Math.abs(x), Math.abs(y));

/** One finger on Velmo: it taps her, holds her or carries her away. */
export function useTouch(handling: Handling) {
  const { isDrawn, isPeeking, place, onHold, onTap, onLongPress, onMove, onDrop } = handling;
  const start = useRef<Place>({ x: 0, y: 0 });
  const touch = useRef<Touch | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const movement = ({ nativeEvent: { touches, pageX, pageY } }: GestureResponderEvent): Place => {
    // Another finger may have moved.
    const finger = touches?.[0] ?? { pageX, pageY };
    return { x: finger.pageX - start.current.x, y: finger.pageY - start.current.y };
  };
  const at = ({ from, by }: Touch): Place => ({ x: from.x + by.x, y: from.y + by.y });

  function letGo(tap?: GestureResponderEvent) {
    clearTimeout(timer.current);
    const ended = touch.current;
    touch.current = null;
    onHold(false);
    if (!ended || ended.isLong) return;
    if (ended.hasMoved) onDrop(at(ended));
    else if (tap) onTap(tap);
  }

  // Velmo would hang in another tab if she was carried into it.
  useEffect(() => {
    if (!isDrawn) letGo();
  });
  useEffect(() => () => clearTimeout(timer.current), []);

  return {
    onStartShouldSetResponderCapture({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
      if (!touch.current) start.current = { x: pageX, y: pageY };
      return false;
    },
    onStartShouldSetResponder: () => true,
    onMoveShouldSetResponder: (event: GestureResponderEvent) => !isPeeking && furthest(movement(event)) > PULL,
    onResponderTerminationRequest: () => false,
    onResponderGrant() {
      const held: Touch = { from: place, by: { x: 0, y: 0 }, hasMoved: false, isLong: false };
      touch.current = held;
      onHold(true);
      clearTimeout(timer.current);
      timer.current = setTimeout(() => {
        held.isLong = true;
        onLongPress();
      }, LONG_PRESS_MS);
    },
    onResponderMove(event: GestureResponderEvent) {
      const held = touch.current;
      if (!held || held.isLong) return;
      held.by = movement(event);
      if (furthest(held.by) > TAP) {
        held.hasMoved = true;
        clearTimeout(timer.current);
      }
      onMove(at(held), held.hasMoved);
    },
    onResponderRelease: letGo,
    // The phone's own gestures take the finger: the back swipe, the notices, a call.
    onResponderTerminate: () => letGo(),
  };
}
