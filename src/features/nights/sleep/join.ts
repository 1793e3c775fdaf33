import type { Feature } from "@/core/feature";
import { loadSleepHistoryBoundary, sleepHistoryCloudPaused } from "./historyBoundary";
import { bootstrapSleepData } from "./index";
import { applySleepNightsFromSync, getSleepNightsForSync } from "./nightStore";
import { reloadSleepConsumption } from "./sleepRecords";

declare module "@/ui/pages" {
  interface Pages {
    /** Last night's form. Times of a clock ("23:30") fill in the hours slept. */
    sleepEntry: { bedtime?: string; wakeTime?: string };
  }
}

export const sleep: Feature = {
  start: bootstrapSleepData,
  domains: {
    sleep_nights: {
      collect: getSleepNightsForSync,
      accepts: Array.isArray,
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
