import { DAY_MS, isCivilDate } from "@/core/time";
import { getSleepHistoryClearBoundary } from "@/features/nights/sleep/historyBoundary";
import { getSleepNight } from "@/features/nights/sleep/nightStore";
import type { UserFact } from "./facts/types";
import { versionTime } from "./memoryEntry";
import type { MemoryEntry } from "./types";

/**
 * What was learned of nights that the user has cleared from this phone rests until he fetches them back. It isn't deleted:
 * the account's other phones still have those nights, and go on telling of them.
 */

/** Patterns are drawn from so many days: another phone finds the cleared nights in them until then. */
const PATTERN_MS = 14 * DAY_MS;
const NIGHT_PATTERN = /^pattern_(corr|sleep_trend)_/;

export function isFactOfClearedNight({ key, source, recordedAt }: Pick<UserFact, "key" | "source" | "recordedAt">) {
  const clear = getSleepHistoryClearBoundary();
  const isOfNight =
    source.refType === "night" || source.refType === "checkin" || key === "pattern.correlation.headline";
  if (!clear || !isOfNight) return false;
  if (Date.parse(recordedAt) <= clear.at) return true;
  const { refId = "" } = source;
  return isCivilDate(refId) && refId <= clear.throughNight && !getSleepNight(refId);
}

export function isMemoryOfClearedNights(memory: MemoryEntry): boolean {
  const clear = getSleepHistoryClearBoundary();
  const { source, stableKey = "" } = memory;
  const isPattern = NIGHT_PATTERN.test(stableKey);
  if (!clear || !(isPattern || source === "sleep")) return false;
  return versionTime(memory) <= clear.at + (isPattern ? PATTERN_MS : 0);
}
