/*
 * Speaks to the programme's part of the server and gives back results as values: either data in a
 * known form or an error code with a status. `cbtiFetch` makes the call, guards the session and
 * brings the errors into one vocabulary; `ask` adds a reader that tests the answer's form. The
 * exported calls mostly just choose a path, a body and a reader. Where a scope is given, plan and
 * cycle travel with the request, so that it names the round it belongs to.
 */
import { createLog } from "@/core/log";
import { asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { type ApiUserSession, isApiUserSessionCurrent } from "@/features/user/account/captures";
import { callServer, type ServerRequest } from "@/features/user/account/serverCall";
import type {
  CbtiAction,
  CbtiApiResult,
  CbtiCurrent,
  CbtiDiaryEntry,
  CbtiDiaryInput,
  CbtiJoinRequest,
  CbtiNightEvent,
  CbtiNightFact,
  CbtiNightPrefill,
  CbtiNightStatus,
  CbtiPlan,
  CbtiSettlement,
  CbtiTrack,
} from "../types";
import {
  readCurrent,
  readDiaryEntry,
  readNightEvent,
  readNightFact,
  readNightStatus,
  readPlan,
  readPrefill,
  readSettlement,
} from "./readRecords";

const log = createLog("cbti-api");
/** Somebody who lies awake waits no longer for what only makes an answer better. */
const NIGHT_LIMIT_MS = 4000;

/** The plan's cycle that a write belongs to. */
export type CbtiPlanScope = Pick<CbtiPlan, "planId" | "cycleId">;
type Failure = Extract<CbtiApiResult<never>, { ok: false }>;
type CbtiRequest = Pick<ServerRequest, "method" | "body" | "headers" | "timeoutMs">;

const failure = (error: string, status: number): Failure => ({ ok: false, error, status });
/**
 * Carries 502 so that `isOfflineFailure` counts a malformed answer as worth another try.
 */
const INVALID_ANSWER = failure("invalid_response", 502);

/** No answer, or one that says nothing of what was sent: worth another try. */
export const isOfflineFailure = ({ status }: { status: number }): boolean => status === 0 || status >= 500;

/** Every call to the programme's part of the server. Answers only what the session that asked may see. */
export async function cbtiFetch(
  path: string,
  request: CbtiRequest = {},
  session?: ApiUserSession,
): Promise<CbtiApiResult<unknown>> {
  // Without a session there is nothing to compare, and the call goes on. A check that rejects
  // counts as stale, so doubt stops the request.
  const isStale = async () => session && !(await isApiUserSessionCurrent(session).catch(() => false));
  // Asked before sending, so that nothing goes out for a session that has already been replaced.
  if (await isStale()) return failure("session_changed", 409);
  const answer = await callServer({ ...request, path: `/cbti${path}`, access: "user", session });
  // An answer of `undefined` is a failure even though the call itself went well; callers can rely
  // on `data` being there.
  if (answer.ok) return answer.data === undefined ? INVALID_ANSWER : { ok: true, data: answer.data };
  const { error, status } = answer;
  if (error === "session_changed") return failure(error, 409);
  if (error === "user_banned") return failure("banned", status);
  // A body that can't be read is told as 502 whatever status came with it, which makes it one to
  // retry.
  if (error === "invalid_body" || error === "no_body") return INVALID_ANSWER;
  // A refused token ends its own session; that it was refused says more than that it is over.
  if (status === 0 && (await isStale())) return failure("session_changed", 409);
  // Both end as status 0, the same as no connection, so `isOfflineFailure` is true for them.
  if (error === "timeout" || error === "aborted") return failure("network", 0);
  // Failures with status 0 aren't logged here.
  if (status) log.warn(path, "failed:", status, error);
  return failure(error, status);
}

/** The answer in its form; one without it is a server's fault, not a refusal. */
async function ask<T>(
  read: (answer: Record<string, unknown>) => T | undefined,
  ...call: Parameters<typeof cbtiFetch>
): Promise<CbtiApiResult<T>> {
  // Failures pass through untouched. A reader says "wrong form" by returning `undefined`, which
  // becomes INVALID_ANSWER; that is why the readers below end in `x && {...}`.
  const answer = await cbtiFetch(...call);
  if (!answer.ok) return answer;
  const record = asRecord(answer.data);
  const data = record && read(record);
  return data === undefined ? INVALID_ANSWER : { ok: true, data };
}

const queryOf = (fields: Record<string, string>) => `?${new URLSearchParams(fields)}`;
const planOf = ({ plan }: Record<string, unknown>) => {
  const read = readPlan(plan);
  return read && { plan: read };
};
/**
 * The loose `!= null` leaves out both null and undefined, but would keep a cycle 0: `{ planId:
 * "p", cycleId: null }` gives `{ planId: "p" }`.
 */
const scopeFields = ({ planId, cycleId }: CbtiPlanScope) => ({ planId, ...(cycleId != null && { cycleId }) });

export const fetchCbtiCurrent = (session?: ApiUserSession): Promise<CbtiApiResult<CbtiCurrent>> =>
  ask(readCurrent, "/plans/current", {}, session);

export interface CbtiNightFacts {
  planId: string;
  cycleId: number | null;
  nights: CbtiNightFact[];
}

export function fetchCbtiNightFacts(
  from: string,
  to: string,
  plan: CbtiPlanScope,
  session?: ApiUserSession,
): Promise<CbtiApiResult<CbtiNightFacts>> {
  const { planId, cycleId } = plan;
  const query = queryOf({ from, to, planId, ...(cycleId != null && { cycleId: String(cycleId) }) });
  const read = (answer: Record<string, unknown>) => {
    // The list of nights is what decides whether the answer is valid. A missing cycle becomes null
    // and a missing plan id an empty text, so a caller that compares them with its own scope has
    // to expect both.
    const nights = asListOf(answer.nights, readNightFact);
    const cycle = asNumber(answer.cycleId) ?? null;
    return nights && { planId: asText(answer.planId) ?? "", cycleId: cycle, nights };
  };
  return ask(read, `/nights${query}`, {}, session);
}

/**
 * A range that starts and ends on the same date; the result is still a list.
 */
export const fetchCbtiNightFact = (nightDate: string, plan: CbtiPlanScope): Promise<CbtiApiResult<CbtiNightFacts>> =>
  fetchCbtiNightFacts(nightDate, nightDate, plan);

export const joinCbtiPlan = (
  request: CbtiJoinRequest,
  session?: ApiUserSession,
): Promise<CbtiApiResult<{ plan: CbtiPlan }>> => ask(planOf, "/plans", { method: "POST", body: request }, session);

/**
 * The revision that the caller last knew goes along with the change. It is spread after the
 * action, so a field of that name in the action can't replace it.
 */
export const patchCbtiPlan = (
  action: CbtiAction,
  session: ApiUserSession | undefined,
  expectedRevision: number,
): Promise<CbtiApiResult<{ plan: CbtiPlan }>> =>
  ask(planOf, "/plans/current", { method: "PATCH", body: { ...action, expectedRevision } }, session);

/**
 * Goes round `ask`, so the data comes back unread; success means just that the server answered
 * with some data.
 */
export const withdrawCbtiConsent = (session?: ApiUserSession): Promise<CbtiApiResult<unknown>> =>
  cbtiFetch("/consent/withdraw", { method: "POST" }, session);

export interface CbtiDiaryReceipt {
  entry: CbtiDiaryEntry;
  /** Another phone's later entry stands in place of this one. */
  conflict: boolean;
  energyEarned: number;
}

export function putCbtiDiary(
  nightDate: string,
  input: CbtiDiaryInput & { clientUpdatedAt: string },
  session: ApiUserSession | undefined,
  scope: CbtiPlanScope,
): Promise<CbtiApiResult<CbtiDiaryReceipt>> {
  // Without a readable entry there is no receipt. The other two are lenient: `conflict` needs an
  // exact `true`, and missing energy counts as 0.
  const read = ({ entry, conflict, energyEarned }: Record<string, unknown>) => {
    const taken = readDiaryEntry(entry);
    return taken && { entry: taken, conflict: conflict === true, energyEarned: asNumber(energyEarned) ?? 0 };
  };
  return ask(read, `/diary/${nightDate}`, { method: "PUT", body: { ...input, ...scopeFields(scope) } }, session);
}

export const fetchCbtiDiary = (session?: ApiUserSession): Promise<CbtiApiResult<{ entries: CbtiDiaryEntry[] }>> =>
  ask(
    (answer) => {
      const entries = asListOf(answer.entries, readDiaryEntry);
      return entries && { entries };
    },
    "/diary",
    {},
    session,
  );

export async function postCbtiNightEvents(
  events: CbtiNightEvent[],
  session: ApiUserSession | undefined,
  scope: CbtiPlanScope,
): Promise<CbtiApiResult<{ inserted: number }>> {
  const body = { events, ...scopeFields(scope) };
  const answer = await cbtiFetch("/night-events", { method: "POST", body }, session);
  if (!answer.ok) return answer;
  // A missing count becomes -1 and so fails the range test below. For three events, 0 to 3 are
  // accepted, while 4 or 1.5 are refused; fewer than were sent is no error. The refusal has status
  // 502, so it may be retried.
  const inserted = asNumber(asRecord(answer.data)?.inserted) ?? -1;
  const isReceipt = Number.isInteger(inserted) && inserted >= 0 && inserted <= events.length;
  return isReceipt ? { ok: true, data: { inserted } } : failure("invalid_event_receipt", 502);
}

export const fetchCbtiNightEvents = (nightDate: string): Promise<CbtiApiResult<{ events: CbtiNightEvent[] }>> =>
  ask(
    (answer) => {
      const events = asListOf(answer.events, readNightEvent);
      return events && { events };
    },
    `/night-events${queryOf({ nightDate })}`,
    { timeoutMs: NIGHT_LIMIT_MS },
  );

export const runCbtiSettlement = (
  client: null,
  session?: ApiUserSession,
): Promise<CbtiApiResult<{ plan: CbtiPlan; settlement: CbtiSettlement | null }>> =>
  ask(
    (answer) => {
      const plan = readPlan(answer.plan);
      // The plan is required, but a settlement that is missing or can't be read becomes null and
      // the call still succeeds.
      return plan && { plan, settlement: readSettlement(answer.settlement) ?? null };
    },
    "/settlements",
    { method: "POST", body: { client } },
    session,
  );

export const fetchCbtiSettlements = (
  session?: ApiUserSession,
): Promise<CbtiApiResult<{ settlements: CbtiSettlement[] }>> =>
  ask(
    (answer) => {
      const settlements = asListOf(answer.settlements, readSettlement);
      return settlements && { settlements };
    },
    "/settlements",
    {},
    session,
  );

export interface CbtiAnswers {
  kind: "isi" | "ess";
  phase: "baseline" | "final";
  /** One score for each question, in their order. */
  answers: number[];
}

export interface CbtiAnswersReceipt {
  plan: CbtiPlan;
  assignment: { track: CbtiTrack } | null;
}

export const submitCbtiQuestionnaire = (
  body: CbtiAnswers,
  session?: ApiUserSession,
  scope?: CbtiPlanScope,
): Promise<CbtiApiResult<CbtiAnswersReceipt>> =>
  ask(
    (answer) => {
      const plan = readPlan(answer.plan);
      // A track outside these three leaves `assignment` null without spoiling the receipt; "none"
      // is a track of its own and not the same as null.
      const track = asOneOf(asRecord(answer.assignment)?.track, ["full", "gentle", "none"]);
      return plan && { plan, assignment: track ? { track } : null };
    },
    "/questionnaires",
    { method: "POST", body: { ...body, ...(scope && scopeFields(scope)) } },
    session,
  );

export const fetchCbtiNightStatus = (
  session?: ApiUserSession,
): Promise<CbtiApiResult<{ status: CbtiNightStatus | null }>> =>
  ask(({ status }) => ({ status: readNightStatus(status) }), "/night/status", { timeoutMs: NIGHT_LIMIT_MS }, session);

/**
 * Without a date the query is left out altogether, not sent empty.
 */
export const fetchCbtiNightPrefill = (nightDate?: string): Promise<CbtiApiResult<{ prefill: CbtiNightPrefill }>> =>
  ask(
    (answer) => {
      const prefill = readPrefill(answer.prefill);
      return prefill && { prefill };
    },
    `/night/prefill${nightDate ? queryOf({ nightDate }) : ""}`,
  );

/**
 * Hands on the data as `unknown`: the caller has to test its form.
 */
export const fetchCbtiNightSummaries = (from: string): Promise<CbtiApiResult<unknown>> =>
  cbtiFetch(`/night/summaries${queryOf({ from })}`);
