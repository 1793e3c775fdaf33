/*
 * Keeps the API token in the secure store, under one key shared by reading, writing and removal.
 */
import { secureGet, secureRemove, secureSet } from "@/platform/secureStore";

const KEY = "sleep_api_token";

export const getApiToken = (): Promise<string | null> => secureGet(KEY);
export const writeApiToken = (token: string): Promise<void> => secureSet(KEY, token);
export const removeApiToken = (): Promise<void> => secureRemove(KEY);
