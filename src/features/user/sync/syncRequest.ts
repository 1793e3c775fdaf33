import { handleBannedApiResponse } from "@/features/user/account/bannedUser";
import { captureApiUserSession } from "@/features/user/account/captures";
import { type HttpRequest, type JsonAnswer, sendJson } from "@/features/user/account/request";
import { endRefusedSession, isRefusedToken } from "@/features/user/account/serverCaller";
import { ensureApiSession } from "@/features/user/account/session";
import { sessionState } from "@/features/user/account/sessionState";
import { isCurrentScope, type SyncScope } from "./syncScope";

/** Three years of facts take their time on a slow line. */
const TRANSFER_LIMIT_MS = 120_000;

/** The server, or what stands before it, answers nobody right now. */
const BUSY = [429, 502, 503, 504];

/**
 * Calls the server for the scope's owner. "network" and "busy" when others would fare no better; "over" when the call was
 * not allowed any more, or its answer is nobody's: the owner may have changed meanwhile. `mayCall` is asked last of all.
 */
export async function callInScope(
  scope: SyncScope,
  request: HttpRequest,
  mayCall = () => isCurrentScope(scope),
): Promise<JsonAnswer | "timeout" | "network" | "busy" | "over"> {
  const { token } = scope;
  const user = (await captureApiUserSession()) ?? undefined;
  if (!(await mayCall())) return "over";
  const answer = await sendJson({ timeoutMs: TRANSFER_LIMIT_MS, ...request, token, isOfUser: true });
  if (!(await isCurrentScope(scope)) || answer === "aborted") return "over";
  // This body may be the page of a network that wants a login first.
  if (answer === "invalid_body") return "busy";
  if (typeof answer === "string") return answer;
  const isFromBetween = answer.isOk ? answer.body === undefined : answer.status === 401 && !isRefusedToken(answer);
  if (BUSY.includes(answer.status) || isFromBetween) return "busy";
  if (await handleBannedApiResponse(answer, user)) return "over";
  // A login under way settles by itself what becomes of the session.
  if (answer.status !== 401 || sessionState.isLoggingIn) return answer;
  if (await endRefusedSession({ token, user })) await ensureApiSession();
  return "over";
}
