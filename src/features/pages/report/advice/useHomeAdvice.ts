import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { withTodaysFigures } from "@/features/mind/insights/advice/heldAdvice";
import { isHomeAdviceActionAllowed } from "@/features/mind/insights/advice/selection";
import type { HomeAdviceDetail } from "@/features/mind/insights/advice/types";
import type { AdviceExperiment } from "@/features/mind/insights/experiments/types";
import { useSleepDailyPipeline } from "@/features/mind/insights/pipeline/useDailyPipeline";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { NightDate } from "@/features/nights/sleep/types";
import { useSleepConsumption } from "@/features/nights/sleep/useSleepConsumption";
import { useLive } from "@/ui";
import { useLatestExperiment } from "../useLatestExperiment";

/** A running trial keeps its advice in sight, unless somebody should see a doctor. */
function currentDetail(todays: HomeAdviceDetail | null, experiment: AdviceExperiment | null) {
  const tried = experiment?.status === "active" ? experiment.adviceDetailSnapshot : undefined;
  const isHeld = tried && isHomeAdviceActionAllowed(tried.adviceId) && todays?.action !== "expert_consultation";
  return isHeld ? tried : todays;
}

/** Which advice a page shows, and the trial that belongs to it. */
export function useHomeAdvice(isShown: boolean, nightDate?: NightDate) {
  const last = useLive(() => getLastNightDate());
  const isHistorical = nightDate !== undefined && nightDate !== last;
  const sleep = useSleepConsumption(isShown, isHistorical ? nightDate : undefined);
  const { lastNight, analysisRecentNights: nights, targetNightDate, ready } = sleep;
  const planMode = usePlanMode();
  const daily = useSleepDailyPipeline({ lastNight, recentNights: nights, planMode }, isShown);
  // Before the nights are read, a trial that is over would end as one without any.
  const latest = useLatestExperiment(nights, isShown && ready);
  const experiment = isHistorical || latest?.status === "abandoned" ? null : latest;
  const todays = lastNight?.nightDate === targetNightDate ? daily.adviceDetail : null;
  const shown = isHistorical ? todays : currentDetail(todays, experiment);
  const isHeld = shown !== todays && shown !== null;
  const detail = isHeld ? withTodaysFigures(shown, { lastNight, nights, insight: daily.insight }) : shown;
  const isMine = detail !== null && experiment?.sourceAdviceId === detail.adviceId;
  return {
    isHistorical,
    isReady: ready,
    detail,
    night: lastNight?.nightDate ?? nightDate,
    sleep,
    daily,
    /** The trial of this very advice. */
    experiment: isMine ? experiment : null,
    /** The trial of another advice. */
    otherTrial: !isMine && experiment?.status === "active" ? experiment : null,
  };
}
