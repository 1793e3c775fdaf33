import { isOfflineFailure, postCbtiNightEvents, putCbtiDiary } from "../api/cbtiClient";
import type { CbtiApiResult, CbtiDiaryEntry, CbtiOutboxItem, CbtiPlan, CbtiState } from "../types";
import { belongsToPlan, withNight } from "./pendingWrites";
import { type CbtiOperation, getCbtiPlanSync, getCbtiStateSync } from "./state";

/** The queue of writes that the server has not taken yet, and its way there. */
const MOST_WAITING = 200;
const FIRST_PAUSE_MS = 2000;
const LONGEST_PAUSE_MS = 300_000;

type SendResult = CbtiApiResult<{
  entry?: CbtiDiaryEntry;
  conflict?: boolean;
  energyEarned?: number;
  inserted?: number;
}>;
type Failure = Extract<SendResult, { ok: false }>;
export type NewItem = Omit<Extract<CbtiOutboxItem, { type: "diary" }>, keyof Bookkeeping> | NewEvents;
type NewEvents = Omit<Extract<CbtiOutboxItem, { type: "events" }>, keyof Bookkeeping>;
type Bookkeeping = Pick<
  CbtiOutboxItem,
  "planId" | "planStartDate" | "cycleId" | "attempts" | "retryAt" | "lastError" | "permanentFailure"
>;

/**
 * An expired session refuses the caller, not what he sends; and an answer without a word of the programme's server comes
 * from a network or a door on the way there.
 */
export const isTransient = ({ status, error }: Pick<Failure, "status" | "error">): boolean =>
  isOfflineFailure({ status }) ||
  [401, 408, 429].includes(status) ||
  error === "session_changed" ||
  error === `http_${status}`;

/** Events that the plan can do without. */
const MINOR: readonly string[] = ["app_foreground", "night_chat"];

/** Events that were refused for good make room first, then, for a night, those that matter least: the oldest of each. */
function makeRoom(outbox: CbtiOutboxItem[], isForNight: boolean): CbtiOutboxItem[] {
  const excess = outbox.length - MOST_WAITING + 1;
  if (excess <= 0) return outbox;
  const events = outbox.flatMap((item) => (item.type === "events" ? [item] : []));
  const refused = events.filter(({ permanentFailure }) => permanentFailure);
  const minor = isForNight ? events.filter((item) => item.events.every(({ kind }) => MINOR.includes(kind))) : [];
  const dropped = new Set<CbtiOutboxItem>([...new Set([...refused, ...minor])].slice(0, excess));
  return outbox.filter((item) => !dropped.has(item));
}

/** Stored at once, whatever else is under way. Fails with "outbox_full" or "local_save_failed". */
export async function enqueue(item: NewItem, plan: CbtiPlan, operation: CbtiOperation): Promise<CbtiOutboxItem> {
  const queued = {
    ...item,
    planId: plan.planId,
    planStartDate: plan.startDate,
    cycleId: plan.cycleId,
    attempts: 0,
    retryAt: 0,
    lastError: null,
    permanentFailure: false,
  } as CbtiOutboxItem;
  const isReplaced = (other: CbtiOutboxItem) =>
    item.type === "diary" && other.type === "diary" && other.nightDate === item.nightDate;
  const before = getCbtiStateSync().outbox;
  const ofPlan = before.filter((other) => belongsToPlan(other, plan) && !isReplaced(other));
  const kept = makeRoom(ofPlan, item.type === "diary");
  if (kept.length >= MOST_WAITING) throw new Error("outbox_full");
  if (await operation.commit(() => ({ outbox: [...kept, queued] }))) return queued;
  // What the item replaced comes back; whatever else was sent or queued meanwhile stays as it is.
  const replaced = before.filter((other) => !kept.includes(other));
  await operation.commit(({ outbox }) =>
    outbox.includes(queued) ? { outbox: [...replaced, ...outbox.filter((other) => other !== queued)] } : {},
  );
  throw new Error("local_save_failed");
}

function send(item: CbtiOutboxItem, plan: CbtiPlan, { session }: CbtiOperation): Promise<SendResult> {
  const scope = { planId: item.planId, cycleId: item.cycleId ?? plan.cycleId };
  return item.type === "events"
    ? postCbtiNightEvents(item.events, session, scope)
    : putCbtiDiary(item.nightDate, item.input, session, scope);
}

const isDue = ({ retryAt }: CbtiOutboxItem, now = Date.now()) =>
  // A time further away than any pause lasts was set by a clock that ran ahead.
  retryAt <= now || retryAt > now + LONGEST_PAUSE_MS;

/** The server answers, but fails on this item again and again: it must not hold up all that came after it. */
const isStuck = ({ attempts, lastError }: CbtiOutboxItem) => attempts >= 3 && lastError !== "network";

const taken = (item: CbtiOutboxItem, entry: CbtiDiaryEntry | undefined) => (state: CbtiState) => ({
  outbox: state.outbox.filter((other) => other !== item),
  ...(entry && { confirmedDiary: withNight(state.confirmedDiary, entry) }),
});

function refused(item: CbtiOutboxItem, failure: Failure): CbtiOutboxItem {
  const attempts = item.attempts + 1;
  const isPassing = isTransient(failure);
  const pause = Math.min(LONGEST_PAUSE_MS, FIRST_PAUSE_MS * 2 ** Math.min(attempts - 1, 8));
  return {
    ...item,
    attempts,
    retryAt: isPassing ? Date.now() + pause : 0,
    lastError: failure.error,
    permanentFailure: !isPassing,
  };
}

/** How each item fared when it was sent, whoever sent it: the save that queued it may still be waiting its turn. */
const outcomes = new WeakMap<CbtiOutboxItem, SendResult>();
export const outcomeOf = (item: CbtiOutboxItem): SendResult | undefined => outcomes.get(item);

/**
 * Sends what is due, in its order. Answers whether the server took a night. Many are written off at once: what a crash
 * sends twice, the server knows.
 */
export async function drainOutbox(operation: CbtiOperation): Promise<boolean> {
  let tookNight = false;
  let failures = 0;
  for (const item of getCbtiStateSync().outbox) {
    if (!(await operation.isCurrent())) break;
    const { current, outbox } = getCbtiStateSync();
    const plan = current?.plan;
    // A newer save of the same night may have taken its place.
    if (!belongsToPlan(item, plan) || item.permanentFailure || !outbox.includes(item)) continue;
    if (!isDue(item)) {
      if (isStuck(item)) continue;
      break;
    }
    const result = await send(item, plan, operation);
    if (!(await operation.isCurrent()) || !belongsToPlan(item, getCbtiPlanSync())) break;
    outcomes.set(item, result);
    if (result.ok) {
      tookNight ||= item.type === "diary";
      operation.show(taken(item, result.data.entry));
      continue;
    }
    const next = refused(item, result);
    operation.show((state) => ({ outbox: state.outbox.map((other) => (other === item ? next : other)) }));
    if (next.permanentFailure) continue;
    failures += 1;
    if (!isStuck(next) || failures > 1) break;
  }
  await operation.commit(() => ({}));
  return tookNight;
}
