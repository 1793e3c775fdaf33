import { singleFlight } from "@/core/async";
import { createLog, failureText } from "@/core/log";
import { asRecord, asText } from "@/core/read";
import { kv } from "@/platform/kv";
import { secureRandom } from "@/platform/secureRandom";
import { setAccountEntryMode } from "./accountEntryMode";
import { isApiEnabled } from "./apiConfig";
import { closeSleepInsightScope } from "./insightScope";
import { getLastUserId, isAccountDataResetting, readLastUserIdForAccountSwitch, rememberLastUserId } from "./markers";
import { sendJson } from "./request";
import { restoreInsightScope } from "./restoreInsightScope";
import { sessionHooks } from "./sessionHooks";
import { isSessionInChange, isSessionSettled, sessionState } from "./sessionState";
import { getApiToken, removeApiToken, writeApiToken } from "./storedToken";
import { type ApiSubjectType, isTokenExpired, peekTokenSubject } from "./token";

const SUBJECT_TYPE_KEY = "sleep_api_subject_type";
const DEVICE_ID_KEY = "sleep_device_id";

const log = createLog("sleep-api");
const cbtiLog = createLog("cbti");

export { getApiToken, isApiEnabled };

/** Notes whose session it is, for tokens that don't say so themselves: a full phone keeps nobody out for want of it. */
const noteSubjectType = (type: ApiSubjectType) => kv.setItem(SUBJECT_TYPE_KEY, type).catch(() => undefined);

/** Null without a token, whatever is stored beside it: a phone that was restored from a copy has lost its secrets. */
export async function getApiSubjectType(): Promise<ApiSubjectType | null> {
  const token = await getApiToken();
  if (!token) return null;
  const { type } = peekTokenSubject(token);
  const stored = await kv.getItem(SUBJECT_TYPE_KEY);
  if (!type) return stored === "guest" || stored === "user" ? stored : null;
  if (stored !== type) await noteSubjectType(type);
  return type;
}

export const getApiSubjectId = async (): Promise<string | null> => peekTokenSubject(await getApiToken()).sub;

/** Shared by concurrent calls: two ids would make two guests of one phone. Who knows a guest's id gets into his account. */
export const getOrCreateDeviceId = singleFlight(async (): Promise<string> => {
  const known = await kv.getItem(DEVICE_ID_KEY);
  if (known) return known;
  const secret = Array.from(secureRandom(8), (value) => (value % 36).toString(36)).join("");
  const deviceId = `device-${Date.now()}-${secret}`;
  await kv.setItem(DEVICE_ID_KEY, deviceId);
  return deviceId;
});

/** The next guest on this phone is a stranger to the server, and finds nothing of the last one. */
export const forgetDeviceId = (): Promise<void> => kv.removeItem(DEVICE_ID_KEY);

/** While `write` runs, nobody may take or trust a capture. */
async function changeSession(write: () => Promise<void>, keepsOwner = false): Promise<void> {
  if (!keepsOwner) sessionHooks.invalidateMemoryScope?.();
  sessionState.generation += 1;
  sessionState.changes += 1;
  sessionHooks.cancelPendingSyncPushes?.();
  const change = write().finally(() => {
    sessionState.changes -= 1;
  });
  sessionState.lastChange = change.catch(() => undefined);
  await change;
}

/** `keepsOwner`: nobody else takes over, so a talk that began without a session goes on. */
export const storeSession = (token: string, subjectType: ApiSubjectType, keepsOwner = false): Promise<void> =>
  changeSession(async () => {
    await writeApiToken(token);
    await noteSubjectType(subjectType);
  }, keepsOwner);

/** Ends the stored session. Who the user was stays remembered, so that no guest slips into his data. */
export async function clearApiSession(): Promise<void> {
  closeSleepInsightScope();
  await changeSession(async () => {
    const { sub, type } = peekTokenSubject(await getApiToken());
    if (type === "user" && sub) await rememberLastUserId(sub);
    await removeApiToken();
    await kv.removeItem(SUBJECT_TYPE_KEY);
  });
  sessionHooks.resetCbtiMemory?.();
  await clearCbtiReminders();
}

/** Removes the programme's reminders, which speak of the former owner's plan. */
export async function clearCbtiReminders(): Promise<void> {
  try {
    await sessionHooks.clearCbtiNotifications?.();
  } catch (failure) {
    cbtiLog.warn("notification cleanup failed", failure);
  }
}

/** A user whose session is over must log in again: the login screen shows at once. */
export async function endLostUserSession(): Promise<void> {
  try {
    await clearApiSession();
  } finally {
    await setAccountEntryMode("pending");
  }
}

/** The guest's token of this run. If it has run out at once, the phone's clock is wrong. */
let newestGuest: string | null = null;

/**
 * Whether the stored token may be used. One that has run out by the phone's clock keeps its owner in: only the server ends
 * a session. A guest asks for a new one.
 */
async function settleStoredToken(generation: number, token: string): Promise<"usable" | "renewable" | "refused"> {
  const { sub, type } = peekTokenSubject(token);
  const lastUserId = await getLastUserId();
  if (!isSessionSettled(generation)) return "refused";
  if (lastUserId && !(type === "user" && sub === lastUserId)) return "refused";
  if (type === "user" && sub && !lastUserId) await rememberLastUserId(sub);
  await restoreInsightScope(token);
  if (!isSessionSettled(generation)) return "refused";
  if (!isTokenExpired(token) || token === newestGuest) return "usable";
  return type === "user" ? "refused" : "renewable";
}

async function openGuestSession(former: string | null): Promise<string | null> {
  const { generation } = sessionState;
  const isBlocked = () => sessionState.isLoggingIn || isAccountDataResetting() || !isSessionSettled(generation);
  // An id that can't be read may be somebody's: this throws, and no guest gets into his data.
  if ((await readLastUserIdForAccountSwitch()) || isBlocked()) return null;
  const deviceId = await getOrCreateDeviceId();
  const answer = await sendJson({ path: "/auth/guest", body: { deviceId } });
  if (typeof answer === "string") {
    log.warn("guest session error:", answer);
    return null;
  }
  if (!answer.isOk) {
    log.warn("guest session failed:", answer.status);
    return null;
  }
  const token = asText(asRecord(answer.body)?.token);
  if (!token || peekTokenSubject(token).type !== "guest" || isBlocked()) return null;
  if ((await getApiToken()) !== former || isBlocked()) return null;
  newestGuest = token;
  await storeSession(token, "guest", !former || peekTokenSubject(former).sub === peekTokenSubject(token).sub);
  await restoreInsightScope(token);
  await sessionHooks.registerPushDevice?.();
  return token;
}

/**
 * A usable token, with a new guest session where one may be opened. Concurrent calls are not joined: the registration
 * at the end asks for the session again and would wait for itself.
 */
export async function ensureApiSession(): Promise<string | null> {
  if (isSessionInChange() || sessionState.isLoggingIn || isAccountDataResetting()) return null;
  const { generation } = sessionState;
  try {
    const token = await getApiToken();
    if (!isSessionSettled(generation)) return null;
    if (!isApiEnabled()) {
      await restoreInsightScope(token);
      return null;
    }
    if (token) {
      const state = await settleStoredToken(generation, token);
      if (state !== "renewable") return state === "usable" ? token : null;
    } else await restoreInsightScope(null);
    return await openGuestSession(token);
  } catch (failure) {
    log.warn("no session:", failureText(failure));
    return null;
  }
}
