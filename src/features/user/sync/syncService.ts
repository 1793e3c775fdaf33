import { watchStores } from "@/core/storeRegistry";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { mergeWaitingGuests } from "@/features/user/account/guestMerge";
import { consumeSkipSyncPushAfterAccountReset } from "@/features/user/account/markers";
import { ensureApiSession } from "@/features/user/account/session";
import { joinSession } from "@/features/user/account/sessionHooks";
import { peekTokenSubject } from "@/features/user/account/token";
import { loadPrivacyConsent, subscribeConsentDecisions } from "@/features/user/consent/consentStore";
import {
  consentsFor,
  isSyncDomain,
  restAfterPush,
  SYNC_DOMAINS,
  type SyncDomain,
} from "@/features/user/consent/domainTable";
import { canPushSyncDomain } from "@/features/user/consent/gates";
import type { PrivacyConsent } from "@/features/user/consent/types";
import { isPullOlderThan, pullBootstrap } from "./pull";
import { pushDomain } from "./push";
import {
  cancelPendingSyncPushes,
  captureScope,
  isCurrentScope,
  isSyncSuppressed,
  onSyncCancelled,
  type SyncScope,
  syncGeneration,
} from "./syncScope";
import { isUnsent, loadNeverSentDomains, loadUnsentDomains, markLost, markUnsent } from "./syncStorage";

const PUSH_DELAY_MS = 1500;
const timers = new Map<SyncDomain, ReturnType<typeof setTimeout>>();
/** When a domain may be sent again by itself. */
const rests = new Map<SyncDomain, number>();

onSyncCancelled(() => {
  for (const timer of timers.values()) clearTimeout(timer);
  timers.clear();
  rests.clear();
});

const mayPush = (generation: number) => generation === syncGeneration() && !isSyncSuppressed();

/** Sends the domain once its saves have paused for a moment. */
function schedule(domain: SyncDomain): void {
  if (!isApiEnabled() || isSyncSuppressed()) return;
  const generation = syncGeneration();
  void loadPrivacyConsent().then(() => {
    if (!mayPush(generation) || !canPushSyncDomain(domain)) return;
    clearTimeout(timers.get(domain));
    // The phone's clock may have been set back.
    const restMs = Math.min(restAfterPush(domain), (rests.get(domain) ?? 0) - Date.now());
    const timer = setTimeout(
      () => {
        timers.delete(domain);
        rests.set(domain, Date.now() + restAfterPush(domain));
        if (mayPush(generation)) void pushDomain(domain);
      },
      Math.max(PUSH_DELAY_MS, restMs),
    );
    timers.set(domain, timer);
  });
}

/** For data that lies in no store with a `syncDomain`: such a store reports its changes by itself. */
export function scheduleSyncPush(domain: SyncDomain): void {
  if (isSyncSuppressed()) return;
  void markUnsent(domain);
  schedule(domain);
}

interface PushRun {
  /** Domains that did not get through: they would not a moment later either. */
  stuck: SyncDomain[];
  isOffline: boolean;
}

/** Pushes one domain after another; without a network the first one shows it for all. */
async function pushEach(domains: readonly SyncDomain[], scope: SyncScope | null): Promise<PushRun> {
  const stuck: SyncDomain[] = [];
  for (const domain of domains) {
    if (!scope || !(await isCurrentScope(scope))) break;
    const result = await pushDomain(domain, scope);
    if (result === "offline") return { stuck, isOffline: true };
    if (result === "refused" || result === "late") stuck.push(domain);
  }
  return { stuck, isOffline: false };
}

async function sendWaiting(stuck: readonly SyncDomain[], scope: SyncScope | null): Promise<void> {
  const waiting = [...(await loadNeverSentDomains()), ...(await loadUnsentDomains())];
  await pushEach(
    SYNC_DOMAINS.filter((domain) => waiting.includes(domain) && !stuck.includes(domain)),
    scope,
  );
}

