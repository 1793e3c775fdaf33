import { asNumber, asRecord, asText } from "@/core/read";
import { createStoredState, type TextStorage } from "@/core/storedState";
import { DAY_MS } from "@/core/time";
import { kv } from "@/platform/kv";
import { getLastCompletedSleepNightDate, getNightDateBeforeNow } from "./nightDate";
import type { NightDate, SleepHistoryClearBoundary, StoredNight } from "./types";

export const LOCAL_SLEEP_HISTORY_BOUNDARY_KEY = "@velmo_sleep_history_clear_boundary_v1";

/** The moment of the last local clear: what is older stays out, whoever delivers it again. */
const boundary = createStoredState<SleepHistoryClearBoundary | null>({
  key: LOCAL_SLEEP_HISTORY_BOUNDARY_KEY,
  storage: kv,
  follows: "account",
  empty: () => null,
  decode(stored) {
    const at = asNumber(asRecord(stored)?.at);
    const throughNight = asText(asRecord(stored)?.throughNight);
    return at !== undefined && throughNight && /^\d{4}-\d{2}-\d{2}$/.test(throughNight) ? { at, throughNight } : null;
  },
});

let restores = 0;

/** Fails when the boundary can't be read: without it, nobody knows which nights may come back. */
export async function loadSleepHistoryBoundary(): Promise<SleepHistoryClearBoundary | null> {
  await boundary.load();
  if (!boundary.isLoaded()) throw new Error("sleep history boundary not readable");
  const standing = boundary.get();
  // A boundary drawn by a clock that stood ahead would keep out every night until that day.
  if (standing && standing.at > Date.now() + DAY_MS) await boundary.change(() => createSleepHistoryBoundary());
  return boundary.get();
}

export const getSleepHistoryClearBoundary = () => (restores > 0 ? null : boundary.get());
export const resetSleepHistoryBoundaryMemory = () => boundary.forget();

/** Answers whether the new boundary is stored. */
export const setSleepHistoryBoundary = (next: SleepHistoryClearBoundary | null): Promise<boolean> =>
  boundary.change(() => next);

export function createSleepHistoryBoundary(at = Date.now()): SleepHistoryClearBoundary {
  const dates = [getNightDateBeforeNow(at), getLastCompletedSleepNightDate(at)].sort();
  return { at, throughNight: dates[0] ?? "" };
}

export function recordAfterSleepHistoryClear(nightDate: NightDate, at: number): boolean {
  const standing = getSleepHistoryClearBoundary();
  return !standing || (nightDate >= standing.throughNight && at > standing.at);
}

/**
 * What the user tells counts from when it was told. Radar reports carry no start: for them the date alone decides, if
 * they tell of sleep at all.
 */
export function nightAfterSleepHistoryClear(night: StoredNight): boolean {
  const standing = getSleepHistoryClearBoundary();
  if (!standing) return true;
  const at =
    night.primarySource === "user_self_report"
      ? Date.parse(night.checkInAt ?? night.synthesizedAt)
      : (night.sleepStartTimeMs ?? Number.NaN);
  if (Number.isNaN(at)) return night.durationMinutes > 0 && night.nightDate > standing.throughNight;
  return recordAfterSleepHistoryClear(night.nightDate, at);
}

export const sleepHistoryCloudPaused = (): boolean => restores > 0 || boundary.get() !== null;

/** While `task` runs, nights from before the clear may come back in. */
export async function duringSleepHistoryRestore<T>(task: () => Promise<T>): Promise<T> {
  restores += 1;
  try {
    return await task();
  } finally {
    restores -= 1;
  }
}

/** The key-value store for histories: nothing is read before it is known what may come in. */
export const historyStorage: TextStorage = {
  async getItem(key) {
    await loadSleepHistoryBoundary();
    return kv.getItem(key);
  },
  setItem: (key, text) => kv.setItem(key, text),
  removeItem: (key) => kv.removeItem(key),
};
