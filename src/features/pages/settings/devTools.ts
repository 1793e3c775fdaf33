import { createStoredState } from "@/core/storedState";
import { APP_VERSION_LABEL } from "@/features/user/legal/legalConstants";
import { kv } from "@/platform/kv";

const TAP_TARGET = 7;
const LONGEST_PAUSE_MS = 2000;

export const INSTALLED_APP_VERSION_LABEL = APP_VERSION_LABEL;

/** Whether the developer's page is open: opened by tapping the version again and again; stays open on this phone. */
export const devToolsUnlocked = createStoredState<boolean>({
  key: "@velmo_dev_tools_unlocked",
  storage: kv,
  follows: "phone",
  empty: () => false,
  decode: (stored) => stored === 1,
  encode: (isUnlocked) => (isUnlocked ? 1 : 0),
});

export const shouldShowDeveloperOptions = devToolsUnlocked.get;
export const unlockDevTools = (): Promise<boolean> => devToolsUnlocked.change(() => true);
export const getDevToolsUnlockTapTarget = (): number => TAP_TARGET;

let taps = 0;
let lastTapAt = 0;

/** Counts the taps of one run; a longer pause begins a new one. */
export function registerDevToolsUnlockTap(now = Date.now()): number {
  taps = now - lastTapAt > LONGEST_PAUSE_MS ? 1 : taps + 1;
  lastTapAt = now;
  return taps;
}
