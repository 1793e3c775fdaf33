/** Whether the phone itself starts a timer: no lock holds those. */
let isPhones = false;

/** For what a phone does by its own clock, such as playing a sound. */
export function byPhoneClock<T>(step: () => T): T {
  isPhones = true;
  try {
    return step();
  } finally {
    isPhones = false;
  }
}

type Start = (run: () => void, ms?: number) => unknown;
type Stop = (timer: unknown) => void;

/** The phone's lock, which holds the app's timers as an Android does: those that came due ring once it is opened. */
export function createLock(setAppState: (state: "active" | "background") => void) {
  let isLocked = false;
  const late = new Map<unknown, () => void>();

  // What else hangs on a timer function, such as a test's clock, stays with it.
  const held = (start: Start): Start =>
    Object.assign((run: () => void, ms?: number) => {
      if (isPhones) return start(run, ms);
      const timer = start(() => (isLocked ? void late.set(timer, run) : run()), ms);
      return timer;
    }, start);
  const forgotten = (stop: Stop): Stop =>
    Object.assign((timer: unknown) => {
      late.delete(timer);
      stop(timer);
    }, stop);

  return {
    isLocked: () => isLocked,
    /** Before the app starts: from here on the lock can hold its timers. */
    watchTimers() {
      Object.assign(globalThis, {
        setTimeout: held(setTimeout),
        setInterval: held(setInterval),
        clearTimeout: forgotten(clearTimeout as Stop),
        clearInterval: forgotten(clearInterval as Stop),
      });
    },
    close() {
      isLocked = true;
      setAppState("background");
    },
    open() {
      isLocked = false;
      setAppState("active");
      // One timer may take back another.
      for (const [timer, run] of [...late]) if (late.delete(timer)) run();
    },
  };
}
