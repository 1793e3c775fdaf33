import { useSyncExternalStore } from "react";
import { getCbtiStateSync, subscribeCbti } from "./store/planStore";
import type { CbtiState } from "./types";

/** The programme's state, or the part of it that a screen needs: it is drawn again only when that part changes. */
export function useCbtiState(): CbtiState;
export function useCbtiState<T>(select: (state: CbtiState) => T): T;
export function useCbtiState<T>(select?: (state: CbtiState) => T): T | CbtiState {
  const read = () => (select ? select(getCbtiStateSync()) : getCbtiStateSync());
  return useSyncExternalStore(subscribeCbti, read, read);
}
