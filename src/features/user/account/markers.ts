import { kv } from "@/platform/kv";

export { isAccountDataResetting } from "@/core/accountReset";

export const LAST_USER_ID_KEY = "sleep_api_last_user_id";

let skipPush = false;

/** Fails with the storage: a login must tell a missing id from one that could not be read. */
export const readLastUserIdForAccountSwitch = (): Promise<string | null> => kv.getItem(LAST_USER_ID_KEY);

export const getLastUserId = (): Promise<string | null> => readLastUserIdForAccountSwitch().catch(() => null);

/** Answers whether it is stored. */
export const rememberLastUserId = (userId: string): Promise<boolean> =>
  kv.setItem(LAST_USER_ID_KEY, userId).then(
    () => true,
    () => false,
  );

export const clearLastUserId = (): Promise<void> => kv.removeItem(LAST_USER_ID_KEY).catch(() => undefined);

/** The first sync after a reset must not push the emptied phone. */
export function markSkipSyncPushAfterAccountReset(): void {
  skipPush = true;
}

export function consumeSkipSyncPushAfterAccountReset(): boolean {
  const marked = skipPush;
  skipPush = false;
  return marked;
}
