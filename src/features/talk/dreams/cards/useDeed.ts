import { useRef, useState } from "react";

export type DeedState = "open" | "running" | "done";

/**
 * What is done once: more touches meanwhile count for nothing. An answer of null or false says that nothing was done, and a
 * failure has been told by whoever met it: all leave it open.
 */
export function useDeed(run: () => Promise<unknown>): [DeedState, () => Promise<void>] {
  const [state, setState] = useState<DeedState>("open");
  const isTaken = useRef(false);
  async function start() {
    if (isTaken.current) return;
    isTaken.current = true;
    setState("running");
    const answer = await run().catch(() => null);
    isTaken.current = answer !== null && answer !== false;
    setState(isTaken.current ? "done" : "open");
  }
  return [state, start];
}
