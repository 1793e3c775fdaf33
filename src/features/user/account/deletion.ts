import { singleFlight } from "@/core/async";
import { createLog } from "@/core/log";
import { alert } from "@/platform/alert";
import { noteDeletedOwner } from "./deletedOwners";
import { forgetDeletion, isAskingForDeletion, wasDeleted, whoseDeletion } from "./deletionNote";
import { clearLastUserId } from "./markers";
import { forgetDeviceId } from "./session";
import { sessionHooks } from "./sessionHooks";

const log = createLog("sleep-api");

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

const finishDeletion = singleFlight(async () => {
  const isCleared = await clearPhone(await whoseDeletion());
  await forgetDeletion();
  alert("已注销", deletedText(isCleared));
});

/** The server has refused this user's token. Whoever asks for the deletion right now ends it himself. */
export async function followRefusal(token: string): Promise<void> {
  if (!isAskingForDeletion() && (await wasDeleted(token))) void finishDeletion();
}
