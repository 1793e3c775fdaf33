/*
 * Plugs sleep into the app: its start, the syncing of its nights, its reset and its entry page.
 * Nights from a sync go to the night store first, and what is derived from them is reloaded
 * afterwards. The screen is imported only when its page is asked for.
 */
import type { Feature } from "@/core/feature";
import { loadSleepHistoryBoundary, sleepHistoryCloudPaused } from "./historyBoundary";
import { bootstrapSleepData } from "./index";
import type { SleepTimes } from "./manualEntry";
import { applySleepNightsFromSync, getSleepNightsForSync } from "./nightStore";
import { reloadSleepConsumption } from "./sleepRecords";

declare module "@/ui/pages" {
  interface Pages {
    /** The form of this night or of the last one. Times of a clock ("23:30") fill in the hours slept. */
    sleepEntry: SleepTimes;
  }
}

export const sleep: Feature = {
  start: bootstrapSleepData,
  domains: {
    sleep_nights: {
      collect: getSleepNightsForSync,
      accepts: Array.isArray,
      // The reload must follow the apply, or it would still work from the nights before the sync.
      async apply(data) {
        const isAhead = await applySleepNightsFromSync(data);
        await reloadSleepConsumption();
        return isAhead;
      },
      async isPaused() {
        await loadSleepHistoryBoundary();
        return sleepHistoryCloudPaused();
      },
    },
  },
  reset: { forget: reloadSleepConsumption },
  pages: { sleepEntry: () => import("./SleepEntryScreen") },
};
