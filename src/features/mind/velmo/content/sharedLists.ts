import { sleepHistory } from "@/features/nights/sleep/sleepHistory";
import type { SleepRecord } from "@/features/nights/sleep/types";

export { sleepHistory };

export const getLastNightRecord = (): SleepRecord | null => sleepHistory.at(-1) ?? null;
/** The last nights' records, the oldest first. */
export const getRecentRecords = (count = 7): SleepRecord[] => (count > 0 ? sleepHistory.slice(-count) : []);
