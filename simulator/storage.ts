import { openTextStore } from "./textStore";

/** The phone's plain key-value store and its secure store, kept apart. */
export const keyValueStore = openTextStore("velmo-kv");
export const secureStore = openTextStore("velmo-secure");
