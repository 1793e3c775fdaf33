import { isAccountDataResetting } from "@/core/accountReset";
import { cycleOf } from "./pendingWrites";
import { getCbtiEpoch, getCbtiOwnerId, getCbtiPlanSync } from "./state";

/** Names the user, his login and his plan. A screen takes it when it opens, and does nothing once it has changed. */
export function getCbtiPlanScopeKey(): string | null {
  const plan = getCbtiPlanSync();
  const ownerId = getCbtiOwnerId();
  if (!ownerId || !plan || plan.status === "exited" || isAccountDataResetting()) return null;
  return JSON.stringify([ownerId, getCbtiEpoch(), plan.planId, cycleOf(plan), plan.startDate]);
}
