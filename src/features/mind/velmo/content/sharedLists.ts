import { sleepHistory } from "@/features/nights/sleep/sleepHistory";
import type { SleepRecord } from "@/features/nights/sleep/types";

export { sleepHistory };

/** One recorded dream. */
export interface DreamEntry {
  id: string;
  /** YYYY-MM-DD; entries from the chat have MM-DD. */
  date: string;
  text: string;
  tags: string[];
  mood: string;
  imageUri?: string;
  imageUris?: string[];
  panelCaptions?: string[];
}

/** The newest dream first. Many readers hold this very list, so it is changed in place, never replaced. */
// TODO(dreams): the diary's store fills it, and empties it with the account
export const dreamDiary: DreamEntry[] = [];

export const getLastNightRecord = (): SleepRecord | null => sleepHistory.at(-1) ?? null;
/** The oldest of them first. */
export const getRecentRecords = (count = 7): SleepRecord[] => (count > 0 ? sleepHistory.slice(-count) : []);
