/*
 * Takes a person from a code or password to a stored user session. The login calls share one path:
 * send the credentials, turn away a banned account or an answer without a token, ask before
 * another person's data is removed, then hand the token to `finalizeUserLogin`. That step holds
 * `sessionState.isLoggingIn` while it works and compares `sessionState.generation` after its
 * waits, so a session changed elsewhere ends it. The waits for data draw on one deadline,
 * `waitEndsAt`, which is set anew for each login that gets past the first checks.
 */
import { withTimeLimit } from "@/core/async";
import { asRecord, asText } from "@/core/read";
import { shouldResetForAccountSwitch } from "./accountKeys";
import { refreshProfileFromAccount } from "./accountProfile";
import { isApiEnabled } from "./apiConfig";
import { handleBannedApiResponse } from "./bannedUser";
import { keepGuest, mergeWaitingGuests } from "./guestMerge";
import { closeSleepInsightScope } from "./insightScope";
import { readLastUserIdForAccountSwitch, rememberLastUserId } from "./markers";
import { sendJson } from "./request";
import { restoreInsightScope } from "./restoreInsightScope";
import { clearCbtiReminders, getApiSubjectType, getApiToken, storeSession } from "./session";
import { type AuthProfile, sessionHooks } from "./sessionHooks";
import { isSessionInChange, isSessionSettled, sessionState } from "./sessionState";
import { type ApiSubjectType, peekTokenSubject } from "./token";

export const BANNED_TEXT = "账号已被封禁，请联系客服";
export const OFFLINE_TEXT = "网络异常，请检查网络后重试";
export const NO_API_TEXT = "未配置 API";

export type SmsRequestResult = { ok: true; retryAfter: number } | { ok: false; message: string; retryAfter?: number };
export interface LoginFailure {
  ok: false;
  message: string;
  /** The user took the login back himself: there is nothing to tell him. */
  isCancelled?: true;
}
export type LoginOutcome = { ok: true; isNewUser: boolean } | LoginFailure;

interface Previous {
  token: string | null;
  type: ApiSubjectType | null;
}

export async function sendSmsCode(phone: string): Promise<SmsRequestResult> {
  if (!isApiEnabled()) return { ok: false, message: NO_API_TEXT };
  const answer = await sendJson({ path: "/auth/sms/send", body: { phone } });
  // A string means that no usable answer came: timeout, abort, network failure or a body that is
  // not JSON.
  if (typeof answer === "string") return { ok: false, message: OFFLINE_TEXT };
  const body = asRecord(answer.body);
  const message = asText(body?.message);
  if (answer.status === 429) return { ok: false, message: message ?? "发送过于频繁", retryAfter: 60 };
  // A missing, unreadable or zero `expiresIn` falls back to 60, while "90" gives 90.
  if (answer.isOk && body) return { ok: true, retryAfter: Number(body.expiresIn) || 60 };
  if (body?.error === "sms_not_configured") return { ok: false, message: "短信服务暂未开通，请稍后再试" };
  if (body?.error === "invalid_phone") return { ok: false, message: "请输入有效的中国大陆手机号" };
  return { ok: false, message: message ?? "验证码发送失败" };
}

/** Whether the phone holds the data of somebody else than the token's user. Undefined when that can't be read. */
async function isAnothersPhone(token: string, previous: Previous): Promise<boolean | undefined> {
  // A failed read becomes undefined, while null stays the answer for "no id stored". Callers must
  // keep the two apart.
  const lastUserId = await readLastUserIdForAccountSwitch().catch(() => undefined);
  if (lastUserId === undefined) return undefined;
  return shouldResetForAccountSwitch({
    nextUserId: peekTokenSubject(token).sub,
    lastUserId,
    previousSessionType: previous.type,
    previousSessionId: peekTokenSubject(previous.token).sub,
  });
}

async function login(
  path: string,
  credentials: Record<string, string>,
  refusal: string,
  readHints?: (body: Record<string, unknown>) => AuthProfile,
): Promise<LoginOutcome> {
  if (!isApiEnabled()) return { ok: false, message: NO_API_TEXT };
  // Read before the request, because `finalizeUserLogin` replaces the stored session and still
  // needs the old one to judge the switch and carry over a guest.
  const previous: Previous = { token: await getApiToken(), type: await getApiSubjectType() };
  const answer = await sendJson({ path, body: credentials });
  if (typeof answer === "string") return { ok: false, message: OFFLINE_TEXT };
  if (await handleBannedApiResponse(answer)) return { ok: false, message: BANNED_TEXT };
  const body = asRecord(answer.body) ?? {};
  const token = asText(body.token);
  // The server's own message is shown only with a refused status. An OK answer without a token
  // gets `refusal`.
  if (!answer.isOk || !token) return { ok: false, message: (!answer.isOk && asText(body.message)) || refusal };
  // Only an explicit false cancels. With no hook set the login goes on, and an unreadable last id
  // asks nothing here because `finalizeUserLogin` then refuses.
  if ((await isAnothersPhone(token, previous)) && (await sessionHooks.confirmRemoval?.("user")) === false) {
    return { ok: false, message: "已取消登录", isCancelled: true };
  }
  const isDone = await finalizeUserLogin(token, previous, readHints?.(body));
  return isDone ? { ok: true, isNewUser: body.isNewUser === true } : { ok: false, message: "登录失败" };
}

