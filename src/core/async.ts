/** Runs the given steps one after another; a failed step does not stop the next. */
export interface SerialQueue {
  run<T>(step: () => Promise<T> | T): Promise<T>;
  /** Resolves when every step handed in so far has ended. */
  drain(): Promise<void>;
}

export function createSerialQueue(): SerialQueue {
  let tail: Promise<unknown> = Promise.resolve();
  return {
    run(step) {
      const result = tail.then(step);
      tail = result.catch(() => undefined);
      return result;
    },
    async drain() {
      let seen: Promise<unknown> | undefined;
      while (seen !== tail) {
        seen = tail;
        await seen;
      }
    },
  };
}

/** One pending run shared by every caller; the next call after its end starts a new one. */
export function singleFlight<T>(work: () => Promise<T>): () => Promise<T> {
  let pending: Promise<T> | undefined;
  return () => {
    pending ??= work().finally(() => {
      pending = undefined;
    });
    return pending;
  };
}

/** Runs that would overlap come one after another; all calls made while one is under way share the next. */
export function coalesced<T>(work: () => Promise<T>): () => Promise<T> {
  const queue = createSerialQueue();
  let waiting: Promise<T> | undefined;
  return () => {
    waiting ??= queue.run(() => {
      waiting = undefined;
      return work();
    });
    return waiting;
  };
}

export class TimeLimitError extends Error {
  constructor() {
    super("timeout");
    this.name = "TimeLimitError";
  }
}

/** Rejects with a `TimeLimitError` when `work` has not settled after `ms`; `work` itself goes on. */
export function withTimeLimit<T>(work: Promise<T>, ms: number): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new TimeLimitError()), ms);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** Ends a transfer through its signal once nothing has come for `ms`; each call of `alive` begins that time anew. */
export async function unlessStalled<T>(
  ms: number,
  transfer: (signal: AbortSignal, alive: () => void) => Promise<T>,
): Promise<T> {
  const stop = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const alive = () => {
    clearTimeout(timer);
    timer = setTimeout(() => stop.abort(), ms);
  };
  alive();
  try {
    return await transfer(stop.signal, alive);
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Runs `work` unless `lock` is held: of two quick taps the second comes before the screen is drawn anew. `show` tells when it
 * begins and when it is over, however it ends.
 */
export async function alone(
  lock: { current: boolean },
  show: (isBusy: boolean) => void,
  work: () => Promise<void>,
): Promise<void> {
  if (lock.current) return;
  lock.current = true;
  show(true);
  try {
    await work();
  } finally {
    lock.current = false;
    show(false);
  }
}

export const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** Between two pieces of long work: the page is drawn, and takes a tap. */
export const rest = () => wait(0);
export async function restAfterEach(pieces: Iterable<unknown>): Promise<void> {
  for (const _ of pieces) await rest();
}

/** Runs `work` at the first call and keeps its result for all others; after a failure the next call tries again. */
export function once<T>(work: () => Promise<T>): () => Promise<T> {
  let kept: Promise<T> | undefined;
  return () => {
    kept ??= work().catch((failure) => {
      kept = undefined;
      throw failure;
    });
    return kept;
  };
}
