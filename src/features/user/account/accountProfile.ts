import { createLog } from "@/core/log";
import { asRecord, asText } from "@/core/read";
import { handleBannedApiResponse } from "./bannedUser";
import { captureApiUserSession, isApiUserSessionCurrent } from "./captures";
import { sendJson } from "./request";
import { callServer } from "./serverCall";
import { getApiSubjectType, getApiToken } from "./session";
import { sessionHooks } from "./sessionHooks";

const log = createLog("sleep-api");

export interface AccountProfile {
  userId: string;
  nickname: string | null;
  phone: string | null;
  wechatBound: boolean;
}

async function mergeAccountProfile(token: string): Promise<void> {
  const session = await captureApiUserSession();
  if (session?.token !== token) return;
  const answer = await sendJson({ path: "/auth/me", token, isOfUser: true });
  if (typeof answer === "string" || (await handleBannedApiResponse(answer, session))) return;
  const profile = asRecord(asRecord(answer.body)?.profile);
  if (!answer.isOk || !profile || !(await isApiUserSessionCurrent(session))) return;
  await sessionHooks.mergeAuthProfileIntoLocal?.({
    ...("nickname" in profile && { nickname: asText(profile.nickname) }),
    ...("avatarUrl" in profile && { avatarUrl: asText(profile.avatarUrl) }),
  });
}

/** Takes the account's name and picture over. Never fails: a login is worth more than they are. */
export const refreshProfileFromAccount = (token: string): Promise<void> =>
  mergeAccountProfile(token).catch((failure) => log.warn("profile not refreshed", failure));

export async function refreshRemoteUserProfile(): Promise<void> {
  const token = await getApiToken();
  if (token && (await getApiSubjectType()) === "user") await refreshProfileFromAccount(token);
}

export async function fetchAccountProfile(): Promise<AccountProfile | null> {
  const answer = await callServer({ path: "/auth/me", access: "user" });
  const profile = answer.ok ? asRecord(asRecord(answer.data)?.profile) : undefined;
  const userId = asText(profile?.userId);
  if (!profile || !userId) return null;
  return {
    userId,
    nickname: asText(profile.nickname) || null,
    phone: asText(profile.phone) || null,
    wechatBound: Boolean(profile.wechatBound),
  };
}
