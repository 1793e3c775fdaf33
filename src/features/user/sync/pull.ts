import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { asArray, asListOf, asNumber, asRecord, asText, type JsonRecord } from "@/core/read";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { peekTokenSubject } from "@/features/user/account/token";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { isSyncDomain, isUserOnlyDomain, SYNC_DOMAINS, type SyncDomain } from "@/features/user/consent/domainTable";
import { canApplySyncDomain } from "@/features/user/consent/gates";
import { isDomainReadable, isDomainSaved, type SyncDomainOwner, syncDomainOwner } from "./domains";
import { type Base, baseOf, isSameBase, mergeCopies, syncFingerprint, withUnanswered } from "./merge";
import { callInScope } from "./syncRequest";
import { applyQueue, captureScope, isCurrentScope, type SyncScope } from "./syncScope";
import {
  countSentCopies,
  getLocalVersion,
  isLost,
  isNeverPulled,
  isUnjoined,
  isUnsent,
  loadBase,
  loadUnanswered,
  loadVersions,
  markJoined,
  markUnjoined,
  markUnsent,
  noteBase,
  replaceAcknowledged,
  saveNotes,
  setLastPull,
  setLocalVersion,
} from "./syncStorage";

const log = createLog("sync");

interface DomainBlob {
  domain: SyncDomain;
  data: unknown;
  version: number;
  /** The names of the copies that the server took lately, if it tells. */
  taken: string[];
}

/** How things stood when the server was asked. */
interface Before {
  versions: Awaited<ReturnType<typeof loadVersions>>;
  sentCopies: number;
}

/** What takes the energy account that a pull brings: called before each pull, it answers who takes it. */
type ServerEnergy = () => (account: JsonRecord) => Promise<unknown>;
let expectEnergy: ServerEnergy | undefined;
/** The energy account only comes down, with every pull of a user's data. */
export function registerServerEnergy(expect: ServerEnergy): void {
  expectEnergy = expect;
}

/** The consent comes first, so that the gates of the same pull already follow it. */
function readBlobs(domains: unknown): DomainBlob[] {
  const blobs = (asArray(domains) ?? []).flatMap((entry): DomainBlob[] => {
    const blob = asRecord(entry);
    const domain = asText(blob?.domain) ?? "";
    const version = asNumber(blob?.version);
    const taken = asListOf(blob?.taken, asText) ?? [];
    return blob && isSyncDomain(domain) && version !== undefined
      ? [{ domain, data: blob.data ?? null, version, taken }]
      : [];
  });
  return blobs.sort((a, b) => Number(b.domain === "privacy_consent") - Number(a.domain === "privacy_consent"));
}

/** What was agreed on of the records that the server still has. */
const within = (remote: Base, agreed: Base): Base =>
  Object.fromEntries(Object.entries(agreed).filter(([id]) => id in remote));

/**
 * Hands the data to its owner. Nothing that the server has not seen is lost, however late it was changed. Answers whether
 * the server should get what the phone then holds.
 */
async function takeOver(
  { domain, data, taken }: DomainBlob,
  owner: SyncDomainOwner<unknown>,
  { sentCopies }: Before,
): Promise<boolean> {
  const { shape } = owner;
  const [lastBase, sent] = await Promise.all([loadBase(domain), loadUnanswered(domain)]);
  const agreed = sent.findLast(({ name }) => taken.includes(name))?.base ?? lastBase;
  const unanswered = sent.map(({ base }) => base);
  let isAhead: boolean | undefined;
  const answer = await owner.apply(data, (local, remote) => {
    if (!shape) return remote;
    const base = baseOf(shape, remote);
    const known = agreed ?? (isUnjoined(domain) ? undefined : baseOf(shape, shape.blank));
    // A record that is damaged on the server was removed by nobody.
    const isDamaged = Array.isArray(data) && Object.keys(base).length < data.length;
    const common = known && withUnanswered(isDamaged ? within(base, known) : known, unanswered, base);
    const isApart = isUnsent(domain) || isUnjoined(domain) || isDamaged;
    const mine = (isLost(domain) && shape.afterLoss?.(local)) || local;
    const joined = isApart ? mergeCopies(shape, common, mine, remote) : remote;
    isAhead = !isSameBase(baseOf(shape, joined), base);
    noteBase(domain, base, sentCopies);
    return syncFingerprint(joined) === syncFingerprint(local) ? local : joined;
  });
  // What is only in memory would count as removed here after the end of the app.
  if (!(await isDomainSaved(domain)) || !(await saveNotes(domain))) throw new Error("not stored");
  if (isAhead !== undefined || answer === true) return isAhead ?? true;
  return isUnjoined(domain) && syncFingerprint(await owner.collect()) !== syncFingerprint(data);
}

