import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { GestureResponderEvent, NativeTouchEvent } from "react-native";
import { isSlash, type SlashRules, type TouchPoint, withPoint } from "./stroke";
import type { Point } from "./trail";

interface Stroke {
  finger: NativeTouchEvent["identifier"];
  /** The stage's upper left corner on the page. */
  corner: Point;
  /** Where the stroke began; a long trail forgets that. */
  from: TouchPoint;
  trail: readonly TouchPoint[];
}

/** Who has drawn so many strokes too slowly can't do it faster: from then on those cut, too. */
const PATIENCE = 2;
let slowStrokes = 0;
function isSlowHand(): boolean {
  slowStrokes += 1;
  return slowStrokes > PATIENCE;
}

export interface SlashTouch {
  /** Side of the stage. */
  size: number;
  /** How far around the stage a touch counts, too. */
  margin?: number;
  rules: SlashRules;
  isActive: boolean;
  onSlash: (trail: readonly Point[]) => void;
  /** A page that scrolls must rest meanwhile: an iPhone's would take the touch away. */
  onTouching?: ((isTouching: boolean) => void) | undefined;
}

const pointOf = ({ pageX, pageY, timestamp }: NativeTouchEvent, corner: Point): TouchPoint => ({
  x: pageX - corner.x,
  y: pageY - corner.y,
  at: timestamp,
});

/** Follows one finger at a time; what else touches the stage meanwhile draws no line to it. */
export function useSlashTouch({ size, margin = 0, rules, isActive, onSlash, onTouching }: SlashTouch) {
  const stroke = useRef<Stroke | null>(null);
  const [trail, setTrail] = useState<readonly Point[] | null>(null);

  // A stage that goes with the finger on it hears no end.
  const rest = useEffectEvent(() => {
    if (stroke.current) onTouching?.(false);
    stroke.current = null;
  });
  useEffect(() => () => rest(), []);

  function follow(next: Stroke | null) {
    if (Boolean(stroke.current) !== Boolean(next)) onTouching?.(next !== null);
    stroke.current = next;
    setTrail(next?.trail ?? null);
  }

  function lift({ timestamp }: NativeTouchEvent) {
    const done = stroke.current;
    follow(null);
    if (!done || !isActive) return;
    const { from, trail: drawn } = done;
    const isCut = (points: readonly TouchPoint[], slowest: number) =>
      isSlash(points, timestamp, { ...rules, slowest }, [-margin, size + margin]);
    if (isCut(drawn, rules.slowest)) return onSlash(drawn);
    const whole = drawn[0] === from ? drawn : [from, ...drawn];
    if (isCut(whole, 0) && isSlowHand()) onSlash(whole);
  }

  const isHeld = ({ nativeEvent }: GestureResponderEvent) =>
    nativeEvent.touches.some(({ identifier }) => identifier === stroke.current?.finger);

  const touches = {
    onStartShouldSetResponder: () => isActive,
    onMoveShouldSetResponder: () => isActive,
    onResponderTerminationRequest: () => false,
    // On Android nothing else gets the touch then.
    onResponderGrant: () => true,
    onResponderStart(event: GestureResponderEvent) {
      const touch = event.nativeEvent.changedTouches[0];
      if (!touch || (stroke.current && isHeld(event))) return;
      const { pageX, pageY, locationX, locationY, identifier } = touch;
      const corner = { x: pageX - locationX + margin, y: pageY - locationY + margin };
      const from = pointOf(touch, corner);
      follow({ finger: identifier, corner, from, trail: [from] });
    },
    onResponderMove({ nativeEvent }: GestureResponderEvent) {
      const { current } = stroke;
      const touch = nativeEvent.changedTouches.find(({ identifier }) => identifier === current?.finger);
      if (!current || !touch) return;
      follow({ ...current, trail: withPoint(current.trail, pointOf(touch, current.corner), rules.keeps) });
    },
    // The system's taking a touch away is told as an end, too, but then no finger is left.
    onResponderEnd(event: GestureResponderEvent) {
      if (event.nativeEvent.touches.length > 0 && !isHeld(event)) lift(event.nativeEvent);
    },
    onResponderRelease: ({ nativeEvent }: GestureResponderEvent) => lift(nativeEvent),
    onResponderTerminate: () => follow(null),
  } as const;
  return { trail: isActive ? trail : null, touches };
}
