import { keyValueStore } from "@simulator/storage";

export const kv = keyValueStore.store;
