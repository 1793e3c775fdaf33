/** Whatever is due, and when. */
const alarms = new Map<() => void, number>();

/** Calls once after so many milliseconds; the answer takes it back. */
export function startTimer(ms: number, ring: () => void): () => void {
  const stop = () => {
    clearTimeout(timer);
    alarms.delete(run);
  };
  const run = () => {
    stop();
    ring();
  };
  const timer = setTimeout(run, ms);
  alarms.set(run, performance.now() + ms);
  return stop;
}

/** Calls again and again; a late call makes no later one late, and nothing is made up for. */
export function startTicker(ms: number, tick: () => void): () => void {
  let at = performance.now();
  let stop = () => {};
  const arm = () => {
    const now = performance.now();
    at = Math.max(at + ms, now);
    stop = startTimer(at - now, run);
  };
  const run = () => {
    arm();
    tick();
  };
  arm();
  return () => stop();
}

/**
 * Rings what is due. A locked Android phone holds all timers of an app, but its players go on telling how they do: each
 * word of theirs comes here, so that the night's timer ends the sound there too.
 */
export function ringDueTimers(): void {
  const now = performance.now();
  for (const [run, at] of [...alarms]) if (at <= now && alarms.has(run)) run();
}
