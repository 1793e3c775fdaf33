import { createSerialQueue, type SerialQueue } from "@/core/async";
import { asNumber, asRecord } from "@/core/read";
import { isApiEnabled } from "@/features/account/apiConfig";
import { handleBannedApiResponse } from "@/features/account/bannedUser";
import { captureApiUserSession } from "@/features/account/captures";
import { sendJson } from "@/features/account/request";
import { peekTokenSubject } from "@/features/account/token";
import { canPushSyncDomain, loadPrivacyConsent } from "@/features/consent/consentStore";
import type { SyncDomain } from "@/features/consent/types";
import { isAcknowledgedDomain, isUserOnlyDomain } from "./domainNames";
import { syncDomainOwner } from "./domains";
import { isApplyingPull, pullBootstrap } from "./pull";
import { applyQueue, captureScope, isCurrentScope, type SyncScope } from "./syncScope";
import {
  getAcknowledged,
  getLocalVersion,
  loadMarks,
  revisionOf,
  setAcknowledged,
  setLocalVersion,
  setMark,
  syncFingerprint,
} from "./syncStorage";

const MOST_RETRIES = 2;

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

type Sent = "taken" | "conflict" | "failed";

async function send(domain: SyncDomain, scope: SyncScope): Promise<Sent> {
  const owner = syncDomainOwner(domain);
  const revision = revisionOf(domain);
  const version = await getLocalVersion(domain);
  const data = (await owner?.collect()) ?? null;
  const fingerprint = isAcknowledgedDomain(domain) ? syncFingerprint(data) : undefined;
  const settle = async () => {
    if (revisionOf(domain) === revision) await setMark("unsent", domain, false);
  };
  if (fingerprint && isAcknowledgedDomain(domain) && (await getAcknowledged(domain)) === fingerprint) {
    await settle();
    return "taken";
  }
  const session = await captureApiUserSession();
  if (!(await isAllowed(domain, scope))) return "failed";
  const answer = await sendJson({
    path: `/sync/${domain}`,
    method: "PUT",
    token: scope.token,
    body: { version, data },
  });
  if (typeof answer === "string" || !(await isCurrentScope(scope))) return "failed";
  if (await handleBannedApiResponse(answer, session ?? undefined)) return "failed";
  if (answer.status === 409) return "conflict";
  const next = asNumber(asRecord(answer.body)?.version);
  if (!answer.isOk || next === undefined) return "failed";
  return applyQueue.run(async () => {
    if (!(await isCurrentScope(scope))) return "failed";
    await setLocalVersion(domain, next);
    if (fingerprint && isAcknowledgedDomain(domain)) await setAcknowledged(domain, fingerprint);
    await settle();
    return "taken";
  });
}

async function push(domain: SyncDomain, given: SyncScope | undefined): Promise<boolean> {
  const scope = given ?? (await captureScope());
  if (!scope || !(await isCurrentScope(scope)) || !syncDomainOwner(domain)) return false;
  for (let retries = MOST_RETRIES; retries >= 0; retries--) {
    if (isApplyingPull() || !(await isAllowed(domain, scope))) return false;
    // A server copy that this phone was not allowed to see must come in before anything is sent over it.
    const { unjoined } = await loadMarks();
    if (unjoined.includes(domain) && !(await pullBootstrap(scope))) return false;
    const sent = await send(domain, scope);
    if (sent !== "conflict") return sent === "taken";
    if (!(await pullBootstrap(scope))) return false;
    // After the pull, only what the server has not seen needs another try.
    if (!isAcknowledgedDomain(domain) && !(await loadMarks()).unsent.includes(domain)) return true;
  }
  return false;
}

/** Sends a domain now; answers whether the server has the phone's data. */
export async function pushDomain(domain: SyncDomain, scope?: SyncScope): Promise<boolean> {
  return isApiEnabled() ? lineOf(domain).run(() => push(domain, scope)) : false;
}
