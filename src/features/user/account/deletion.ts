import { singleFlight } from "@/core/async";
import { createLog } from "@/core/log";
import { asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { alert } from "@/platform/alert";
import { kv } from "@/platform/kv";
import { noteDeletedOwner } from "./deletedOwners";
import { clearLastUserId } from "./markers";
import { forgetDeviceId } from "./session";
import { sessionHooks } from "./sessionHooks";
import { insightOwnerKey, isTokenExpired } from "./token";

const log = createLog("sleep-api");

/** Whose deletion was asked for, as long as nobody knows whether the server has done it. */
const asked = createStoredState<string>({
  key: "vl_deletion_asked_v1",
  storage: kv,
  follows: "phone",
  empty: () => "",
  decode: asText,
});
let isAsking = false;

export const forgetDeletion = (): Promise<boolean> => asked.change(() => "");

/** Removes the account's data from the phone; answers whether all of it went. */
export async function clearPhone(ownerKey: string | null): Promise<boolean> {
  try {
    if (ownerKey) await noteDeletedOwner(ownerKey);
    await forgetDeviceId();
    if (!(await sessionHooks.resetLocalAccountData?.())) return false;
    await sessionHooks.resetCloudConsentForAccountSwitch?.();
  } catch (failure) {
    log.warn("data stays on the phone", failure);
    return false;
  }
  await clearLastUserId();
  return true;
}

export const deletedText = (isCleared: boolean): string =>
  isCleared ? "账号已注销，云端与本机数据已按隐私政策处理" : "账号已注销，本机数据清理待重试";

/**
 * Whether a refusal of this token means that a deletion, whose answer was lost, was done. A session that has run out is
 * refused anyway, and one whose account has answered since then was ended by something else.
 */
const wasDeleted = async (token: string): Promise<boolean> =>
  (await asked.load()) === insightOwnerKey(token) && !isTokenExpired(token);

/** Runs the call that deletes the token's account. Answers too whether its refusal would tell that it is gone already. */
export async function askForDeletion<T>(
  token: string,
  call: () => Promise<T>,
): Promise<[answer: T, isRepeated: boolean]> {
  const isRepeated = await wasDeleted(token);
  isAsking = true;
  try {
    await asked.change(() => insightOwnerKey(token) ?? "");
    return [await call(), isRepeated];
  } finally {
    isAsking = false;
  }
}

/** Taken before a call, run when the account has answered it: it lives, unless it was deleted in between. */
export function watchAccount(): () => void {
  const isEarlier = isAsking;
  return () => {
    if (!isEarlier && !isAsking) void forgetDeletion();
  };
}

const finishDeletion = singleFlight(async () => {
  const isCleared = await clearPhone(await asked.load());
  await forgetDeletion();
  alert("已注销", deletedText(isCleared));
});

/** The server has refused this user's token. Whoever asks for the deletion right now ends it himself. */
export async function followRefusal(token: string): Promise<void> {
  if (!isAsking && (await wasDeleted(token))) void finishDeletion();
}
