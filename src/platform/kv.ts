import Storage from "expo-sqlite/kv-store";
import type { TextStorage } from "@/core/storedState";

export interface KeyValueStore extends TextStorage {
  getAllKeys(): Promise<string[]>;
  /** All pairs or none. */
  multiSet(pairs: [string, string][]): Promise<void>;
  multiRemove(keys: string[]): Promise<void>;
}

/** The phone's key-value store. SQLite sets no limit on a value, and a long history passes the 2 MB of others. */
export const kv: KeyValueStore = Storage;
