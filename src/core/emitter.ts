import { createLog } from "./log";

const log = createLog("emitter");

export interface Emitter<Args extends unknown[]> {
  subscribe(listener: (...args: Args) => void): () => void;
  emit(...args: Args): void;
}

/** Listeners are called in the order in which they subscribed; one that throws stops no other. */
export function createEmitter<Args extends unknown[] = []>(): Emitter<Args> {
  const listeners = new Set<{ call: (...args: Args) => void }>();
  return {
    subscribe(call) {
      const entry = { call };
      listeners.add(entry);
      return () => {
        listeners.delete(entry);
      };
    },
    emit(...args) {
      for (const entry of [...listeners]) {
        if (!listeners.has(entry)) continue;
        try {
          entry.call(...args);
        } catch (failure) {
          log.warn("a listener failed", failure);
        }
      }
    },
  };
}
