import { getAnalysisSourceKey, isUsableAnalysisNight, selectNightWindow } from "@/features/nights/sleep/nightAnalysis";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";

/** The nights that an advice may be measured by. */
export interface AdviceBasis {
  anchorDate: NightDate;
  /** The usable nights of 30 days, whatever their source. */
  history: SleepNight[];
  /** The usable ones of the last seven days. */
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
    week: selectNightWindow(history, anchorDate, 7),
    observed,
    sameSource,
    recent,
    baseline: recent.filter(({ nightDate }) => nightDate < anchorDate),
  };
}
