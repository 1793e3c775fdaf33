/*
 * Lets asynchronous work notice that the session changed while it waited. A capture ties a token
 * to the session's generation, and the matching check is made before the result is used. The check
 * for users reads the token anew, while the one for voice answers at once from memory and serves
 * guests too.
 */
import { isAccountDataResetting } from "./markers";
import { isSessionInChange, isSessionSettled, sessionState } from "./sessionState";
import { getApiToken } from "./storedToken";
import { type ApiSubjectType, peekTokenSubject } from "./token";

/** What asynchronous work holds to notice that the user changed under it. */
export interface ApiUserSession {
  token: string;
  userId: string;
  generation: number;
}

/** What work for a guest or a user holds, for the same reason. */
export interface ApiVoiceSession {
  token: string;
  subjectId: string;
  subjectType: ApiSubjectType;
  generation: number;
}

export async function captureApiUserSession(): Promise<ApiUserSession | null> {
  // Taken before the await, so a session that changes while the token is read is measured against
  // the old generation.
  const { generation } = sessionState;
  const token = await getApiToken();
  const { sub, type } = peekTokenSubject(token);
  if (!token || type !== "user" || !sub || !isSessionSettled(generation)) return null;
  return { token, userId: sub, generation };
}

export async function isApiUserSessionCurrent({ token, generation }: ApiUserSession): Promise<boolean> {
  return (await getApiToken()) === token && isSessionSettled(generation);
}

export async function captureApiVoiceSession(): Promise<ApiVoiceSession | null> {
  const { generation } = sessionState;
  const token = await getApiToken();
  const { sub, type } = peekTokenSubject(token);
  if (!token || !sub || !type || !isSessionSettled(generation) || sessionState.isLoggingIn) return null;
  return { token, subjectId: sub, subjectType: type, generation };
}

/**
 * Being synchronous, it can't compare the stored token and rests on the generation; a running
 * login or data reset also makes it false.
 */
export const isApiVoiceSessionCurrent = ({ generation }: ApiVoiceSession): boolean =>
  sessionState.generation === generation &&
  !isSessionInChange() &&
  !sessionState.isLoggingIn &&
  !isAccountDataResetting();
