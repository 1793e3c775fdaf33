import { useSyncExternalStore } from "react";
import { getSleepInsightScope, subscribeSleepInsightScope } from "@/features/user/account/insightScope";
import { EMPTY_SLEEP_DAILY_PIPELINE, ensureSleepDailyPipeline, type SleepInsightInput } from "./dailyPipeline";

export const useSleepInsightScope = () =>
  useSyncExternalStore(subscribeSleepInsightScope, getSleepInsightScope, getSleepInsightScope);

/** Insight and advice for the nights that a screen shows; nothing while it is hidden. */
export function useSleepDailyPipeline(input: SleepInsightInput, enabled = true) {
  const scope = useSleepInsightScope();
  return enabled ? ensureSleepDailyPipeline(input, scope) : EMPTY_SLEEP_DAILY_PIPELINE;
}
