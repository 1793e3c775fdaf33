/*
 * Brings the stored programme in line with the server's. A refresh first asks for the plan, then
 * for the diary and the settlements if there is a plan, and only then enters the mutation queue to
 * commit the answers, repeat an exit still owed, drain the outbox and settle. Because the requests
 * run outside the queue, other changes can land meanwhile. The state noted before the first
 * request is therefore compared by identity with the one held afterwards, to tell which answers
 * are still good.
 */
import { type ApiUserSession, captureApiUserSession } from "@/features/user/account/captures";
import { fetchCbtiCurrent, fetchCbtiDiary, fetchCbtiSettlements, patchCbtiPlan } from "../api/cbtiClient";
import type { CbtiAction, CbtiCurrent, CbtiDiaryEntry, CbtiOutboxItem, CbtiSettlement, CbtiState } from "../types";
import { belongsToPlan, byNight, samePlanCycle } from "./pendingWrites";
import { marksAfterPause, newCycle, setPlan } from "./planCycle";
import { drainOutbox } from "./sending";
import { marksAfter, maybeRunSettlement, refreshNightFacts, sendAndSettle } from "./settling";
import {
  beginCbtiOperation,
  type CbtiOperation,
  emptyState,
  getCbtiStateSync,
  loadCbtiState,
  serializeMutation,
} from "./state";

/** A write that only lacked the way to the server is due now: there it is again. */
const dueNow = (item: CbtiOutboxItem) => (item.lastError === "network" ? { ...item, retryAt: 0 } : item);

/** Takes over what the server said, unless something newer was done meanwhile. */
function commitRefresh(
  operation: CbtiOperation,
  noted: CbtiState,
  current: CbtiCurrent,
  entries: CbtiDiaryEntry[] | null,
  settlements: CbtiSettlement[] | null,
): Promise<boolean> {
  const { plan } = current;
  // Works on the state at the time of the commit, not on the noted one, so an item queued during
  // the requests is still seen by the filter below.
  return operation.commit((state) => {
    const isSame = samePlanCycle(state.current?.plan, plan);
    // In another cycle the fields of the former one give way, but the outbox is put back whole:
    // the filter below decides item by item what still belongs.
    const held = isSame ? state : { ...state, ...newCycle(state), outbox: state.outbox };
    const confirmedOn = new Map(entries?.map(({ nightDate, clientUpdatedAt }) => [nightDate, clientUpdatedAt]));
    // An unsent night is dropped once the server holds a save of it that is as new or newer. Saved
    // here at 08:00 and confirmed with 08:00, it goes; confirmed with 07:50, it stays. A night
    // that the server did not list has no time to compare and stays too.
    const isOutdated = (item: CbtiState["outbox"][number]) =>
      item.type === "diary" &&
      Date.parse(confirmedOn.get(item.nightDate) ?? "") >= Date.parse(item.input.clientUpdatedAt);
    // The diary and the settlements are replaced only if their arrays are still the noted ones. A
    // null, from a failed request or for want of a plan, leaves what is held.
    return {
      current,
      fetchedAt: Date.now(),
      confirmedDiary:
        entries && state.confirmedDiary === noted.confirmedDiary ? byNight([...entries]) : held.confirmedDiary,
      settlements: settlements && state.settlements === noted.settlements ? settlements : held.settlements,
      outbox: state.outbox.filter((item) => belongsToPlan(item, plan) && !isOutdated(item)).map(dueNow),
      nightFacts: held.nightFacts,
      lastSettlementCheckOn: held.lastSettlementCheckOn,
      pendingExit: state.pendingExit && state.pendingExit.planId === plan?.planId ? state.pendingExit : null,
      ui: marksAfter(marksAfterPause(held, plan), held.settlements, current.lastSettlement),
    };
  });
}

/** Tells the server again of the plan's end that it has not taken yet, such as that of somebody in danger. */
export async function repeatExit(operation: CbtiOperation): Promise<void> {
  const { pendingExit, current } = getCbtiStateSync();
  const plan = current?.plan;
  if (!pendingExit || plan?.planId !== pendingExit.planId) return;
  const action: CbtiAction = { action: "exit", reason: pendingExit.reason };
  const result = await patchCbtiPlan(action, operation.session, plan.version);
  // On failure the pending exit stays stored, so the next refresh tries again.
  if (!result.ok || !(await operation.isCurrent())) return;
  await operation.commit(() => ({ pendingExit: null }));
  await setPlan(operation, result.data.plan);
}

/**
 * Answers "overtaken" only when the plan held was replaced during the requests, and then nothing
 * of the answer has been stored. "done" also covers a failed request and a user who has left.
 */
async function reconcile(operation: CbtiOperation, isForced: boolean): Promise<"done" | "overtaken"> {
  const noted = getCbtiStateSync();
  const answer = await fetchCbtiCurrent(operation.session);
  if (!(await operation.isCurrent())) return "done";
  // Failing to read the plan does not stop the writes: the queue is still tried against the plan
  // already held.
  if (!answer.ok) {
    await serializeMutation(() => sendAndSettle(operation));
    return "done";
  }
  const current = answer.data;
  const [diary, settled] = current.plan
    ? await Promise.all([fetchCbtiDiary(operation.session), fetchCbtiSettlements(operation.session)])
    : [null, null];
  return serializeMutation(async () => {
    // Asked again because the wait for earlier mutations may have outlasted the login.
    if (!(await operation.isCurrent())) return "done";
    const held = getCbtiStateSync().current;
    if (held !== noted.current) return "overtaken";
    // Within one cycle a lower version is an older answer: with 7 held and 6 fetched, nothing is
    // taken over. In another cycle the numbers are not compared.
    const isOlder =
      samePlanCycle(held?.plan, current.plan) && (held?.plan?.version ?? 0) > (current.plan?.version ?? 0);
    if (isOlder) return "done";
    const entries = diary?.ok ? diary.data.entries : null;
    await commitRefresh(operation, noted, current, entries, settled?.ok ? settled.data.settlements : null);
    await repeatExit(operation);
    const tookNight = await drainOutbox(operation);
    // A night just taken forces the settlement even if today's check has already been made.
    await maybeRunSettlement(isForced || tookNight, operation);
    // A bed brings its night without anybody's doing, and maybe after today's question.
    if (await refreshNightFacts(operation)) await maybeRunSettlement(true, operation);
    return "done";
  });
}

let running: { session: ApiUserSession; refresh: Promise<CbtiState> } | null = null;

async function refreshFor(session: ApiUserSession, isForced: boolean): Promise<CbtiState> {
  const operation = await beginCbtiOperation(session);
  if (!operation) return emptyState();
  // What the user did while the server was asked makes its answer old: ask once more.
  if ((await reconcile(operation, isForced)) === "overtaken") await reconcile(operation, isForced);
  return (await operation.isCurrent()) ? getCbtiStateSync() : emptyState();
}

/** The state after the server was asked for all of it. Calls of one login share a run. */
export async function refreshCbti({ forceSettlement = false } = {}): Promise<CbtiState> {
  const session = await captureApiUserSession().catch(() => null);
  if (!session) return loadCbtiState();
  const isShared = running?.session.userId === session.userId && running.session.generation === session.generation;
  if (running && isShared) return running.refresh;
  const refresh = refreshFor(session, forceSettlement).finally(() => {
    // A run for a newer login may have taken this place; only the run's own entry is cleared.
    if (running?.refresh === refresh) running = null;
  });
  // No await lies between the check for a shared run and this line, so two calls of one login
  // cannot both start one.
  running = { session, refresh };
  return refresh;
}
