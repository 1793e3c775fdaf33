import { asRecord, asText } from "@/core/read";
import {
  type ApiUserSession,
  captureApiUserSession,
  captureApiVoiceSession,
  isApiUserSessionCurrent,
  isApiVoiceSessionCurrent,
} from "./captures";
import { followRefusal } from "./deletion";
import type { JsonAnswer } from "./request";
import { clearApiSession, endLostUserSession, ensureApiSession } from "./session";
import { sessionState } from "./sessionState";
import { getApiToken } from "./storedToken";
import { isTokenExpired, peekTokenSubject } from "./token";

/** Who may call: anybody, a guest or user, or only a user. */
export type ServerAccess = "none" | "any" | "user";

/** The session under which a call goes out, to be tested again after each wait. */
export interface ServerCaller {
  token: string | null;
  user?: ApiUserSession;
  isCurrent(): Promise<boolean>;
}

/** Of several first calls only one stores its guest session; the others take that one. */
async function hasSession(): Promise<boolean> {
  if (await ensureApiSession()) return true;
  await sessionState.lastChange;
  const token = await getApiToken();
  if (!token) return false;
  // Whether a user's session is over is for the server to say, not for the phone's clock.
  const isLeftToServer = peekTokenSubject(token).type === "user" && isTokenExpired(token);
  return isLeftToServer || (await ensureApiSession()) !== null;
}

/** `only`: under no other session than this one, since what is sent belongs to its user. */
export async function openCaller(access: ServerAccess, only?: ApiUserSession): Promise<ServerCaller | null> {
  if (access === "none") return { token: null, isCurrent: async () => true };
  if (access === "user") {
    const user = only ?? (await captureApiUserSession());
    if (!user || !(await isApiUserSessionCurrent(user))) return null;
    return { token: user.token, user, isCurrent: () => isApiUserSessionCurrent(user).catch(() => false) };
  }
  if (!(await hasSession())) return null;
  const session = await captureApiVoiceSession();
  if (!session) return null;
  const { token, subjectId: userId, subjectType, generation } = session;
  return {
    token,
    ...(subjectType === "user" && { user: { token, userId, generation } }),
    isCurrent: async () => isApiVoiceSessionCurrent(session),
  };
}

/** Only our own server ends a session, never what a network on the way there puts in its place. */
export const isRefusedToken = ({ status, body }: Pick<JsonAnswer, "status" | "body">): boolean =>
  status === 401 && asText(asRecord(body)?.error) !== undefined;

/**
 * Ends the session whose token the server refused, while it is still the stored one: a login may have replaced it.
 * Answers whether the call may be tried again, as a new guest.
 */
export async function endRefusedSession({ token, user }: Pick<ServerCaller, "token" | "user">): Promise<boolean> {
  if (!token || (await getApiToken()) !== token) return false;
  await (user ? endLostUserSession() : clearApiSession());
  if (user) await followRefusal(token);
  return !user;
}
