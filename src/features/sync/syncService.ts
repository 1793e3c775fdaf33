/*
 * Decides when domains are sent and fetched. A store's write marks its domain as unsent and then
 * starts a timer for it, which ends in `pushDomain`; entering the app runs a fuller exchange
 * through `bootstrapSync`. The timers are shared at module level and cleared when sync is
 * cancelled, and a generation number stops pushes planned before that. `startSyncService` must run
 * once for stores, session and consent to set this going.
 */
import { watchStores } from "@/core/storeRegistry";
import { isApiEnabled } from "@/features/account/apiConfig";
import { consumeSkipSyncPushAfterAccountReset } from "@/features/account/markers";
import { ensureApiSession } from "@/features/account/session";
import { joinSession } from "@/features/account/sessionHooks";
import { peekTokenSubject } from "@/features/account/token";
import { canPushSyncDomain, loadPrivacyConsent, subscribeStoredConsent } from "@/features/consent/consentStore";
import type { SyncDomain } from "@/features/consent/types";
import { isSyncDomain, SYNC_DOMAINS } from "./domainNames";
import { syncDomainOwner } from "./domains";
import { isApplyingPull, pullBootstrap } from "./pull";
import { pushDomain } from "./push";
import {
  cancelPendingSyncPushes,
  captureScope,
  isCurrentScope,
  isSyncSuppressed,
  onSyncCancelled,
  syncGeneration,
} from "./syncScope";
import { getAcknowledged, loadMarks, markUnsent, syncFingerprint } from "./syncStorage";

const PUSH_DELAY_MS = 1500;
const timers = new Map<SyncDomain, ReturnType<typeof setTimeout>>();

onSyncCancelled(() => {
  for (const timer of timers.values()) clearTimeout(timer);
  timers.clear();
});

const mayPush = (generation: number) => generation === syncGeneration() && !isSyncSuppressed();

/** Sends the domain once its saves have paused for a moment. */
export function scheduleSyncPush(domain: SyncDomain): void {
  if (!isApiEnabled() || isApplyingPull() || isSyncSuppressed()) return;
  const generation = syncGeneration();
  void loadPrivacyConsent().then(() => {
    // Asked again after the wait for the consent: until now no timer was in the map, so a
    // cancellation could not have cleared it.
    if (!mayPush(generation) || !canPushSyncDomain(domain)) return;
    // Each save starts the wait anew: saves at 0 and 1000 ms lead to one push at about 2500 ms.
    clearTimeout(timers.get(domain));
    const timer = setTimeout(() => {
      timers.delete(domain);
      if (mayPush(generation)) void pushDomain(domain).catch(() => undefined);
    }, PUSH_DELAY_MS);
    timers.set(domain, timer);
  });
}

async function pushEach(domains: readonly SyncDomain[]): Promise<void> {
  const scope = await captureScope();
  if (!scope) return;
  for (const domain of domains) {
    // One scope serves the whole round, so a change of account ends it rather than sending the
    // rest under the new one.
    if (!(await isCurrentScope(scope))) return;
    await pushDomain(domain, scope);
  }
}

export const pushAllDomains = (): Promise<void> => pushEach(SYNC_DOMAINS);

/**
 * Sends these three for users even when they aren't marked unsent; `pushDomain` compares
 * fingerprints and skips the request for what the server has already acknowledged.
 */
export async function resumeMemorySync(): Promise<void> {
  const scope = await captureScope();
  if (scope && peekTokenSubject(scope.token).type === "user") {
    await pushEach(["privacy_consent", "user_memory", "user_facts"]);
  }
}

async function pushUnsent(): Promise<void> {
  const { unsent } = await loadMarks();
  // Filtering the full list keeps the push order and passes over marks of stores that are not sync
  // domains.
  await pushEach(SYNC_DOMAINS.filter((domain) => unsent.includes(domain)));
}

/** The sync at every entry. What the phone still has to say goes first, or the pull would lay older data over it. */
export async function bootstrapSync(): Promise<void> {
  if (!isApiEnabled()) return;
  await ensureApiSession();
  const isAfterReset = consumeSkipSyncPushAfterAccountReset();
  if (!isAfterReset) await pushUnsent();
  const isPulled = await pullBootstrap().catch(() => false);
  // After an account reset only the pull runs; nothing is sent, whether it worked or not.
  if (isAfterReset) return;
  if (isPulled) return resumeMemorySync();
  // Without a successful pull every domain is offered, marked or not, and then the pull gets a
  // second try.
  await pushAllDomains();
  await pullBootstrap().catch(() => false);
}

/** True while the companion's memory holds changes that the server has not taken. */
export async function isMemorySyncPending(): Promise<boolean> {
  await loadPrivacyConsent();
  const owner = syncDomainOwner("user_memory");
  if (!isApiEnabled() || !owner || !canPushSyncDomain("user_memory")) return false;
  const scope = await captureScope();
  if (!scope || peekTokenSubject(scope.token).type !== "user") return false;
  const payload = (await owner.collect()) as { entries?: unknown[]; deletedIds?: unknown[]; clearedAt?: unknown };
  // A cleared memory counts as a change: without entries or deleted ids, a set `clearedAt` still
  // makes it pending until the server has acknowledged it.
  const isEmpty = !payload.entries?.length && !payload.deletedIds?.length && !payload.clearedAt;
  const isKnown = (await getAcknowledged("user_memory")) === syncFingerprint(payload);
  return !isEmpty && !isKnown && isCurrentScope(scope);
}

const HEALTH_FOLLOWERS: readonly SyncDomain[] = ["user_memory", "user_facts", "chat_messages", "consult_summaries"];

/** Joins the stores, the session and the consent to the cloud. Called once at the start. */
export function startSyncService(): void {
  watchStores({
    async willStore(domain) {
      // What a pull writes came from the server; marked as unsent, it would be sent straight back.
      if (!isApplyingPull() && isApiEnabled()) await markUnsent(domain);
    },
    stored(domain) {
      if (isSyncDomain(domain)) scheduleSyncPush(domain);
    },
  });
  joinSession({ cancelPendingSyncPushes, pullBootstrap, bootstrapSync, pushAllDomains, pushUnsent });
  subscribeStoredConsent((consent) => {
    void markUnsent("privacy_consent").then(async () => {
      // The consent skips the delay, and the domains that follow it are scheduled only after this
      // attempt has ended, even if it failed.
      await pushDomain("privacy_consent").catch(() => undefined);
      if (consent.cloudHealthSync) for (const domain of HEALTH_FOLLOWERS) scheduleSyncPush(domain);
    });
  });
}
