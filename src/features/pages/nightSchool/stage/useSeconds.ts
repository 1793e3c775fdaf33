/*
 * Counts seconds from a press of `start` up to `length`, then stops itself and calls `onEnd`;
 * `elapsed` keeps its last value.
 */
import { useEffect, useEffectEvent, useState } from "react";

const TICK_MS = 250;

/** Whole seconds from a start to an end. */
export function useSeconds(length: number, onEnd?: () => void) {
  const [startedAt, setStartedAt] = useState<number>();
  const [elapsed, setElapsed] = useState(0);
  const end = useEffectEvent(() => onEnd?.());
  useEffect(() => {
    if (startedAt === undefined) return;
    const timer = setInterval(() => {
      // Measured from the start time, not by adding up ticks, so late ticks lose nothing; a tick
      // after 61.2 s of 60 still gives 60.
      const seconds = Math.min(length, Math.floor((Date.now() - startedAt) / 1000));
      setElapsed(seconds);
      if (seconds < length) return;
      setStartedAt(undefined);
      end();
    }, TICK_MS);
    return () => clearInterval(timer);
  }, [startedAt, length]);
  return {
    elapsed,
    isRunning: startedAt !== undefined,
    isDone: elapsed >= length,
    start: () => setStartedAt(Date.now()),
  };
}
