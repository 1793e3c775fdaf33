import { useEffect, useState } from "react";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import {
  getSleepExperimentSync,
  refreshSleepExperiments,
  subscribeSleepExperiments,
} from "@/features/mind/insights/experiments/experimentStore";
import type { AdviceExperiment } from "@/features/mind/insights/experiments/types";
import { getSleepNightsSync } from "@/features/nights/sleep/nightStore";
import type { SleepNight } from "@/features/nights/sleep/types";

/** The latest trial, settled with the nights that are there now; the plan may pause it. */
export function useLatestExperiment(nights: readonly SleepNight[], isShown: boolean): AdviceExperiment | null {
  const [experiment, setExperiment] = useState(getSleepExperimentSync);
  const planMode = usePlanMode();
  // biome-ignore lint/correctness/useExhaustiveDependencies: settled anew under another plan
  useEffect(() => {
    if (!isShown) return;
    const read = () => setExperiment(getSleepExperimentSync());
    const release = subscribeSleepExperiments(read);
    refreshSleepExperiments(nights.length ? getSleepNightsSync() : []).then(read, read);
    return release;
  }, [nights, isShown, planMode]);
  return experiment;
}
