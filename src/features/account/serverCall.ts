import { asRecord, asText, parseJson } from "@/core/read";
import { isApiEnabled } from "./apiConfig";
import { handleBannedApiResponse } from "./bannedUser";
import {
  type ApiUserSession,
  type ApiVoiceSession,
  captureApiUserSession,
  captureApiVoiceSession,
  isApiUserSessionCurrent,
  isApiVoiceSessionCurrent,
} from "./captures";
import { type HttpRequest, openRequest, sendJson } from "./request";
import { clearApiSession, endLostUserSession, ensureApiSession, getApiToken } from "./session";
import { isTokenExpired } from "./token";

/** Who may call: anybody, a guest or user, or only a user. */
export type ServerAccess = "none" | "any" | "user";

export interface ServerRequest extends Omit<HttpRequest, "token"> {
  access: ServerAccess;
}

export interface ServerFailure {
  ok: false;
  /** The server's own error code, or what went wrong on the way: "no_session", "session_changed", "timeout", … */
  error: string;
  /** 0 when the server gave no answer. */
  status: number;
  data?: unknown;
}

export type ServerAnswer = { ok: true; data: unknown; status: number } | ServerFailure;

const failed = (error: string, status = 0, data?: unknown): ServerFailure => ({ ok: false, error, status, data });

interface Caller {
  token: string | null;
  user?: ApiUserSession;
  isCurrent(): boolean | Promise<boolean>;
}

async function openCaller(access: ServerAccess): Promise<Caller | null> {
  if (access === "none") return { token: null, isCurrent: () => true };
  if (access === "user") {
    const user = await captureApiUserSession();
    if (user && isTokenExpired(user.token)) await ensureApiSession();
    if (!user || !(await isApiUserSessionCurrent(user))) return null;
    return { token: user.token, user, isCurrent: () => isApiUserSessionCurrent(user) };
  }
  if (!(await ensureApiSession())) return null;
  const session: ApiVoiceSession | null = await captureApiVoiceSession();
  if (!session) return null;
  const { token, subjectId: userId, subjectType, generation } = session;
  return {
    token,
    ...(subjectType === "user" && { user: { token, userId, generation } }),
    isCurrent: () => isApiVoiceSessionCurrent(session),
  };
}

/**
 * What the answer means for the session. "retry" when a guest has a new one; a refused token is dropped only while it
 * is still the stored one, since a login may have replaced it.
 */
async function judge(
  answer: { status: number; body: unknown },
  { token, user }: Caller,
): Promise<"fine" | "retry" | "user_banned"> {
  if (await handleBannedApiResponse(answer, user)) return "user_banned";
  if (answer.status !== 401 || !token || (await getApiToken()) !== token) return "fine";
  if (user) {
    await endLostUserSession();
    return "fine";
  }
  await clearApiSession();
  return "retry";
}

/** The one way to the maker's server, under all clients. Never rejects. */
export async function callServer(request: ServerRequest, isRetry = false): Promise<ServerAnswer> {
  if (!isApiEnabled()) return failed("api_disabled");
  try {
    const caller = await openCaller(request.access);
    if (!caller) return failed("no_session");
    const answer = await sendJson({ ...request, token: caller.token });
    if (typeof answer === "string") return failed(answer);
    if (!(await caller.isCurrent())) return failed("session_changed", answer.status);
    const verdict = await judge(answer, caller);
    if (verdict === "retry" && !isRetry) return callServer(request, true);
    if (verdict === "user_banned") return failed("user_banned", answer.status, answer.body);
    const { status, isOk, body } = answer;
    if (!isOk) return failed(asText(asRecord(body)?.error) ?? `http_${status}`, status, body);
    return body === undefined && status !== 204 ? failed("invalid_body", status) : { ok: true, data: body, status };
  } catch {
    return failed("no_session");
  }
}

export type RawAnswer =
  | {
      ok: true;
      response: Response;
      /** Call it when the body has been read or given up. */
      release(): void;
      isCurrent(): boolean | Promise<boolean>;
    }
  | ServerFailure;

/** The same for streams, sound and uploads: the caller reads the body. */
export async function callServerRaw(request: ServerRequest, isRetry = false): Promise<RawAnswer> {
  if (!isApiEnabled()) return failed("api_disabled");
  try {
    const caller = await openCaller(request.access);
    if (!caller) return failed("no_session");
    const opened = await openRequest({ ...request, token: caller.token });
    if (typeof opened === "string") return failed(opened);
    const { response, release } = opened;
    const { status, ok } = response;
    if (ok && (await caller.isCurrent())) return { ok, response, release, isCurrent: caller.isCurrent };
    const body = parseJson(await response.text().catch(() => ""));
    release();
    if (!(await caller.isCurrent())) return failed("session_changed", status);
    const verdict = await judge({ status, body }, caller);
    if (verdict === "retry" && !isRetry) return callServerRaw(request, true);
    return failed(
      verdict === "user_banned" ? verdict : (asText(asRecord(body)?.error) ?? `http_${status}`),
      status,
      body,
    );
  } catch {
    return failed("no_session");
  }
}
