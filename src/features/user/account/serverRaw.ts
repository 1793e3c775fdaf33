import { asRecord, asText } from "@/core/read";
import { isApiEnabled } from "./apiConfig";
import { handleBannedApiResponse } from "./bannedUser";
import type { ApiUserSession } from "./captures";
import { type HttpRequest, type OpenAnswer, openRequest, readJson } from "./request";
import { startLimits } from "./requestLimits";
import { endRefusedSession, isRefusedToken, openCaller, type ServerAccess } from "./serverCaller";

export interface ServerRequest extends Omit<HttpRequest, "token" | "isOfUser"> {
  access: ServerAccess;
  /** The only session under which a user's call may go out. */
  session?: ApiUserSession;
}

export interface ServerFailure {
  ok: false;
  /** The server's own error code, or what went wrong on the way: "no_session", "session_changed", "timeout", … */
  error: string;
  /** 0 when the server gave no answer. */
  status: number;
  data?: unknown;
}

export const failed = (error: string, status = 0, data?: unknown): ServerFailure => ({
  ok: false,
  error,
  status,
  data,
});

/** Our own server says no, and has done nothing. What an ended session, or a network on the way there, answers decides nothing. */
export const isServersNo = ({ status, error }: ServerFailure): boolean =>
  status >= 400 &&
  status < 500 &&
  ![401, 408].includes(status) &&
  ![`http_${status}`, "session_changed", "user_banned"].includes(error);

/** An accepted call, whose body the caller reads. Its `isCurrent` is to be asked after each wait. */
export interface OpenServerAnswer extends OpenAnswer {
  ok: true;
  isCurrent(): Promise<boolean>;
}

export type RawAnswer = OpenServerAnswer | ServerFailure;

async function call(request: ServerRequest, mayRenew: boolean): Promise<RawAnswer> {
  const limits = startLimits(request);
  // Without a session the first step is a call of its own, which the next caller may still profit from.
  const caller = await Promise.race([openCaller(request.access, request.session).catch(() => null), limits.ended]);
  if (!caller || typeof caller === "string") {
    limits.release();
    return failed(caller ?? "no_session");
  }
  const isOfUser = request.access === "user";
  const opened = await openRequest({ ...request, token: caller.token, isOfUser }, limits);
  if (typeof opened === "string") return failed(opened);
  const { status, ok } = opened.response;
  if (ok) {
    if (await caller.isCurrent()) return { ...opened, ok, isCurrent: caller.isCurrent };
    opened.release();
    return failed("session_changed", status);
  }
  const answer = await readJson(opened);
  const body = typeof answer === "string" ? undefined : answer.body;
  if (!(await caller.isCurrent())) return failed("session_changed", status);
  if (await handleBannedApiResponse({ status, body }, caller.user)) return failed("user_banned", status, body);
  if (isRefusedToken({ status, body }) && mayRenew && (await endRefusedSession(caller))) return call(request, false);
  return failed(asText(asRecord(body)?.error) || `http_${status}`, status, body);
}

/** Calls the server for streams, sound and uploads. Never rejects. */
export async function callServerRaw(request: ServerRequest): Promise<RawAnswer> {
  if (!isApiEnabled()) return failed("api_disabled");
  // Only the phone's storage can fail here, and without it there is no session.
  return call(request, true).catch(() => failed("no_session"));
}
