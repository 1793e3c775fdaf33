import { DAY_MS } from "@/core/time";
import { isMemoryOfClearedNights } from "./clearedNights";
import { getUserFactByStableKey } from "./facts/ledgerState";
import { memoryIdentity, timeOf, versionTime } from "./memoryEntry";
import type { MemoryEntry } from "./types";

const EPISODE_LIFE_MS = 90 * DAY_MS;
const PATTERN_LIFE_MS = 30 * DAY_MS;

/** Whether the memory may reach the AI, if the user lets it. */
export function isMemoryAvailableForAi(entry: MemoryEntry, now = Date.now()): boolean {
  const { kind, source, inactive, pending, sourceVerified, createdAt } = entry;
  if (inactive || pending || isMemoryOfClearedNights(entry)) return false;
  if (kind === "episode") {
    return (source !== "chat" || sourceVerified === true) && now - timeOf(createdAt) < EPISODE_LIFE_MS;
  }
  return kind !== "pattern" || now - versionTime(entry) < PATTERN_LIFE_MS;
}

/** Whether the memory reaches the AI: the user's switch on it decides, and without one the switch of its fact. */
export function isMemoryActive(entry: MemoryEntry, now = Date.now()): boolean {
  if (!isMemoryAvailableForAi(entry, now)) return false;
  return entry.aiEligible ?? getUserFactByStableKey(memoryIdentity(entry))?.aiEligible ?? true;
}
