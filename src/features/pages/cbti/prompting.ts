import { wait } from "@/core/async";
import { keepsQuiet, willKeepQuiet } from "@/core/quiet";
import { localClock } from "@/core/time";
import { getCbtiStateSync, loadCbtiState, refreshCbti, updateCbtiUi } from "@/features/mind/cbti/store/planStore";
import { getPlanMode, isInNightWindow } from "@/features/mind/cbti/usePlanMode";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { lastNotificationTapAt } from "@/features/user/notifications/taps";
import { isAppActive } from "@/platform/appState";
import { hasOpenLayer } from "@/ui/layers";
import { openedPages, subscribePages } from "@/ui/pages";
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
  hasLeftNight?: boolean;
}

let stay: Stay | null = null;

const isFree = ({ since, isBusy }: Stay): boolean =>
  isAppActive() &&
  !keepsQuiet() &&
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
    hasLeftNight: stay?.hasLeftNight,
  });

async function askForDiary(here: Stay): Promise<void> {
  await import("./diary/CbtiDiarySheet");
  if (stay !== here || dueNow() !== "diary" || !isFree(here)) return;
  showSurface({ name: "diary" });
  void updateCbtiUi({ diaryPromptedOn: localClock().date });
}

/** Opens what is due, and only in an empty place. */
async function openDue(here: Stay): Promise<void> {
  const isHere = () => stay === here;
  if (isHere() && dueNow() === "night" && isFree(here)) return showSurface({ name: "night", startBreathing: false });
  const refreshed = refreshCbti().then(() => undefined);
  await (getCbtiStateSync().current ? Promise.race([refreshed, wait(ASK_MS)]) : refreshed);
  if (isHere() && dueNow() === "diary" && isFree(here)) await askForDiary(here);
}

/** Begins a stay, when the user comes to the app. */
export async function beginStay(here: Stay): Promise<void> {
  stay = here;
  // The tap that opened the app is known by then.
  await Promise.all([loadCbtiState(), willKeepQuiet(), here.isReturn && wait(TAP_MS)]);
  await openDue(here);
}

export function endStay(): void {
  stay = null;
}

const NIGHT = "cbtiNight";
const openNightPages = () =>
  openedPages().flatMap(({ name, isOpen }) => (isOpen && (name === NIGHT || name === "sleepMonitor") ? name : []));

/** Whoever leaves a page of the night comes to the app, too: he may have had it open since the evening. */
export function followNightPages(): () => void {
  let open = openNightPages();
  return subscribePages(() => {
    const left = open.filter((name) => !openNightPages().includes(name));
    open = openNightPages();
    const here = stay;
    if (!left.length || !here) return;
    here.since = Date.now();
    if (left.includes(NIGHT) && isInNightWindow()) here.hasLeftNight = true;
    // His button may lead to another page.
    void wait(TAP_MS).then(() => openDue(here));
  });
}
