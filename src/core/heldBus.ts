import { createEmitter } from "./emitter";

/**
 * Carries a request to a receiver that may not be listening yet: the newest request is held until somebody consumes it,
 * and a new listener gets it at once.
 */
export interface HeldBus<T extends object> {
  emit(request: T): void;
  subscribe(listener: (request: T) => void): () => void;
  /** A copy of the held request. */
  peek(): T | null;
  consume(): T | null;
}

export function createHeldBus<T extends object>(): HeldBus<T> {
  const requests = createEmitter<[T]>();
  let held: T | null = null;
  return {
    emit(request) {
      held = { ...request };
      requests.emit(held);
    },
    subscribe(listener) {
      const release = requests.subscribe(listener);
      if (held) listener(held);
      return release;
    },
    peek: () => held && { ...held },
    consume() {
      const taken = held;
      held = null;
      return taken;
    },
  };
}
