/*
 * Fetches the server's copies of an owner's data in one request and hands each to the feature
 * registered for its domain. The answer must name the same owner as the token; its domains are
 * then applied one after another inside `applyQueue`. The scope is checked again after waits,
 * because the account can change during them. A result of true means that the answer was worked
 * through, not that every domain was taken over.
 */
import { createLog } from "@/core/log";
import { asArray, asNumber, asRecord, asText, type JsonRecord } from "@/core/read";
import { isApiEnabled } from "@/features/account/apiConfig";
import { handleBannedApiResponse } from "@/features/account/bannedUser";
import { captureApiUserSession } from "@/features/account/captures";
import { sendJson } from "@/features/account/request";
import { peekTokenSubject } from "@/features/account/token";
import { canApplySyncDomain, loadPrivacyConsent } from "@/features/consent/consentStore";
import type { SyncDomain } from "@/features/consent/types";
import { isSyncDomain, isUserOnlyDomain } from "./domainNames";
import { syncDomainOwner } from "./domains";
import { applyQueue, captureScope, isCurrentScope, type SyncScope } from "./syncScope";
import { loadMarks, setLastPull, setLocalVersion, setMark } from "./syncStorage";

const log = createLog("sync");

interface Blob {
  domain: SyncDomain;
  data: unknown;
  version: number;
}

/**
 * True only while blobs are being applied; the sync service then neither marks nor schedules what
 * the stores write.
 */
let applying = false;
export const isApplyingPull = (): boolean => applying;

type ServerEnergy = (account: JsonRecord) => void;
let applyEnergy: ServerEnergy | undefined;
/** The energy account only comes down, with every pull of a user's data. */
export function registerServerEnergy(apply: ServerEnergy): void {
  applyEnergy = apply;
}

/** The consent comes first, so that the gates of the same pull already follow it. */
function readBlobs(domains: unknown): Blob[] {
  const blobs = (asArray(domains) ?? []).flatMap((entry): Blob[] => {
    const blob = asRecord(entry);
    const domain = asText(blob?.domain) ?? "";
    const version = asNumber(blob?.version);
    // Entries with an unknown domain or without a numeric version are dropped. The data passes
    // unchecked, for the owner's `accepts` to judge.
    return blob && isSyncDomain(domain) && version !== undefined ? [{ domain, data: blob.data, version }] : [];
  });
  // The sort is stable, so the domains behind the consent keep the server's order.
  return blobs.sort((a, b) => Number(b.domain === "privacy_consent") - Number(a.domain === "privacy_consent"));
}

/** Takes one domain over. A malformed or failing one is left as it was and stops no other. */
async function applyBlob({ domain, data, version }: Blob, scope: SyncScope): Promise<void> {
  await loadPrivacyConsent();
  if (!(await isCurrentScope(scope))) return;
  if (!canApplySyncDomain(domain)) {
    // The data is not taken, but its version is noted. The mark makes a later pull, once consent
    // allows it, merge instead of replacing what the phone holds.
    await setMark("unjoined", domain, true);
    await setLocalVersion(domain, version);
    return;
  }
  const owner = syncDomainOwner(domain);
  if (!owner?.accepts(data)) {
    if (owner) log.warn("left alone, malformed:", domain);
    return;
  }
  const { unsent, unjoined } = await loadMarks();
  try {
    await owner.apply(data, unsent.includes(domain) || unjoined.includes(domain));
  } catch (failure) {
    log.warn("not applied:", domain, failure);
    return;
  }
  if (!(await isCurrentScope(scope))) return;
  // Reached only after a successful `apply`, so a failed one keeps its old version. The mark goes
  // last: if the app ends between the two steps, the next pull merges again.
  await setLocalVersion(domain, version);
  await setMark("unjoined", domain, false);
}

async function fetchBootstrap(scope: SyncScope): Promise<JsonRecord | null> {
  // Captured before the request, so that a ban is handled with the session that was current then.
  const session = await captureApiUserSession();
  if (!(await isCurrentScope(scope))) return null;
  const answer = await sendJson({ path: "/sync/bootstrap?memoryVersion=2", token: scope.token });
  // A string in place of an answer means that the request brought no response.
  if (typeof answer === "string" || !(await isCurrentScope(scope))) return null;
  if (await handleBannedApiResponse(answer, session ?? undefined)) return null;
  return answer.isOk ? (asRecord(answer.body) ?? null) : null;
}

/** Fetches everything that the server holds for this owner and takes it over; false when that did not happen. */
export async function pullBootstrap(given?: SyncScope): Promise<boolean> {
  if (!isApiEnabled()) return false;
  const scope = given ?? (await captureScope());
  const bootstrap = scope && (await fetchBootstrap(scope));
  if (!scope || !bootstrap) return false;
  const { sub, type } = peekTokenSubject(scope.token);
  if (bootstrap.ownerId !== sub || bootstrap.ownerType !== type) return false;

  return applyQueue.run(async () => {
    // The account may have changed while this waited for its turn in the queue.
    if (!(await isCurrentScope(scope))) return false;
    applying = true;
    try {
      for (const blob of readBlobs(bootstrap.domains)) {
        // A change of account halfway ends the pull with false; domains already applied are not
        // rolled back, and the time of the last pull is not set.
        if (!(await isCurrentScope(scope))) return false;
        if (type !== "user" && isUserOnlyDomain(blob.domain)) continue;
        await applyBlob(blob, scope);
      }
    } finally {
      applying = false;
    }
    if (!(await isCurrentScope(scope))) return false;
    const energy = asRecord(bootstrap.energy);
    if (energy) applyEnergy?.(energy);
    await setLastPull(bootstrap.serverTime);
    return true;
  });
}
