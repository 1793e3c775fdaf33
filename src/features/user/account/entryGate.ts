import { getAccountEntryMode, setAccountEntryMode } from "./accountEntryMode";
import { clearLastUserId, readLastUserIdForAccountSwitch } from "./markers";
import { clearApiSession, getApiSubjectType } from "./session";
import { sessionHooks } from "./sessionHooks";

/** A stored user opens the app; a guest only when he chose so and nobody else's data waits on the phone. */
export async function shouldShowLoginGate(): Promise<boolean> {
  const [subjectType, mode] = await Promise.all([getApiSubjectType(), getAccountEntryMode()]);
  if (subjectType === "user") {
    if (mode !== "user") await setAccountEntryMode("user");
    return false;
  }
  if (mode !== "guest") return true;
  const lastUserId = await readLastUserIdForAccountSwitch().catch(() => "unreadable");
  return Boolean(lastUserId);
}

export async function enterGuestMode(): Promise<void> {
  // A session that is still stored would let the guest into that user's account.
  if ((await getApiSubjectType()) === "user") await clearApiSession();
  if (await readLastUserIdForAccountSwitch()) {
    if (!(await sessionHooks.resetLocalAccountData?.())) throw new Error("guest_account_reset_failed");
    await sessionHooks.resetCloudConsentForAccountSwitch?.();
    await clearLastUserId();
  }
  await setAccountEntryMode("guest");
}

export const enterUserMode = (): Promise<void> => setAccountEntryMode("user");
