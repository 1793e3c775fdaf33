import { getPlanMode, planBlocks } from "@/features/mind/cbti/usePlanMode";
import { getArchivedSleepScore } from "@/features/nights/sleep/displayNight";
import { getLastNight } from "@/features/nights/sleep/lastNight";

/** 0 when unknown; undefined while the sleep programme lets nobody judge a night. */
export function lastNightScore(): number | undefined {
  if (planBlocks("sleepScorePrimary", getPlanMode())) return undefined;
  const night = getLastNight();
  return (night && getArchivedSleepScore(night)) ?? 0;
}
