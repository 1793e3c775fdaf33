import {
  type CbtiAnswers,
  type CbtiAnswersReceipt,
  joinCbtiPlan,
  patchCbtiPlan,
  submitCbtiQuestionnaire,
  withdrawCbtiConsent,
} from "../api/cbtiClient";
import type { CbtiAction, CbtiApiResult, CbtiDiaryEntry, CbtiJoinRequest, CbtiPlan } from "../types";
import { samePlanCycle } from "./pendingWrites";
import { newCycle, setPlan } from "./planCycle";
import { refreshCbti, repeatExit } from "./refresh";
import { drainOutbox } from "./sending";
import { maybeRunSettlement, refreshNightFacts } from "./settling";
import {
  beginCbtiOperation,
  type CbtiOperation,
  getCbtiPlanSync,
  getCbtiStateSync,
  NO_MARKS,
  serializeMutation,
} from "./state";
import { clearCbtiWorries } from "./worries";

export { getCbtiPlanScopeKey } from "./planScope";
export { refreshCbti } from "./refresh";
export { cbtiToday } from "./settling";
export { type CbtiRuntimeSnapshot, diaryToCore, getCbtiRuntimeSnapshot } from "./snapshot";
export {
  drainCbtiPersistence,
  getCbtiPlanSync,
  getCbtiStateSync,
  isCbtiLoaded,
  loadCbtiState,
  resetCbtiMemory,
  subscribeCbti,
  updateCbtiUi,
} from "./state";

type Stale = Extract<CbtiApiResult<never>, { ok: false }>;
const NO_SESSION: Stale = { ok: false, error: "no_session", status: 0 };
const SESSION_CHANGED: Stale = { ok: false, error: "session_changed", status: 409 };

export const getDiaryEntrySync = (nightDate: string): CbtiDiaryEntry | null =>
  getCbtiStateSync().diary.find((entry) => entry.nightDate === nightDate) ?? null;

const isSamePlan = (plan: CbtiPlan | null) => samePlanCycle(getCbtiPlanSync(), plan);
const refreshLater = (): void => void refreshCbti().catch(() => undefined);

/** One change of the programme, after every earlier one; refused once its user or its plan is another. */
async function mutate<T>(
  operation: CbtiOperation,
  plan: CbtiPlan | null | undefined,
  step: () => Promise<CbtiApiResult<T>>,
): Promise<CbtiApiResult<T>> {
  return serializeMutation(async () => {
    const isCurrent = (await operation.isCurrent()) && (plan === undefined || isSamePlan(plan));
    if (!isCurrent) return SESSION_CHANGED;
    const result = await step();
    return !result.ok || (await operation.isCurrent()) ? result : SESSION_CHANGED;
  });
}

export async function joinCbti(request: CbtiJoinRequest): Promise<CbtiApiResult<CbtiPlan>> {
  const operation = await beginCbtiOperation();
  if (!operation) return NO_SESSION;
  const result = await mutate(operation, undefined, async () => {
    // The end of a former plan that the server hasn't heard of must not end the new one.
    await repeatExit(operation);
    const answer = await joinCbtiPlan(request, operation.session);
    if (!answer.ok) return answer;
    if (!(await operation.isCurrent())) return SESSION_CHANGED;
    await operation.commit(() => ({ pendingExit: null }));
    await setPlan(operation, answer.data.plan);
    return { ok: true, data: answer.data.plan };
  });
  if (result.ok) refreshLater();
  return result;
}

/** Actions after which nobody takes the former round's nights any more: those that still wait go first. */
const MAY_END_ROUND: readonly CbtiAction["action"][] = ["resume", "relapse_restart", "restart_baseline"];

async function changePlan(action: CbtiAction, { session }: CbtiOperation): Promise<CbtiApiResult<{ plan: CbtiPlan }>> {
  const plan = getCbtiPlanSync();
  const answer = await patchCbtiPlan(action, session, plan?.version ?? 0);
  // The plan is over already: the first answer was lost, or another phone was faster.
  const isOver = !answer.ok && answer.error === "no_plan" && action.action === "exit";
  return isOver && plan ? { ok: true, data: { plan: { ...plan, status: "exited" } } } : answer;
}

async function tryAction(
  action: CbtiAction,
  noted: CbtiPlan | null,
  operation: CbtiOperation,
): Promise<CbtiApiResult<CbtiPlan | null>> {
  return mutate<CbtiPlan | null>(operation, noted, async () => {
    if (MAY_END_ROUND.includes(action.action)) await drainOutbox(operation);
    const answer = await changePlan(action, operation);
    if (!answer.ok) return answer;
    if (!(await operation.isCurrent())) return SESSION_CHANGED;
    await setPlan(operation, answer.data.plan);
    const isNewRound = action.action === "restart_baseline" || action.action === "relapse_restart";
    if (isNewRound) await operation.commit(newCycle);
    if (action.action === "resume" || action.action === "set_wake_anchor") await maybeRunSettlement(true, operation);
    return { ok: true, data: getCbtiPlanSync() };
  });
}

export async function applyCbtiAction(action: CbtiAction): Promise<CbtiApiResult<CbtiPlan | null>> {
  const operation = await beginCbtiOperation();
  if (!operation) return NO_SESSION;
  const plan = getCbtiPlanSync();
  // Somebody in danger must not stay in the programme because a call was lost.
  const isVital = action.action === "exit" && action.reason === "crisis" && plan !== null;
  if (isVital) await operation.commit(() => ({ pendingExit: { planId: plan.planId, reason: action.reason } }));
  let result = await tryAction(action, plan, operation);
  if (!result.ok && result.error === "revision_conflict") {
    await refreshCbti();
    if (getCbtiPlanSync() && isSamePlan(plan)) result = await tryAction(action, plan, operation);
  }
  if (result.ok && isVital) await operation.commit(() => ({ pendingExit: null }));
  if (result.ok || result.status === 409) refreshLater();
  return result;
}

export async function withdrawCbti(): Promise<CbtiApiResult<unknown>> {
  const operation = await beginCbtiOperation();
  if (!operation) return NO_SESSION;
  const result = await mutate(operation, undefined, async () => {
    const answer = await withdrawCbtiConsent(operation.session);
    if (!answer.ok) return answer;
    if (!(await operation.isCurrent())) return SESSION_CHANGED;
    await operation.commit((state) => ({ ...newCycle(state), current: null, pendingExit: null, ui: NO_MARKS }));
    await clearCbtiWorries(operation.session);
    return answer;
  });
  if (result.ok) refreshLater();
  return result;
}

export async function submitCbtiAnswers(
  kind: CbtiAnswers["kind"],
  phase: CbtiAnswers["phase"],
  answers: number[],
): Promise<CbtiApiResult<CbtiAnswersReceipt>> {
  const operation = await beginCbtiOperation();
  if (!operation) return NO_SESSION;
  const plan = getCbtiPlanSync();
  return mutate(operation, plan, async () => {
    const body = { kind, phase, answers };
    const answer = await submitCbtiQuestionnaire(body, operation.session, plan ?? undefined);
    if (!answer.ok) return answer;
    if (!(await operation.isCurrent())) return SESSION_CHANGED;
    await setPlan(operation, answer.data.plan);
    await maybeRunSettlement(true, operation);
    await refreshNightFacts(operation);
    return answer;
  });
}
