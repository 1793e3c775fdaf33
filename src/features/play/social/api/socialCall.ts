import { createId } from "@/core/ids";
import { createLog } from "@/core/log";
import { asRecord, type JsonRecord } from "@/core/read";
import { callServer, type ServerFailure, type ServerRequest } from "@/features/user/account/serverCall";
import { failed } from "@/features/user/account/serverRaw";

const log = createLog("social-api");

/** Refused is not empty: a list that could not be had is a failure, and one without items an answer. */
export type SocialResult<T> = { ok: true; data: T } | ServerFailure;

/** The phone has no network. */
export const isOffline = (answer: SocialResult<unknown>): boolean => !answer.ok && answer.error === "network";

/** Not answered by the server itself: what was asked for may have been done all the same. */
export const isUnheard = (answer: SocialResult<unknown>): boolean =>
  !answer.ok && (["network", "timeout", "aborted", "invalid_body"].includes(answer.error) || answer.status >= 500);

/** Reads the answers that say no more than yes. */
export const isDone = ({ ok }: JsonRecord): true | undefined => (ok === true ? true : undefined);

export type SocialRequest = Pick<ServerRequest, "path" | "method" | "body" | "access" | "session"> & {
  /** Under one key the server does a thing once. Each call has its own, unless it is an earlier one's next try. */
  key?: string;
};

/** A phone's network may send a call again by itself, whatever the app does. */
function callSocial({ path, key = createId("social"), ...request }: SocialRequest) {
  const isDeed = request.method !== undefined || request.body !== undefined;
  const headers = isDeed ? { "Idempotency-Key": encodeURIComponent(key) } : undefined;
  return callServer({ ...request, path: `/social${path}`, headers });
}

/** `read` answers undefined for an answer that is none, or a no. */
export async function socialCall<T>(
  request: SocialRequest,
  read: (body: JsonRecord) => T | undefined,
): Promise<SocialResult<T>> {
  const answer = await callSocial(request);
  if (!answer.ok) {
    if (answer.status) log.warn(`/social${request.path}`, "failed:", answer.status, answer.error);
    return answer;
  }
  const data = read(asRecord(answer.data) ?? {});
  return data === undefined ? failed("refused", answer.status, answer.data) : { ok: true, data };
}

/** What the server says at any status, for those who show its words; without JSON it says nothing. */
export async function socialCallAllowError<T>(
  request: SocialRequest,
  read: (body: JsonRecord, isOk: boolean) => T,
): Promise<SocialResult<T>> {
  const answer = await callSocial(request);
  const isFinal = answer.ok || (answer.status > 0 && !["user_banned", "session_changed"].includes(answer.error));
  return isFinal ? { ok: true, data: read(asRecord(answer.data) ?? {}, answer.ok) } : answer;
}
