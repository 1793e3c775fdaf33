import { getAnalysisSourceKey, isUsableAnalysisNight, selectNightWindow } from "@/features/nights/sleep/nightAnalysis";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { tellsSleep } from "./figures";

/** The nights that an advice may be measured by. */
export interface AdviceBasis {
  anchorDate: NightDate;
  /** The usable nights of 30 days, whatever their source. */
  history: SleepNight[];
  /** Those of the last seven days that tell something of the sleep. */
  week: SleepNight[];
  observed: SleepNight | null;
  /** The nights of the observed night's own device. */
  sameSource: SleepNight[];
  recent: SleepNight[];
  /** The recent nights before the observed one. */
  baseline: SleepNight[];
}

export function selectAdviceBasis(
  lastNight: SleepNight | null,
  nights: readonly SleepNight[],
  anchorDate: NightDate,
): AdviceBasis {
  const history = selectNightWindow(nights, anchorDate, 30).filter(isUsableAnalysisNight);
  const observed = lastNight && isUsableAnalysisNight(lastNight) ? lastNight : null;
  const key = observed && getAnalysisSourceKey(observed);
  const sameSource = key
    ? history.filter((night) => getAnalysisSourceKey(night) === key && night.timezone === observed.timezone)
    : [];
  const recent = selectNightWindow(sameSource, anchorDate, 7);
  return {
    anchorDate,
    history,
    week: selectNightWindow(history, anchorDate, 7).filter(tellsSleep),
    observed,
    sameSource,
    recent,
    baseline: recent.filter(({ nightDate }) => nightDate < anchorDate),
  };
}
