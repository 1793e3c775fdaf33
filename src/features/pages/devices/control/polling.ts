/*
 * Asks the open device for its data on a timer whose period follows the sheet and the app's state.
 * A change of either runs `arrange`, which works out the wanted pace and restarts the timer only
 * when that differs from the running one. The timer runs `poll`, which pulls and then redraws the
 * sheet if it shows an outdated reachability.
 */
import { singleFlight, withTimeLimit } from "@/core/async";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { ensureDeviceLinkReady } from "@/features/nights/deviceCore/links/linkReady";
import { pullLastData } from "@/features/nights/deviceCore/nights/pulls";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { isBusy } from "./jobs";
import { getSheet, redraw, subscribeSheet } from "./sheet";
import { pollPeriod } from "./traits";

const ANSWER_MS = 20_000;

const poll = singleFlight(async (): Promise<void> => {
  if (deviceManager.getActiveAdapter()?.connectionType === "ble") {
    if (isBusy()) return;
    // Asking corrects what the adapter believes of its link.
    await ensureDeviceLinkReady();
  }
  // A failed pull is swallowed so that the check below still runs: a device that stopped answering
  // is what it has to notice.
  await withTimeLimit(pullLastData(), ANSWER_MS).catch(() => undefined);
  const { isReached, shownAdapter } = getSheet();
  if ((shownAdapter?.wasReached?.() ?? true) !== isReached) redraw();
});

function periodNow(): number | null {
  const { connected, shownAdapter: adapter, linkReady, waitingLive } = getSheet();
  return connected && adapter && isAppActive() ? pollPeriod({ adapter, linkReady, waitingLive }) : null;
}

/** Asks the open device for its newest values, while somebody can see them. Answers the end. */
export function keepPolling(): () => void {
  let timer: ReturnType<typeof setInterval> | undefined;
  let pace = "";

  function arrange(): void {
    const period = periodNow();
    const { shownAdapter, device } = getSheet();
    // A redraw by `poll` comes back here too. The unchanged key keeps it from restarting the
    // interval and putting off the next poll.
    const next = period === null ? "" : [shownAdapter?.id, device.mac, period].join();
    if (next === pace) return;
    pace = next;
    clearInterval(timer);
    if (period === null) return;
    timer = setInterval(() => void poll(), period);
    // An interval first fires after a whole period, so a cloud device is also asked at once, again
    // after each pause.
    if (shownAdapter?.connectionType === "cloud") void poll();
  }

  const releases = [subscribeSheet(arrange), subscribeAppState(arrange)];
  return () => {
    for (const release of releases) release();
    clearInterval(timer);
  };
}
