import { getPlanMode, planBlocks } from "@/features/mind/cbti/usePlanMode";
import { getLastNight } from "@/features/nights/sleep/lastNight";
import { analysisMetricValue } from "@/features/nights/sleep/nightAnalysis";

/** 0 when unknown; undefined while the sleep programme lets nobody judge a night. */
export function lastNightScore(): number | undefined {
  if (planBlocks("sleepScorePrimary", getPlanMode())) return undefined;
  const night = getLastNight();
  return (night && analysisMetricValue(night, "score")) ?? 0;
}
