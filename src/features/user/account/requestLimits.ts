export type NoAnswer = "timeout" | "aborted" | "network";

const REQUEST_LIMIT_MS = 15_000;

export interface Limits {
  signal: AbortSignal;
  /** Resolves when the time is up or the caller gave up. */
  ended: Promise<NoAnswer>;
  reason(): NoAnswer;
  release(): void;
}

/** How long a call to the server may take, and its caller's wish to end it sooner. */
export function startLimits(request: { timeoutMs?: number; signal?: AbortSignal }): Limits {
  const { timeoutMs = REQUEST_LIMIT_MS, signal } = request;
  const controller = new AbortController();
  let reason: NoAnswer = "network";
  const end = (why: NoAnswer) => {
    reason = why;
    controller.abort();
  };
  const giveUp = () => end("aborted");
  const ended = new Promise<NoAnswer>((resolve) => {
    controller.signal.addEventListener("abort", () => resolve(reason));
  });
  const timer = setTimeout(() => end("timeout"), timeoutMs);
  signal?.addEventListener("abort", giveUp);
  if (signal?.aborted) giveUp();
  return {
    signal: controller.signal,
    ended,
    reason: () => reason,
    release() {
      clearTimeout(timer);
      signal?.removeEventListener("abort", giveUp);
      controller.abort();
    },
  };
}
