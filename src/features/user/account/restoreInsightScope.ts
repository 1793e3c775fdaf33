import { getSleepInsightGeneration, openSleepInsightScope } from "./insightScope";
import { isAccountDataResetting, readLastUserIdForAccountSwitch } from "./markers";
import { sessionHooks } from "./sessionHooks";
import { isSessionInChange, isSessionSettled, sessionState } from "./sessionState";
import { getApiToken } from "./storedToken";
import { insightOwnerKey, peekTokenSubject } from "./token";

/** Opens the scope for the session's owner, unless the session moved on meanwhile or belongs to somebody else. */
export async function restoreInsightScope(token: string | null): Promise<void> {
  if (isSessionInChange() || sessionState.isLoggingIn || isAccountDataResetting()) return;
  const { generation } = sessionState;
  const scopeGeneration = getSleepInsightGeneration();
  const ownerKey = insightOwnerKey(token);
  if (!ownerKey) return;
  const [lastUserId, stored] = await Promise.all([
    // An id that can't be read may be somebody's.
    readLastUserIdForAccountSwitch().catch(() => undefined),
    getApiToken(),
  ]);
  const { sub, type } = peekTokenSubject(token);
  const isAllowed = lastUserId === null || (type === "user" && sub === lastUserId);
  const isQuiet = isSessionSettled(generation) && !sessionState.isLoggingIn && !isAccountDataResetting();
  if (stored !== token || !isAllowed || !isQuiet) return;
  openSleepInsightScope(ownerKey, scopeGeneration);
  void sessionHooks.removeLegacyInsightCaches?.();
}
