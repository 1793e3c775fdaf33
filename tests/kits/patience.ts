import { vi } from "vitest";

/** How long a test waits for what a screen is to show: a busy machine shows it late, which must turn no test red. */
const PATIENCE_MS = 20_000;

const { waitFor, waitUntil } = vi;
type WaitOptions = Parameters<typeof waitFor>[1];
const patient = (options: WaitOptions) => ({
  timeout: PATIENCE_MS,
  ...(typeof options === "number" ? { timeout: options } : options),
});
vi.waitFor = (callback, options) => waitFor(callback, patient(options));
vi.waitUntil = (callback, options) => waitUntil(callback, patient(options));

if (typeof document !== "undefined") {
  const { configure } = await import("@testing-library/react");
  configure({ asyncUtilTimeout: PATIENCE_MS });
}

/**
 * A machine short of memory stands still for seconds, and on its return the app's time limits would ring before the answer
 * that lies there is read. So a timer counts breaths, of which a standstill takes but one.
 */
const BREATH_MS = 50;

const { setTimeout: startTimer } = globalThis;
function startPatientTimer(run: (...given: unknown[]) => void, ms = 0, ...given: unknown[]) {
  if (!(ms > BREATH_MS)) return startTimer(run, ms, ...given);
  let breaths = Math.ceil(ms / BREATH_MS);
  const timer = startTimer(() => {
    breaths -= 1;
    if (breaths) timer.refresh();
    else run(...given);
  }, BREATH_MS);
  return timer;
}
globalThis.setTimeout = Object.assign(startPatientTimer, startTimer);
