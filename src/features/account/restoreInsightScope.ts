import { secureGet } from "@/platform/secureStore";
import { getSleepInsightGeneration, openSleepInsightScope } from "./insightScope";
import { getLastUserId, isAccountDataResetting } from "./markers";
import { sessionHooks } from "./sessionHooks";
import { isSessionInChange, isSessionSettled, sessionState } from "./sessionState";
import { insightOwnerKey, peekTokenSubject } from "./token";

/** Opens the scope for the session's owner, unless the session moved on meanwhile or belongs to somebody else. */
export async function restoreInsightScope(token: string | null): Promise<void> {
  if (isSessionInChange() || sessionState.isLoggingIn || isAccountDataResetting()) return;
  const { generation } = sessionState;
  const scopeGeneration = getSleepInsightGeneration();
  const ownerKey = insightOwnerKey(token);
  if (!ownerKey) return;
  const [lastUserId, stored] = await Promise.all([getLastUserId(), secureGet("sleep_api_token")]);
  const { sub, type } = peekTokenSubject(token);
  const isAllowed = !lastUserId || (type === "user" && sub === lastUserId);
  const isQuiet = isSessionSettled(generation) && !sessionState.isLoggingIn && !isAccountDataResetting();
  if ((stored ?? null) !== token || !isAllowed || !isQuiet) return;
  openSleepInsightScope(ownerKey, scopeGeneration);
  void sessionHooks.removeLegacyInsightCaches?.();
}
