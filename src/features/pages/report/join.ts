/*
 * Registers the report's pages with their loaders and adds the parameters of two of them to the
 * app's page types.
 */
import type { Feature } from "@/core/feature";
import type { NightDate } from "@/features/nights/sleep/types";

/**
 * Merged into the existing Pages interface, so that openPage checks these names and their
 * parameters. A page typed undefined is opened by its name alone.
 */
declare module "@/ui/pages" {
  interface Pages {
    sleepHistory: undefined;
    /** The advice after this night, or the current one. */
    homeAdvice: { nightDate?: NightDate };
  }
}

export const report: Feature = {
  pages: {
    // The dynamic imports keep a screen's code from being loaded until its loader is called.
    report: () => import("./ReportScreen"),
    sleepHistory: () => import("./history/HistoryScreen"),
    homeAdvice: () => import("./advice/HomeAdviceScreen"),
  },
};
