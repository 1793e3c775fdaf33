/** Timers by their names, each of which runs once at most; none outlives the visit. */
export function createTimers() {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  let isRunning = false;
  const cancel = (...names: string[]): void => names.forEach((name) => void clearTimeout(timers.get(name)));
  return {
    start() {
      isRunning = true;
    },
    end() {
      isRunning = false;
      cancel(...timers.keys());
    },
    cancel,
    after(ms: number, name: string, run: () => void) {
      cancel(name);
      if (isRunning) timers.set(name, setTimeout(run, ms));
    },
  };
}
