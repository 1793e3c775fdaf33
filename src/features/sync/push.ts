import { createSerialQueue, type SerialQueue } from "@/core/async";
import { createLog } from "@/core/log";
import { asNumber, asRecord } from "@/core/read";
import { isApiEnabled } from "@/features/account/apiConfig";
import { handleBannedApiResponse } from "@/features/account/bannedUser";
import { captureApiUserSession } from "@/features/account/captures";
import { sendJson } from "@/features/account/request";
import { peekTokenSubject } from "@/features/account/token";
import { loadPrivacyConsent } from "@/features/consent/consentStore";
import { canPushSyncDomain } from "@/features/consent/gates";
import { isDomainReadable, isDomainSaved, syncDomainOwner } from "./domains";
import { isAcknowledgedDomain, isUserOnlyDomain, type SyncDomain } from "./domainTable";
import { baseOf, syncFingerprint } from "./merge";
import { pullBootstrap } from "./pull";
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

/** "sent": the server has the phone's data; "kept": not now; "offline": it gave no answer. */
export type PushResult = "sent" | "kept" | "offline";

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
  return canPushSyncDomain(domain) && isCurrentScope(scope);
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

  const session = await captureApiUserSession();
  if (!(await isAllowed(domain, scope))) return "kept";
  const sentBase = owner.shape ? baseOf(owner.shape, data) : null;
  if (sentBase && !(await addUnanswered(domain, sentBase))) return "kept";
  const answer = await sendJson({
    path: `/sync/${domain}`,
    method: "PUT",
    token: scope.token,
    body: { version, data },
  });
  if (!(await isCurrentScope(scope))) return "kept";
  if (typeof answer === "string") return "offline";
  if (await handleBannedApiResponse(answer, session ?? undefined)) return "kept";
  if (answer.status === 409) return "conflict";
  const next = asNumber(asRecord(answer.body)?.version);
  if (!answer.isOk || next === undefined) return "kept";
  return applyQueue.run(async () => {
    if (!(await isCurrentScope(scope))) return "kept";
    await setLocalVersion(domain, next);
    if (sentBase) await setBase(domain, sentBase);
    await setAcknowledged(domain, fingerprint);
    return settle();
  });
}

async function push(domain: SyncDomain, given: SyncScope | undefined): Promise<PushResult> {
  const scope = given ?? (await captureScope());
  if (!scope) return "kept";
  for (let retries = MOST_RETRIES; retries >= 0; retries--) {
    if (!(await isAllowed(domain, scope)) || !(await isDomainReadable(domain))) return "kept";
    if (isUnjoined(domain) && (!(await pullBootstrap(scope)) || isUnjoined(domain))) return "kept";
    const sent = await send(domain, scope);
    if (sent !== "conflict") return sent;
    if (!(await pullBootstrap(scope))) return "kept";
    // The pull brought both copies together; without changes of its own the phone has nothing more to say.
    if (!isAcknowledgedDomain(domain) && !isUnsent(domain)) return "sent";
  }
  return "kept";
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
