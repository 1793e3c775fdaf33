/*
 * Binds a class to a React component: the key decides when another class is opened, effects attend
 * it and hand it the latest scene, and a store subscription renders again when the state of its
 * run changes.
 */
import { useEffect, useState, useSyncExternalStore } from "react";
import { attendClass, openClass } from "./openClass";
import type { ClassScene } from "./openingState";
import type { ClassFeed } from "./types";

interface Props extends ClassScene {
  /** Another key is another class, which starts with its first line. */
  playbackKey: string;
  enabled: boolean;
  onEnergyGain?: (amount: number) => void;
}

/** Tonight's class, played while it is shown. */
export function useNightSchoolFeed({ playbackKey, enabled, onEnergyGain, ...scene }: Props): ClassFeed {
  const key = `${enabled}:${playbackKey}`;
  const [current, setCurrent] = useState(() => ({ key, open: openClass(scene, playbackKey) }));
  // Set during rendering, so React renders again before any effect runs, and the old class isn't
  // attended under the new key.
  if (current.key !== key) setCurrent({ key, open: openClass(scene, playbackKey) });
  const { open } = current;
  const { player } = open;
  useEffect(() => (enabled ? attendClass(open) : undefined), [open, enabled]);
  useEffect(() => player.follow(scene, onEnergyGain));
  const state = useSyncExternalStore(player.run.subscribe, player.run.get);
  return { ...state, ...player };
}