/** One domain of a pull. A malformed or failing one is left as it was and stops no other. */
async function applyBlob(blob: DomainBlob, scope: SyncScope, before: Before): Promise<void> {
  const { domain, data, version } = blob;
  await loadPrivacyConsent();
  if (!(await isCurrentScope(scope))) return;
  if (!canApplySyncDomain(domain)) {
    await markUnjoined(domain);
    await setLocalVersion(domain, version);
    return;
  }
  // A push that ended while this answer was on its way has left the newer copy on both sides.
  const known = await getLocalVersion(domain);
  if (known !== (before.versions[domain] ?? 0) && version <= known) return;
  // This run has it already. A start takes over everything anew, whatever became of the phone's own copy.
  const isSettled = !isUnsent(domain) && !isUnjoined(domain);
  if (version === known && isSettled && lastPull?.token === scope.token) return;
  const owner = syncDomainOwner(domain);
  if (!owner) return;
  if (data === null) return void (await setLocalVersion(domain, version));
  try {
    if (!owner.accepts(data)) return log.warn("left alone, malformed:", domain);
    if (!(await isDomainReadable(domain))) return;
    const isAhead = await takeOver(blob, owner, before);
    if (!(await isCurrentScope(scope))) return;
    await replaceAcknowledged(domain, data);
    if (isAhead) await markUnsent(domain);
    await markJoined(domain);
    await setLocalVersion(domain, version);
  } catch (failure) {
    log.warn("not applied:", domain, failure);
  }
}

/** What the server does not have can't be written over. */
async function joinAbsent(blobs: readonly DomainBlob[]): Promise<void> {
  const present = blobs.filter(({ data }) => data !== null).map(({ domain }) => domain);
  for (const domain of SYNC_DOMAINS.filter((name) => isUnjoined(name) && !present.includes(name))) {
    await markUnsent(domain);
    await markJoined(domain);
  }
}

async function fetchBootstrap(scope: SyncScope): Promise<JsonRecord | null> {
  const answer = await callInScope(scope, { path: "/sync/bootstrap?memoryVersion=2" });
  scope.isUnanswered = answer === "timeout" || answer === "network";
  return typeof answer !== "string" && answer.isOk ? (asRecord(answer.body) ?? null) : null;
}

let firstPulls = 0;
const arrivals = createEmitter<[]>();
export const subscribeArrivals = arrivals.subscribe;
/** Whether a user's data are still on their way to a phone that never had them: nothing here doesn't mean that there is nothing. */
export const isDataArriving = (): boolean => firstPulls > 0;

function countFirstPull(change: number): void {
  firstPulls += change;
  arrivals.emit();
}

let running: { token: string; pulled: Promise<boolean> } | undefined;
/** Under which session the last pull came, and when. */
let lastPull: { token: string; at: number } | undefined;
export const isPullOlderThan = (ms: number): boolean =>
  !running && (!lastPull || Math.abs(Date.now() - lastPull.at) > ms);

/** After that long the user may have changed his mind on another phone. */
const CONSENT_HOLDS_MS = 3_600_000;
/** Whether this run knows what the user allows on his other phones, also when it has stood open since yesterday. */
export const isConsentHeard = ({ token }: SyncScope): boolean =>
  lastPull?.token === token && Math.abs(Date.now() - lastPull.at) <= CONSENT_HOLDS_MS;
/** The same, after asking for it. */
export async function hearConsent(scope: SyncScope): Promise<boolean> {
  if (isConsentHeard(scope)) return true;
  return running?.token === scope.token ? running.pulled : pullBootstrap(scope);
}

/** Fetches everything that the server holds for this owner and takes it over; false when that did not happen. */
export async function pullBootstrap(given?: SyncScope): Promise<boolean> {
  const scope = given ?? (isApiEnabled() ? await captureScope() : null);
  if (!scope || scope.isUnanswered) return false;
  if (peekTokenSubject(scope.token).type !== "user" || !(await isNeverPulled())) return pull(scope);
  countFirstPull(1);
  return pull(scope).finally(() => countFirstPull(-1));
}

async function pull(scope: SyncScope): Promise<boolean> {
  const { token } = scope;
  const mine = { token, pulled: fetchAndApply(scope) };
  running = mine;
  const isPulled = await mine.pulled.finally(() => {
    if (running === mine) running = undefined;
  });
  if (isPulled) lastPull = { token, at: Date.now() };
  return isPulled;
}

async function fetchAndApply(scope: SyncScope): Promise<boolean> {
  const before = { versions: await loadVersions(), sentCopies: countSentCopies() };
  const applyEnergy = expectEnergy?.();
  const bootstrap = await fetchBootstrap(scope);
  const { sub, type } = peekTokenSubject(scope.token);
  if (!bootstrap || bootstrap.ownerId !== sub || bootstrap.ownerType !== type) return false;

  return applyQueue.run(async () => {
    const blobs = readBlobs(bootstrap.domains).filter(({ domain }) => type === "user" || !isUserOnlyDomain(domain));
    for (const blob of blobs) {
      if (!(await isCurrentScope(scope))) return false;
      await applyBlob(blob, scope, before);
    }
    if (!(await isCurrentScope(scope))) return false;
    await joinAbsent(blobs);
    const energy = asRecord(bootstrap.energy);
    if (energy) await applyEnergy?.(energy).catch((failure) => log.warn("energy not applied:", failure));
    await setLastPull(bootstrap.serverTime);
    return true;
  });
}
