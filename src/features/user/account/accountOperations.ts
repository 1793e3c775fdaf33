import { withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { asRecord, asText } from "@/core/read";
import { setAccountEntryMode } from "./accountEntryMode";
import { isApiEnabled } from "./apiConfig";
import { clearPhone, deletedText } from "./deletion";
import { askForDeletion, forgetDeletion } from "./deletionNote";
import { BANNED_TEXT, NO_API_TEXT, OFFLINE_TEXT } from "./login";
import { getLastUserId } from "./markers";
import { callServer } from "./serverCall";
import { isServersNo } from "./serverRaw";
import { clearApiSession, ensureApiSession, getApiSubjectType, getApiToken } from "./session";
import { sessionHooks } from "./sessionHooks";
import { insightOwnerKey, isTokenExpired } from "./token";

const log = createLog("sleep-api");
const LAST_PUSH_LIMIT_MS = 4000;
/** The account lives on the server: saying that it is deleted would be a lie. */
const SESSION_OVER: DeletionResult = { ok: false, message: "登录已过期，请重新登录后再注销账号" };

/** The other account that already has the number. */
export interface OtherAccount {
  nickname?: string;
  createdAt?: string;
  phoneMasked?: string;
}

export type PhoneBindResult =
  | { ok: true; status: string; phone: string }
  | { ok: false; message: string; error?: string; needsMerge?: boolean; otherAccount?: OtherAccount };

export interface DeletionResult {
  ok: boolean;
  message: string;
}

export async function bindAccountPhone(phone: string, code: string, confirmMerge = false): Promise<PhoneBindResult> {
  if (!isApiEnabled()) return { ok: false, message: NO_API_TEXT };
  const answer = await callServer({
    path: "/auth/phone/bind",
    access: "user",
    body: { phone, code, confirmMerge },
  });
  const body = asRecord(answer.data);
  if (answer.ok || answer.error === "no_body") {
    return { ok: true, status: asText(body?.status) ?? "bound", phone: asText(body?.phone) ?? "" };
  }
  if (answer.error === "no_session") return { ok: false, message: "请先登录后再绑定手机号" };
  if (answer.error === "user_banned") return { ok: false, message: BANNED_TEXT };
  if (!answer.status || answer.error === "invalid_body") return { ok: false, message: OFFLINE_TEXT };
  const error = asText(body?.error);
  const message = asText(body?.message);
  const otherAccount = asRecord(body?.otherAccount) as OtherAccount | undefined;
  if (answer.status === 409 && error === "phone_taken" && otherAccount) {
    return { ok: false, error, needsMerge: true, message: message ?? "该手机号已注册另一个账号", otherAccount };
  }
  return { ok: false, ...(error && { error }), message: message ?? "绑定失败" };
}

/** The session ends; who it was stays remembered, so that his data waits for him and for nobody else. */
export async function logoutAccount(): Promise<void> {
  // Another account may take the phone over next, and with it what the server has not seen.
  const lastWords = Promise.all([sessionHooks.pushUnsent?.(), sessionHooks.sendWaitingPlants?.()]);
  await withTimeLimit(lastWords, LAST_PUSH_LIMIT_MS).catch(() => undefined);
  await clearApiSession();
  // Without a session the next start asks all the same.
  await setAccountEntryMode("pending").catch(() => undefined);
}

export async function refreshGuestApiSession(): Promise<string | null> {
  await clearApiSession();
  return ensureApiSession();
}

export async function deleteAccount(): Promise<DeletionResult> {
  const isUser = (await getApiSubjectType()) === "user";
  const token = await getApiToken();
  const ownerKey = insightOwnerKey(token);
  if (isUser && token && isApiEnabled()) {
    const { answer, isRepeated, isRefused } = await askForDeletion(
      token,
      () => callServer({ path: "/auth/account/delete", method: "POST", access: "user" }),
      (given) => !given.ok && isServersNo(given),
    );
    if (!answer.ok && answer.error === "user_banned") {
      const isCleared = await clearPhone(ownerKey);
      await forgetDeletion();
      return { ok: true, message: isCleared ? "账号已不可用，本机数据已清除" : "账号已不可用，本机数据清理待重试" };
    }
    const isSessionOver = !answer.ok && !(await getApiToken());
    // Another call may have heard that the account is gone while the answer to this one was lost.
    const isHeardElsewhere = !answer.ok && answer.status !== 401 && answer.error !== "no_session";
    const isGone = isSessionOver && !isRefused && !isTokenExpired(token) && (isRepeated || isHeardElsewhere);
    // A deletion may well be answered without a body.
    if (!answer.ok && answer.error !== "no_body" && !isGone) {
      if (isSessionOver) {
        await forgetDeletion();
        return SESSION_OVER;
      }
      if (!answer.status || answer.error === "invalid_body") return { ok: false, message: OFFLINE_TEXT };
      return { ok: false, message: asText(asRecord(answer.data)?.message) ?? "注销失败，请稍后重试或联系客服" };
    }
  } else if (isApiEnabled() && (await getLastUserId())) {
    return SESSION_OVER;
  }
  // The account is gone, whatever a full phone refuses from here on.
  await clearApiSession().catch((failure) => log.warn("the session stays", failure));
  const isCleared = await clearPhone(ownerKey);
  await forgetDeletion();
  await setAccountEntryMode("pending").catch(() => undefined);
  return { ok: true, message: deletedText(isCleared) };
}