export const pushAllDomains = async (): Promise<void> => void (await pushEach(SYNC_DOMAINS, await captureScope()));
export const pushUnsent = async (): Promise<void> =>
  void (await pushEach(await loadUnsentDomains(), await captureScope()));

/** The app was opened without a network, and knows nothing of what the user did elsewhere. */
let isPullMissing = false;

const isFree = (domain: SyncDomain): boolean => !consentsFor(domain).length;

/**
 * The sync at every entry. What the phone still has to say goes first, or the pull would lay older data over it; what needs
 * a consent waits for the pull, which may bring its withdrawal.
 */
export async function bootstrapSync(): Promise<void> {
  if (!isApiEnabled()) return;
  await ensureApiSession();
  const isAfterReset = consumeSkipSyncPushAfterAccountReset();
  const scope = await captureScope();
  isPullMissing = !scope;
  if (!scope) return;
  await mergeWaitingGuests(scope.token);
  const unsent = isAfterReset ? [] : await loadUnsentDomains();
  const { stuck, isOffline } = await pushEach(unsent.filter(isFree), scope);
  isPullMissing = !(await pullBootstrap(scope));
  if (isAfterReset) return;
  if (!isPullMissing) return sendWaiting(stuck, scope);
  if (isOffline || scope.isUnanswered) return;
  await pushEach(
    SYNC_DOMAINS.filter((domain) => isFree(domain) && !stuck.includes(domain)),
    scope,
  );
  isPullMissing = !(await pullBootstrap(scope));
  if (!isPullMissing) await sendWaiting(stuck, scope);
}

const LONGEST_WITHOUT_PULL_MS = 3_600_000;

/** When the user comes back to the app: whatever did not get through before, and what he did elsewhere meanwhile. */
export const resumeMemorySync = async (): Promise<void> =>
  isPullMissing || isPullOlderThan(LONGEST_WITHOUT_PULL_MS) ? bootstrapSync() : sendWaiting([], await captureScope());

/** True while the phone holds an edit of this account that the server has not taken. */
export const holdsUnsentEdit = async (domain: SyncDomain): Promise<boolean> =>
  (await captureScope()) !== null && isUnsent(domain);

/** Whether the phone holds an unsent edit of the companion's memory, which only a user with the consent may send. */
export async function isMemorySyncPending(): Promise<boolean> {
  await loadPrivacyConsent();
  const scope = await captureScope();
  const isUser = scope !== null && peekTokenSubject(scope.token).type === "user";
  return isUser && canPushSyncDomain("user_memory") && isUnsent("user_memory");
}

const HEALTH_FOLLOWERS: readonly SyncDomain[] = ["user_memory", "user_facts", "chat_messages", "consult_summaries"];

/** The decision itself goes up at once. What it newly lets in comes down before anything is sent over it. */
async function followConsent(next: PrivacyConsent, previous: PrivacyConsent): Promise<void> {
  await pushDomain("privacy_consent");
  const isWider = (["cloudHealthSync", "audioClipMetadataSync"] as const).some((name) => next[name] && !previous[name]);
  if (isWider) await pullBootstrap();
  const followers = next.cloudHealthSync ? HEALTH_FOLLOWERS : [];
  for (const domain of new Set([...followers, ...(await loadUnsentDomains())])) schedule(domain);
}

/** Joins the stores, the session and the consent to the cloud. Called once at the start. */
export function startSyncService(): void {
  watchStores({
    willStore: async (domain) => !isSyncDomain(domain) || markUnsent(domain),
    lost: async (domain) => (isSyncDomain(domain) ? markLost(domain) : undefined),
    stored(domain) {
      // The change is noted again: a push under way may have read the data before this change, and then called all of
      // it sent.
      if (isSyncDomain(domain)) scheduleSyncPush(domain);
    },
  });
  joinSession({ cancelPendingSyncPushes, pullBootstrap, bootstrapSync, pushAllDomains, pushUnsent });
  subscribeConsentDecisions((next, previous) => void followConsent(next, previous));
}
