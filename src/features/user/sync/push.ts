import { createSerialQueue, type SerialQueue } from "@/core/async";
import { createLog } from "@/core/log";
import { asNumber, asRecord } from "@/core/read";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { peekTokenSubject } from "@/features/user/account/token";
import { loadPrivacyConsent, subscribePrivacyConsent } from "@/features/user/consent/consentStore";
import {
  consentsFor,
  isAcknowledgedDomain,
  isUserOnlyDomain,
  type SyncDomain,
} from "@/features/user/consent/domainTable";
import { canPushSyncDomain } from "@/features/user/consent/gates";
import { isDomainReadable, isDomainSaved, syncDomainOwner } from "./domains";
import { baseOf, nameCopy, syncFingerprint } from "./merge";
import { hearConsent, pullBootstrap } from "./pull";
import { callInScope } from "./syncRequest";
import { applyQueue, captureScope, isCurrentScope, type SyncScope } from "./syncScope";
import {
  addUnanswered,
  getAcknowledged,
  getLocalVersion,
  isUnjoined,
  isUnsent,
  markSent,
  revisionOf,
  setAcknowledged,
  setBase,
  setLocalVersion,
} from "./syncStorage";

const log = createLog("sync");
const MOST_RETRIES = 2;

/**
 * "sent": the server has the phone's data; "kept": not now; "refused": it does not want it; "late": it took too long;
 * "offline": there is no getting through for others either.
 */
export type PushResult = "sent" | "kept" | "refused" | "late" | "offline";

/** A second push of a domain waits for the first, or it would send a version that the first has just used up. */
const lines = new Map<SyncDomain, SerialQueue>();

function lineOf(domain: SyncDomain): SerialQueue {
  const line = lines.get(domain) ?? createSerialQueue();
  lines.set(domain, line);
  return line;
}

async function isAllowed(domain: SyncDomain, scope: SyncScope): Promise<boolean> {
  if (isUserOnlyDomain(domain) && peekTokenSubject(scope.token).type !== "user") return false;
  await loadPrivacyConsent();
  if (await syncDomainOwner(domain)?.isPaused?.()) return false;
  return (await isCurrentScope(scope)) && canPushSyncDomain(domain);
}

/** A consent that is withdrawn while the data is on its way stops it there. */
async function put(domain: SyncDomain, scope: SyncScope, body: object) {
  const controller = new AbortController();
  const release = subscribePrivacyConsent(() => {
    if (!canPushSyncDomain(domain)) controller.abort();
  });
  const request = { path: `/sync/${domain}`, method: "PUT", body, signal: controller.signal } as const;
  return callInScope(scope, request, () => isAllowed(domain, scope)).finally(release);
}

async function send(domain: SyncDomain, scope: SyncScope): Promise<PushResult | "conflict"> {
  const owner = syncDomainOwner(domain);
  if (!owner) return "kept";
  const revision = revisionOf(domain);
  // Read before the data: a copy that comes in between must show as a conflict.
  const version = await getLocalVersion(domain);
  const data = (await owner.collect()) ?? null;
  // What is only in memory would look taken back after the end of the app.
  if (!(await isDomainSaved(domain))) return "kept";
  const fingerprint = syncFingerprint(data);
  const settle = async (): Promise<PushResult> => {
    if (revisionOf(domain) === revision) await markSent(domain);
    return "sent";
  };
  if (isAcknowledgedDomain(domain) && (await getAcknowledged(domain)) === fingerprint) return settle();

  const sentCopy = owner.shape && { name: nameCopy(version + 1, data), base: baseOf(owner.shape, data) };
  // The copy is noted in turn, never while a pull is at work on the same notes.
  if (sentCopy && !(await applyQueue.run(() => addUnanswered(domain, sentCopy)))) return "kept";
  const answer = await put(domain, scope, { version, data });
  if (answer === "over") return "kept";
  if (answer === "timeout") return "late";
  if (typeof answer === "string") return "offline";
  if (answer.status === 409) return "conflict";
  const next = asNumber(asRecord(answer.body)?.version);
  if (!answer.isOk || next === undefined) return "refused";
  return applyQueue.run(async () => {
    if (!(await isCurrentScope(scope))) return "kept";
    // Were the version not stored, a later copy would get this one's name and pass for taken. Until the base is stored
    // too, that name tells that the server has it.
    if (!(await setLocalVersion(domain, next))) return "kept";
    if (sentCopy && !(await setBase(domain, sentCopy.base))) return "kept";
    await setAcknowledged(domain, fingerprint);
    return settle();
  });
}

async function push(domain: SyncDomain, given: SyncScope | undefined): Promise<PushResult> {
  const scope = given ?? (await captureScope());
  if (!scope) return "kept";
  // The user may have withdrawn on another phone what this one still takes for allowed.
  const isGuarded = consentsFor(domain).length > 0 && peekTokenSubject(scope.token).type === "user";
  if (isGuarded && (await isAllowed(domain, scope)) && !(await hearConsent(scope))) return "kept";
  for (let retries = MOST_RETRIES; retries >= 0; retries--) {
    if (!(await isAllowed(domain, scope)) || !(await isDomainReadable(domain))) return "kept";
    if (isUnjoined(domain) && (!(await pullBootstrap(scope)) || isUnjoined(domain))) return "kept";
    const version = await getLocalVersion(domain);
    const sent = await send(domain, scope);
    if (sent !== "conflict") return sent;
    if (!(await pullBootstrap(scope))) return "kept";
    // The pull brought both copies together; without changes of its own the phone has nothing more to say.
    if (!isAcknowledgedDomain(domain) && !isUnsent(domain)) return "sent";
    // The same version again would be refused again.
    if ((await getLocalVersion(domain)) === version) break;
  }
  return "refused";
}

/** Sends a domain now. Never rejects: what did not go stays marked, and goes later. */
export async function pushDomain(domain: SyncDomain, scope?: SyncScope): Promise<PushResult> {
  if (!isApiEnabled() || !syncDomainOwner(domain)) return "kept";
  try {
    return await lineOf(domain).run(() => push(domain, scope));
  } catch (failure) {
    log.warn("not sent:", domain, failure);
    return "kept";
  }
}
