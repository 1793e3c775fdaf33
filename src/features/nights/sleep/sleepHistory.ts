import type { SleepRecord } from "./types";

/** The records of all loaded nights, oldest first. Many readers hold this very list, so it is refilled, never replaced. */
export const sleepHistory: SleepRecord[] = [];
