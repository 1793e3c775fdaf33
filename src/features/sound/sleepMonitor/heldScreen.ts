import { createSerialQueue } from "@/core/async";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { dimScreen, restoreScreen } from "@/platform/brightness";
import { keepScreenOn, letScreenSleep } from "@/platform/keepAwake";
import { subscribeTouches } from "@/ui/touches";

const HOLDER = "sleepMonitor";
/** Enough to read the time by in a dark room. */
const BRIGHTNESS = 0.06;
/** Who hasn't touched the phone for so long has put it down. */
const STILL_MS = 60_000;

const steps = createSerialQueue();
const quietly = (step: () => Promise<void>) => void steps.run(step).catch(() => undefined);
let isHeld = false;
let nightPages = 0;
let stillness: ReturnType<typeof setTimeout> | undefined;
/** The light that a practice wants meanwhile. */
let lent: number | null = null;
let isDimmed = false;

/** An iPhone's light is that of all apps: whoever looks at another one has his own. */
function setLight(): void {
  const isDark = isHeld && (nightPages > 0 || !stillness);
  const level = isAppActive() ? (lent ?? (isDark ? BRIGHTNESS : null)) : null;
  if (level === null && !isDimmed) return;
  isDimmed = level !== null;
  quietly(() => (level === null ? restoreScreen() : dimScreen(level)));
}

subscribeAppState(setLight);
subscribeTouches(() => {
  const isNews = !stillness;
  clearTimeout(stillness);
  stillness = setTimeout(() => {
    stillness = undefined;
    setLight();
  }, STILL_MS);
  if (isNews) setLight();
});

/** Keeps the screen on beside the sleeper, on a phone that would else stop measuring, and dark while nobody uses it. */
export function holdScreen(isWanted: boolean): void {
  if (!isWanted && !isHeld) return;
  isHeld = isWanted;
  quietly(() => (isWanted ? keepScreenOn(HOLDER) : letScreenSleep(HOLDER)));
  setLight();
}

/** Darkens the screen at once, for a page that is made for the night. Answers how that ends. */
export function showNightPage(): () => void {
  nightPages += 1;
  setLight();
  return () => {
    nightPages -= 1;
    setLight();
  };
}

/** Gives the screen a light of its own for a while. Answers how the one before comes back. */
export function lendScreen(level: number): () => void {
  lent = level;
  setLight();
  return () => {
    lent = null;
    setLight();
  };
}
