import type { Feature } from "@/core/feature";
import type { NightDate } from "@/features/nights/sleep/types";

declare module "@/ui/pages" {
  interface Pages {
    /** Last night when no other is named. */
    checkIn: { nightDate?: NightDate };
    /** All trials, or one of them. */
    sleepExperiments: { experimentId?: string };
  }
}

export const insights: Feature = {
  pages: {
    checkIn: () => import("./checkIn/MorningCheckInSheet"),
    sleepExperiments: () => import("./experiments/ExperimentHistoryScreen"),
  },
};
