import { type RefObject, useEffect, useEffectEvent, useRef } from "react";
import type { GuidedSession } from "./guidedSession";
import type { MeditationConfig } from "./types";

/**
 * The practice of an open player, null for a hidden one. Whatever hid it, a tapped notice too, what was done until then
 * counts; a player that is gone says nothing.
 */
export function usePractice<S extends GuidedSession>(
  config: MeditationConfig | null,
  start: (config: MeditationConfig) => S,
): RefObject<S | null> {
  const session = useRef<S | null>(null);
  const begin = useEffectEvent(start);
  useEffect(() => {
    if (!config) return session.current?.close();
    session.current?.stop();
    session.current = begin(config);
  }, [config]);
  useEffect(() => () => session.current?.stop(), []);
  return session;
}
