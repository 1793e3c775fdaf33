import { useEffect, useSyncExternalStore } from "react";
import { createEmitter } from "@/core/emitter";

const changes = createEmitter();
let isDark = false;

function setDark(next: boolean): void {
  isDark = next;
  changes.emit();
}

/** A tab that shows its face of the night asks for the same dark around it. */
export function useDarkShell(isWanted: boolean): void {
  useEffect(() => {
    if (!isWanted) return;
    setDark(true);
    return () => setDark(false);
  }, [isWanted]);
}

export const useIsShellDark = (): boolean => useSyncExternalStore(changes.subscribe, () => isDark);
