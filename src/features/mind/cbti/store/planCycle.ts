import { localClock } from "@/core/time";
import { isPlanPaused } from "../copy/builders";
import type { CbtiCurrent, CbtiPlan, CbtiState, CbtiUiMarks } from "../types";
import { samePlanCycle } from "./pendingWrites";
import type { CbtiOperation } from "./state";

/** What one cycle of a plan leaves behind for the next: nothing. */
export const newCycle = ({ ui }: CbtiState) => ({
  confirmedDiary: [],
  nightFacts: [],
  settlements: [],
  outbox: [],
  lastSettlementCheckOn: null,
  ui: { ...ui, seenSettlementDay: null },
});

/**
 * The marks after a pause. In it the user is left alone, also about its last night: on the day on which it ends no
 * diary opens by itself.
 */
export function marksAfterPause({ current, ui }: CbtiState, plan: CbtiPlan | null): CbtiUiMarks {
  const isResumed = current?.plan && isPlanPaused(current.plan) && plan && !isPlanPaused(plan);
  return isResumed ? { ...ui, diaryPromptedOn: localClock().date } : ui;
}

const onlyPlan = (plan: CbtiPlan): CbtiCurrent => ({
  plan,
  flags: { modeKillSwitch: false, leaveBedPromptsOff: false },
  currentConsentVersion: plan.consentVersion,
  consent: null,
  lastExit: null,
  lastSettlement: null,
});

export const setPlan = (operation: CbtiOperation, plan: CbtiPlan): Promise<boolean> =>
  operation.commit((state) => {
    const { current } = state;
    if (!current) return { current: onlyPlan(plan) };
    const ui = marksAfterPause(state, plan);
    if (samePlanCycle(current.plan, plan) && plan.status !== "exited") return { current: { ...current, plan }, ui };
    return { ...newCycle({ ...state, ui }), current: { ...current, plan, lastSettlement: null } };
  });
