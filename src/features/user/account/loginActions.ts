/*
 * Stands between what the user types and the login calls: it checks phone and code, strips spaces
 * and turns the outcome into a result that names the method. Both ways of logging in end in
 * `enter`, which syncs and then switches to user mode. Binding a phone to a running session goes
 * its own way, with a push before a merge and a pull afterwards.
 */
import { bindAccountPhone, type PhoneBindResult } from "./accountOperations";
import { refreshRemoteUserProfile } from "./accountProfile";
import { enterUserMode } from "./entryGate";
import {
  duringLogin,
  forAWhile,
  type LoginFailure,
  type LoginOutcome,
  loginByPhoneSms,
  loginByWeChat,
  type SmsRequestResult,
  sendSmsCode,
} from "./login";
import { sessionHooks } from "./sessionHooks";
import { weChatLogin } from "./weChatLogin";

export type LoginResult = { ok: true; isNewUser: boolean; method: "phone" | "wechat" } | LoginFailure;

const BAD_PHONE = "请输入 11 位中国大陆手机号";
const BAD_CODE = "请输入 6 位验证码";

/**
 * Spaces are ignored, then it takes 1, a digit from 3 to 9 and nine more. A country prefix such as
 * +86 fails.
 */
export const validatePhone = (text: string): boolean => /^1[3-9]\d{9}$/.test(text.replace(/\s/g, ""));
export const validateSmsCode = (text: string): boolean => /^[0-9]{6}$/.test(text);
/**
 * Strips the same characters that `validatePhone` ignores, so the number sent is the one that was
 * checked.
 */
const plainPhone = (text: string) => text.replace(/\s/g, "");

export async function requestLoginSmsCode(phone: string): Promise<SmsRequestResult> {
  return validatePhone(phone) ? sendSmsCode(plainPhone(phone)) : { ok: false, message: BAD_PHONE };
}

async function enter(outcome: LoginOutcome, method: "phone" | "wechat"): Promise<LoginResult> {
  if (!outcome.ok) return outcome;
  // Uses what is left of the login's own 15 seconds: if `finalizeUserLogin` took 12, this gets 3.
  await duringLogin(sessionHooks.bootstrapSync?.());
  // The user is in, though his data filled the phone: the next start knows him by his session.
  await enterUserMode().catch(() => undefined);
  return { ok: true, isNewUser: outcome.isNewUser, method };
}

export async function loginWithPhoneSms(phone: string, code: string): Promise<LoginResult> {
  if (!validatePhone(phone)) return { ok: false, message: BAD_PHONE };
  if (!validateSmsCode(code)) return { ok: false, message: BAD_CODE };
  const outcome = await loginByPhoneSms(plainPhone(phone), code);
  return enter(outcome.ok || outcome.message ? outcome : { ok: false, message: "验证码错误或已过期" }, "phone");
}

export async function loginWithWeChat(): Promise<LoginResult> {
  const authorisation = await weChatLogin();
  if (!authorisation.ok) return { ok: false, message: authorisation.message };
  return enter(await loginByWeChat(authorisation.code), "wechat");
}

export async function bindLoggedInPhone(phone: string, code: string, confirmMerge = false): Promise<PhoneBindResult> {
  if (!validatePhone(phone)) return { ok: false, message: BAD_PHONE };
  if (!validateSmsCode(code)) return { ok: false, message: BAD_CODE };
  // The merge happens on the server, so this phone's data must be there first.
  if (confirmMerge) await forAWhile(sessionHooks.pushAllDomains?.());
  const result = await bindAccountPhone(plainPhone(phone), code, confirmMerge);
  if (!result.ok) return result;
  // Runs only after a successful binding, and before the pull. Unlike the pull it has no time
  // limit here.
  await refreshRemoteUserProfile();
  await forAWhile(sessionHooks.pullBootstrap?.());
  return result;
}
