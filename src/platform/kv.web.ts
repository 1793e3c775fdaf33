import { keyValueStore } from "@simulator/storage";
import type { KeyValueStore } from "./kv.types";

export const kv: KeyValueStore = keyValueStore.store;
