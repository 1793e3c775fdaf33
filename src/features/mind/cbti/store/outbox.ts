import { TimeLimitError, withTimeLimit } from "@/core/async";
import { momentAfter } from "@/core/time";
import type { ApiUserSession } from "@/features/user/account/captures";
import type {
  CbtiDiaryEntry,
  CbtiDiaryInput,
  CbtiNightEvent,
  CbtiNightEventKind,
  CbtiOutboxItem,
  CbtiPlan,
} from "../types";
import { belongsToPlan } from "./pendingWrites";
import { getCbtiPlanScopeKey } from "./planScope";
import { enqueue, isTransient, outcomeOf } from "./sending";
import { sendAndSettle } from "./settling";
import { beginCbtiOperation, type CbtiOperation, getCbtiPlanSync, getCbtiStateSync, serializeMutation } from "./state";

/** The night is safe on the phone: nobody who has just woken waits longer than this for the server. */
const SAVE_WAIT_MS = 6000;

export interface CbtiDiarySave {
  entry: CbtiDiaryEntry;
  /** Stored on the phone; the server gets it later. */
  queued: boolean;
  conflict: boolean;
  energyEarned: number;
}

const runningPlan = (): CbtiPlan | null => {
  const plan = getCbtiPlanSync();
  return plan && plan.status !== "exited" ? plan : null;
};

const entryOf = (nightDate: string) => getCbtiStateSync().diary.find((entry) => entry.nightDate === nightDate) ?? null;

/** What became of a night that is stored on the phone. */
function receiptOf(item: CbtiOutboxItem, nightDate: string): CbtiDiarySave {
  const result = outcomeOf(item);
  const entry = (result?.ok && result.data.entry) || entryOf(nightDate);
  if (!entry || (result && !result.ok && !isTransient(result))) {
    throw new Error(result && !result.ok ? result.error : "local_save_failed");
  }
  const { conflict = false, energyEarned = 0 } = result?.ok ? result.data : {};
  return { entry, queued: !result?.ok, conflict, energyEarned };
}

/** Fails with "no_session", "no_plan", "session_changed", "outbox_full", "local_save_failed" or the server's code. */
export async function saveCbtiDiary(nightDate: string, input: CbtiDiaryInput): Promise<CbtiDiarySave> {
  const operation = await beginCbtiOperation();
  if (!operation) throw new Error("no_session");
  const plan = runningPlan();
  if (!plan) throw new Error("no_plan");
  // The entry is later than the one that it replaces, though another phone's clock ran ahead.
  const clientUpdatedAt = momentAfter([entryOf(nightDate)?.clientUpdatedAt]);
  // The entry is on the phone at once: a call that hangs must not hold it up.
  const item = await enqueue({ type: "diary", nightDate, input: { ...input, clientUpdatedAt } }, plan, operation);
  const sent = serializeMutation(() => sendAndSettle(operation));
  await withTimeLimit(sent, SAVE_WAIT_MS).catch((failure) => {
    if (!(failure instanceof TimeLimitError)) throw failure;
  });
  if (!(await operation.isCurrent()) || !belongsToPlan(item, getCbtiPlanSync())) throw new Error("session_changed");
  return receiptOf(item, nightDate);
}

let lastNumber = 0;

export function makeCbtiEventId(kind: string, nightDate: string, at = Date.now()): string {
  lastNumber = (lastNumber + 1) % 1000;
  return `app:${kind}:${nightDate}:${at}:${lastNumber}`;
}

/** Answers the event's id, also when it could not be kept. `scopeKey`: only while this plan is still the one. */
export async function recordCbtiNightEvent(
  kind: CbtiNightEventKind,
  nightDate: string,
  payload: Record<string, unknown> = {},
  source: CbtiNightEvent["source"] = "app",
  occurredAt: Date | number = Date.now(),
  scopeKey?: string | null,
): Promise<string> {
  const eventId = makeCbtiEventId(kind, nightDate);
  const event = { eventId, nightDate, kind, occurredAt: new Date(occurredAt).toISOString(), source, payload };
  try {
    const operation = await beginCbtiOperation();
    const plan = runningPlan();
    const isOfPlan = scopeKey === undefined || scopeKey === getCbtiPlanScopeKey();
    if (!operation || !plan || !isOfPlan) return eventId;
    await enqueue({ type: "events", events: [event] }, plan, operation);
    await serializeMutation(() => sendAndSettle(operation));
  } catch {
    // The night goes on without this event.
  }
  return eventId;
}

export async function flushCbtiOutbox(session?: ApiUserSession): Promise<void> {
  const operation = await beginCbtiOperation(session);
  if (operation) await serializeMutation(() => sendAndSettle(operation));
}

export const pendingOutboxCount = (): number =>
  getCbtiStateSync().outbox.filter(({ permanentFailure }) => !permanentFailure).length;

export interface CbtiOutboxFailure {
  id: string;
  type: CbtiOutboxItem["type"];
  nightDate: string | null;
  lastError: string | null;
  attempts: number;
}

function failureOf(item: CbtiOutboxItem): CbtiOutboxFailure {
  const { type, planId, lastError, attempts } = item;
  const isDiary = item.type === "diary";
  const eventIds = isDiary ? [] : item.events.map(({ eventId }) => eventId).sort();
  return {
    id: [planId, type, isDiary ? item.nightDate : eventIds.join(",")].join(":"),
    type,
    nightDate: isDiary ? item.nightDate : (item.events[0]?.nightDate ?? null),
    lastError,
    attempts,
  };
}

const failedItems = () => getCbtiStateSync().outbox.filter(({ permanentFailure }) => permanentFailure);
const findFailed = (id: string) => failedItems().find((item) => failureOf(item).id === id);

export const listCbtiOutboxFailures = (): CbtiOutboxFailure[] => failedItems().map(failureOf);

/** Deals with an item that was refused; answers whether such a failure was there and could be dealt with. */
async function settleFailure(
  id: string,
  settle: (item: CbtiOutboxItem, operation: CbtiOperation) => Promise<boolean>,
): Promise<boolean> {
  const operation = await beginCbtiOperation();
  if (!operation) return false;
  return serializeMutation(async () => {
    const item = (await operation.isCurrent()) ? findFailed(id) : undefined;
    return item ? settle(item, operation) : false;
  });
}

export const retryCbtiOutboxFailure = (id: string): Promise<boolean> =>
  settleFailure(id, async (item, operation) => {
    if (!belongsToPlan(item, getCbtiPlanSync())) return false;
    const again: CbtiOutboxItem = { ...item, permanentFailure: false, retryAt: 0, lastError: null };
    await operation.commit(({ outbox }) => ({ outbox: outbox.map((other) => (other === item ? again : other)) }));
    await sendAndSettle(operation);
    return true;
  });

export const discardCbtiOutboxFailure = (id: string): Promise<boolean> =>
  settleFailure(id, async (item, operation) => {
    await operation.commit(({ outbox }) => ({ outbox: outbox.filter((other) => other !== item) }));
    return true;
  });
