import type { TextStorage } from "@/core/storedState";

export interface KeyValueStore extends TextStorage {
  getAllKeys(): Promise<string[]>;
  /** Writes all pairs or none. */
  multiSet(pairs: [string, string][]): Promise<void>;
  multiRemove(keys: string[]): Promise<void>;
}
