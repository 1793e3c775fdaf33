import { useEffect, useEffectEvent, useRef } from "react";
import type { JsonRecord } from "@/core/read";

const PAUSE_MS = 400;

/** Hands over what a form is filled with: when the typing pauses, and as the form goes. */
export function useKeptForm(filled: JsonRecord, onFill: (filled: JsonRecord) => void): void {
  const now = JSON.stringify(filled);
  const kept = useRef(now);
  const keep = useEffectEvent(() => {
    if (kept.current === now) return;
    kept.current = now;
    onFill(filled);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change starts the pause anew
  useEffect(() => {
    const timer = setTimeout(() => keep(), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [now]);
  useEffect(() => () => keep(), []);
}
