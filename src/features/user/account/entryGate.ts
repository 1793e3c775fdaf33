import { singleFlight } from "@/core/async";
import { getAccountEntryMode, setAccountEntryMode } from "./accountEntryMode";
import { clearLastUserId, readLastUserIdForAccountSwitch } from "./markers";
import { clearApiSession, forgetDeviceId, getApiSubjectType } from "./session";
import { sessionHooks } from "./sessionHooks";

/** A stored user opens the app; a guest only when he chose so and nobody else's data waits on the phone. */
export async function shouldShowLoginGate(): Promise<boolean> {
  const [subjectType, mode] = await Promise.all([getApiSubjectType(), getAccountEntryMode()]);
  if (subjectType === "user") {
    // A full phone doesn't shut the user out.
    if (mode !== "user") await setAccountEntryMode("user").catch(() => undefined);
    return false;
  }
  if (mode !== "guest") return true;
  const lastUserId = await readLastUserIdForAccountSwitch().catch(() => "unreadable");
  return Boolean(lastUserId);
}

/** Answers false, with the phone left as it was, when the last user's data is to stay. A second tap asks nothing anew. */
export const enterGuestMode = singleFlight(async (): Promise<boolean> => {
  const isUserIn = (await getApiSubjectType()) === "user";
  const holdsData = isUserIn || Boolean(await readLastUserIdForAccountSwitch());
  if (holdsData && (await sessionHooks.confirmRemoval?.("guest")) === false) return false;
  // A session that is still stored would let the guest into that user's account.
  if (isUserIn) await clearApiSession();
  if (holdsData) {
    if (!(await sessionHooks.resetLocalAccountData?.())) throw new Error("guest_account_reset_failed");
    await sessionHooks.resetCloudConsentForAccountSwitch?.();
    // With the old id the server would take him for the guest that this phone had before the user.
    await forgetDeviceId();
    await clearLastUserId();
  }
  await setAccountEntryMode("guest");
  return true;
});

export const enterUserMode = (): Promise<void> => setAccountEntryMode("user");
