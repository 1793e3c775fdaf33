/*
 * Registers the monitor's page without parameters; its screen is imported on demand.
 */
import type { Feature } from "@/core/feature";

declare module "@/ui/pages" {
  interface Pages {
    sleepMonitor: undefined;
  }
}

export const monitorPages: Feature = { pages: { sleepMonitor: () => import("./SleepMonitorScreen") } };
