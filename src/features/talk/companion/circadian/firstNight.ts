/*
 * Keeps the choice made for the first evening in account-bound storage, with functions to load and
 * save it.
 */
import { asNumber, asOneOf, asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";

const PATHS = ["story", "standin", "skip"] as const;
export type FirstNightPath = (typeof PATHS)[number];

export interface FirstNightState {
  /** When the user chose, in epoch milliseconds. */
  completedAt: number;
  chosenPath: FirstNightPath;
}

/** What a new user chose for the first evening; null until then. */
export const firstNight = createStoredState<FirstNightState | null>({
  key: "@velmo_companion_first_night",
  storage: kv,
  follows: "account",
  empty: () => null,
  // Both fields must be readable. A missing or zero time, or a path outside PATHS, makes the whole
  // record null, as if nothing had been chosen.
  decode(stored) {
    const completedAt = asNumber(asRecord(stored)?.completedAt);
    const chosenPath = asOneOf(asRecord(stored)?.chosenPath, PATHS);
    return completedAt && chosenPath ? { completedAt, chosenPath } : null;
  },
});

export const loadFirstNightState = (): Promise<FirstNightState | null> => firstNight.load();

export async function saveFirstNightChoice(chosenPath: FirstNightPath): Promise<void> {
  const isStored = await firstNight.change(() => ({ completedAt: Date.now(), chosenPath }));
  // A change that wasn't stored becomes an error, so a caller can't go on as if the choice were
  // kept.
  if (!isStored) throw new Error("first_night_not_saved");
}
