import type { TextStorage } from "@/core/storedState";

export interface KeyValueStore extends TextStorage {
  getAllKeys(): Promise<string[]>;
  /** All pairs or none. */
  multiSet(pairs: [string, string][]): Promise<void>;
  multiRemove(keys: string[]): Promise<void>;
}
