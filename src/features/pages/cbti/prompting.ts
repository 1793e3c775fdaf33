import { wait } from "@/core/async";
import { localClock } from "@/core/time";
import { getCbtiStateSync, loadCbtiState, refreshCbti, updateCbtiUi } from "@/features/mind/cbti/store/planStore";
import { getPlanMode } from "@/features/mind/cbti/usePlanMode";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { lastNotificationTapAt } from "@/features/user/notifications/taps";
import { isAppActive } from "@/platform/appState";
import { hasOpenLayer } from "@/ui/layers";
import { openedPages } from "@/ui/pages";
import { duePrompt } from "./autoPrompts";
import { showSurface } from "./opening";

/** A tapped notice is told a moment before or after the app's return. */
const TAP_MS = 500;
/** Another phone may have the diary already: worth a moment, but not the morning. */
const ASK_MS = 2000;

/** One stay in the app, from its opening to its leaving. */
export interface Stay {
  since: number;
  /** The app was only away, not ended. */
  isReturn: boolean;
  /** Something else has the user's attention: he is left with it. */
  isBusy: () => boolean;
}

let stay: Stay | null = null;

const isFree = ({ since, isBusy }: Stay): boolean =>
  isAppActive() &&
  !isBusy() &&
  !hasOpenLayer() &&
  !openedPages().some(({ isOpen }) => isOpen) &&
  lastNotificationTapAt() < since - TAP_MS;

export const dueNow = () =>
  duePrompt({
    state: getCbtiStateSync(),
    mode: getPlanMode(),
    now: Date.now(),
    lastNight: getLastNightDate(),
  });

async function askForDiary(here: Stay): Promise<void> {
  await import("./diary/CbtiDiarySheet");
  if (stay !== here || dueNow() !== "diary" || !isFree(here)) return;
  showSurface({ name: "diary" });
  updateCbtiUi({ diaryPromptedOn: localClock().date });
}

/** Opens what is due when the user comes to the app, at most once in a stay, and only in an empty place. */
export async function beginStay(here: Stay): Promise<void> {
  stay = here;
  // The tap that opened the app is known by then.
  await Promise.all([loadCbtiState(), here.isReturn && wait(TAP_MS)]);
  const isHere = () => stay === here;
  if (isHere() && dueNow() === "night" && isFree(here)) return showSurface({ name: "night", startBreathing: false });
  const refreshed = refreshCbti().then(() => undefined);
  await (getCbtiStateSync().current ? Promise.race([refreshed, wait(ASK_MS)]) : refreshed);
  if (isHere() && dueNow() === "diary" && isFree(here)) await askForDiary(here);
}

export function endStay(): void {
  stay = null;
}