export const loginByPhoneSms = (phone: string, code: string): Promise<LoginOutcome> =>
  login("/auth/sms/login", { phone, code }, "登录失败");

export const loginByWeChat = (code: string): Promise<LoginOutcome> =>
  login("/auth/wechat/login", { code }, "微信登录失败", ({ nickname, avatarUrl }) => ({
    nickname: asText(nickname) ?? "",
    avatarUrl: asText(avatarUrl) ?? "",
  }));

export const loginApi = async (username: string, password: string): Promise<boolean> =>
  (await login("/auth/login", { username, password }, "登录失败")).ok;

const LONGEST_WAIT_MS = 15_000;
/** Waits for a user's data, but not for long; the rest comes in behind what he does. */
export const forAWhile = (work: Promise<unknown> | undefined, longestMs = LONGEST_WAIT_MS): Promise<unknown> =>
  withTimeLimit(Promise.resolve(work), longestMs).catch(() => undefined);

/**
 * In epoch milliseconds. If the first wait of a login takes 10 s, the next has 5 s left; past the
 * deadline the limit is 0, not negative.
 */
let waitEndsAt = 0;
/** Waits during a login: all that it waits for shares one time. */
export const duringLogin = (work: Promise<unknown> | undefined): Promise<unknown> =>
  forAWhile(work, Math.max(0, waitEndsAt - Date.now()));

/**
 * The end of every login: makes room for the new owner, stores his session and fills the phone with his data. Only one
 * runs at a time, and one that is overtaken by another change of the session gives up.
 */
export async function finalizeUserLogin(token: string, previous: Previous, hints?: AuthProfile): Promise<boolean> {
  const { sub: userId, type } = peekTokenSubject(token);
  // Nothing is awaited between this check and setting the flag, so two logins can't both pass. It
  // also returns before the `try`, so a refused call doesn't clear the flag of the one that is
  // running.
  if (sessionState.isLoggingIn || isSessionInChange() || !userId || type !== "user") return false;

  sessionState.isLoggingIn = true;
  closeSleepInsightScope();
  sessionHooks.invalidateMemoryScope?.();
  sessionState.generation += 1;
  // The number this login owns. A different value after a wait, before the session is stored,
  // means that something else changed the session.
  const { generation } = sessionState;
  waitEndsAt = Date.now() + LONGEST_WAIT_MS;
  let isStored = false;
  try {
    const isSwitch = await isAnothersPhone(token, previous);
    // Without knowing whose data is here, neither keeping nor emptying it can be chosen, so
    // nothing is stored.
    if (isSwitch === undefined) return false;
    // A guest is carried over only when the phone's data stays. On a switch it is emptied below
    // instead.
    if (!isSwitch && previous.type === "guest" && previous.token && previous.token !== token) {
      // The server carries over what it has, so the guest's last changes must be there first.
      await duringLogin(sessionHooks.pushUnsent?.());
      await keepGuest({ userId, guestToken: previous.token });
      await duringLogin(mergeWaitingGuests(token));
    }
    if (sessionState.generation !== generation) return false;
    if (isSwitch) {
      // A missing hook counts as a failed reset: the new session must not be stored over data that
      // wasn't removed.
      if (!(await sessionHooks.resetLocalAccountData?.())) return false;
      await sessionHooks.resetCloudConsentForAccountSwitch?.();
      // The emptied phone is his from now on: no later start must refuse his token.
      if (!(await rememberLastUserId(userId))) return false;
    }
    if (sessionState.generation !== generation) return false;

    await storeSession(token, "user");
    // Storing the session is expected to move the generation on by exactly one. If this login took
    // 7, it must now find 8 and its own token.
    if (!isSessionSettled(generation + 1) || (await getApiToken()) !== token) return false;
    // From here on a false result leaves the session stored, and the `finally` block still opens
    // what belongs to it.
    isStored = true;
    await rememberLastUserId(userId);
    if (isSwitch) await clearCbtiReminders();
    if (!isSessionSettled(generation + 1)) return false;
    // The hints go in first, so the account's own profile, fetched next, comes after them.
    if (hints) await sessionHooks.mergeAuthProfileIntoLocal?.(hints);
    await duringLogin(refreshProfileFromAccount(token));
    if ((await getApiToken()) !== token) return false;
    await duringLogin(sessionHooks.pullBootstrap?.());
    return sessionState.generation === generation + 1;
  } finally {
    // Must be cleared before `restoreInsightScope`, which returns at once while a login is
    // running.
    sessionState.isLoggingIn = false;
    if (isStored && (await getApiToken()) === token) {
      await restoreInsightScope(token);
      // Not awaited, so a slow registration doesn't hold back the login's result.
      void sessionHooks.registerPushDevice?.();
    }
  }
}
