import { useEffect, useRef, useSyncExternalStore } from "react";
import type { StoredState } from "./storedState";

/** What a screen needs of a store. */
export type ShownStore<T> = Pick<StoredState<T>, "get" | "isLoaded" | "load" | "subscribe">;

const whole = <T, S>(value: T) => value as unknown as S;

/**
 * The store's value, or the part of it that `select` takes; the component is drawn again only when that part changes.
 * Starts the load when nobody has. `isEqual` is for selections that build a new object each time.
 */
export function useStored<T, S = T>(
  store: ShownStore<T>,
  select: (value: T) => S = whole,
  isEqual: (a: S, b: S) => boolean = Object.is,
): S {
  const last = useRef<{ selected: S } | undefined>(undefined);
  const read = () => {
    const selected = select(store.get());
    if (!last.current || !isEqual(last.current.selected, selected)) last.current = { selected };
    return last.current.selected;
  };
  useEffect(() => {
    if (!store.isLoaded()) void store.load();
  }, [store]);
  return useSyncExternalStore(store.subscribe, read, read);
}
