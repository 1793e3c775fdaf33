import { useEffect, useEffectEvent, useRef, useState } from "react";
import { Animated, Easing } from "react-native";
import { pulse } from "@/platform/haptics";
import { useScreenShown } from "@/ui";

export const HOLD_MS = 2000;
const TICK_MS = 40;
/** How often the phone taps against the finger, on the way and at the end. */
const BEATS = 4;

/** Two seconds under the finger. Who lets go earlier begins anew. */
export function useHold(isReady: boolean, onHeld: () => void) {
  const [motion] = useState(() => new Animated.Value(0));
  const [progress, setProgress] = useState(0);
  const running = useRef<(() => void) | null>(null);

  function release() {
    running.current?.();
    running.current = null;
    motion.setValue(0);
    setProgress(0);
  }

  function start() {
    if (!isReady || running.current) return;
    const startedAt = Date.now();
    let beats = 0;
    const timer = setInterval(() => {
      const held = Math.min(1, (Date.now() - startedAt) / HOLD_MS);
      setProgress(held);
      if (held * BEATS < beats + 1) return;
      beats += 1;
      if (beats < BEATS) pulse(12);
    }, TICK_MS);
    const easing = Easing.inOut(Easing.ease);
    const move = Animated.timing(motion, { toValue: 1, duration: HOLD_MS, easing, useNativeDriver: true });
    running.current = () => {
      clearInterval(timer);
      move.stop();
    };
    move.start(({ finished }) => {
      if (!finished) return;
      release();
      pulse(30);
      onHeld();
    });
  }

  // A window that slides away still draws its last screen.
  const isShown = useScreenShown();
  const stop = useEffectEvent(release);
  useEffect(() => {
    if (!isShown) stop();
  }, [isShown]);
  useEffect(() => () => running.current?.(), []);
  return { motion, progress, start, release };
}
