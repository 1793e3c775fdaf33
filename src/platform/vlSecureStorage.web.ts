/*
 * Passes each read, write and removal to the simulator's store, looked up anew at every call.
 */
import { secureStore } from "@simulator/storage";
import type { VlSecureStorage } from "./vlSecureStorage.types";

export const vlSecureStorage: VlSecureStorage | null = {
  get: (key) => secureStore.store.getItem(key),
  set: (key, value) => secureStore.store.setItem(key, value),
  remove: (key) => secureStore.store.removeItem(key),
};
