import { createSerialQueue } from "@/core/async";
import { dimScreen, restoreScreen } from "@/platform/brightness";
import { keepScreenOn, letScreenSleep } from "@/platform/keepAwake";

const HOLDER = "sleepMonitor";
/** Enough to read the time by in a dark room. */
const BRIGHTNESS = 0.06;

const steps = createSerialQueue();
const quietly = (step: () => Promise<void>) => void steps.run(step).catch(() => undefined);
let isHeld = false;

/** Keeps the screen on and dark beside the sleeper, on a phone that would else stop measuring. */
export function holdScreen(isWanted: boolean): void {
  if (!isWanted && !isHeld) return;
  isHeld = isWanted;
  quietly(() => (isWanted ? keepScreenOn(HOLDER) : letScreenSleep(HOLDER)));
  // Dimmed anew each time: a meditation that ends gives the screen back.
  quietly(() => (isWanted ? dimScreen(BRIGHTNESS) : restoreScreen()));
}
