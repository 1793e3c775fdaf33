import type { CbtiCurrent, CbtiPlan, CbtiState } from "../types";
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
    if (samePlanCycle(current.plan, plan) && plan.status !== "exited") return { current: { ...current, plan } };
    return { ...newCycle(state), current: { ...current, plan, lastSettlement: null } };
  });
