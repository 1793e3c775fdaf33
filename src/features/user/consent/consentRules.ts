import { asFlag, asRecord, asText } from "@/core/read";
import { momentAfter } from "@/core/time";
import { consentsFor, type SyncDomain } from "./domainTable";
import { CONSENT_SWITCHES, type ConsentPatch, type PrivacyConsent, type SwitchTimes } from "./types";

const EPOCH = new Date(0).toISOString();

export const defaultConsent = (): PrivacyConsent => ({
  sleepMonitoring: false,
  microphoneSnore: false,
  deviceHealthData: false,
  cloudHealthSync: false,
  audioClipMetadataSync: false,
  cloudVoiceStt: false,
  cloudRealtimeStt: false,
  cloudNeuralTts: false,
  updatedAt: EPOCH,
});

const TIMES = [
  "cloudHealthSyncUpdatedAt",
  "cloudVoiceSttDecisionAt",
  "cloudRealtimeSttDecisionAt",
  "cloudNeuralTtsDecisionAt",
  "updatedAt",
  "onboardingAt",
] as const;

/** The fields of a stored or pulled record that have the right kind. */
function readFields(value: unknown): Partial<PrivacyConsent> {
  const record = asRecord(value) ?? {};
  const flags = CONSENT_SWITCHES.map((name) => [name, asFlag(record[name])]);
  const times = [...TIMES, "deviceHealthDecisionAt"].map((name) => [name, asText(record[name])]);
  const changes = CONSENT_SWITCHES.map((name) => [name, asText(asRecord(record.changedAt)?.[name])]);
  const isGiven = ([, field]: unknown[]) => field !== undefined;
  return {
    ...Object.fromEntries([...flags, ...times].filter(isGiven)),
    ...(asRecord(record.changedAt) && { changedAt: Object.fromEntries(changes.filter(isGiven)) }),
  };
}

/** Early versions kept one time for the two switches of the cloud's health data, and one for all others. */
function storedTimes({ changedAt, cloudHealthSyncUpdatedAt, updatedAt }: Partial<PrivacyConsent>): SwitchTimes {
  if (changedAt) return changedAt;
  const healthAt = cloudHealthSyncUpdatedAt ?? updatedAt;
  const times = Object.fromEntries(CONSENT_SWITCHES.map((name) => [name, updatedAt]));
  return { ...times, cloudHealthSync: healthAt, audioClipMetadataSync: healthAt };
}

/** A page that saves every switch as it stands is no answer to the question about device data. */
function switchTimes(consent: Partial<PrivacyConsent>): SwitchTimes {
  const { deviceHealthData: savedAt, ...times } = storedTimes(consent);
  const decidedAt = consent.deviceHealthDecisionAt ?? (consent.deviceHealthData ? savedAt : undefined);
  return { ...times, ...(decidedAt !== undefined && { deviceHealthData: decidedAt }) };
}

/** A switch that rests on another one goes off with it. */
function withDependencies(consent: PrivacyConsent): PrivacyConsent {
  const next = { ...consent };
  next.microphoneSnore &&= next.sleepMonitoring;
  next.audioClipMetadataSync &&= next.cloudHealthSync;
  if (!next.cloudVoiceStt) {
    next.cloudRealtimeStt = false;
    delete next.cloudRealtimeSttDecisionAt;
  }
  return next;
}

export function readStoredConsent(value: unknown): PrivacyConsent | undefined {
  if (!asRecord(value)) return undefined;
  const fields = readFields(value);
  const healthSyncAt = fields.cloudHealthSyncUpdatedAt ?? fields.updatedAt;
  return {
    ...defaultConsent(),
    ...fields,
    ...(healthSyncAt !== undefined && { cloudHealthSyncUpdatedAt: healthSyncAt }),
  };
}

/** The record after the user's decisions, each with its time: later than all before, though a clock ran ahead. */
export function decide(current: PrivacyConsent, patch: ConsentPatch, now: string): PrivacyConsent {
  const times = switchTimes(current);
  const at = momentAfter([current.updatedAt, ...Object.values(times)], Date.parse(now));
  const next = withDependencies({
    ...current,
    ...patch,
    updatedAt: at,
    onboardingAt: current.onboardingAt ?? patch.onboardingAt ?? at,
    ...("cloudVoiceStt" in patch && { cloudVoiceSttDecisionAt: at }),
    ...("cloudRealtimeStt" in patch && { cloudRealtimeSttDecisionAt: at }),
    ...("cloudNeuralTts" in patch && { cloudNeuralTtsDecisionAt: at }),
    ...("cloudHealthSync" in patch && { cloudHealthSyncUpdatedAt: at }),
  });
  // A "no" counts each time it is said; a "yes" that a sheet only repeats is no answer to another phone's "no".
  const changed = CONSENT_SWITCHES.filter(
    (name) => next[name] !== current[name] || (patch[name] === false && name !== "deviceHealthData"),
  );
  return {
    ...next,
    ...(changed.includes("deviceHealthData") && { deviceHealthDecisionAt: at }),
    changedAt: { ...times, ...Object.fromEntries(changed.map((name) => [name, at])) },
  };
}

const isLater = (a: string | undefined, b: string | undefined) => Date.parse(a ?? "") > (Date.parse(b ?? "") || 0);

const pick = <T extends object>(record: T, names: readonly string[]) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => names.includes(name))) as Partial<T>;

/**
 * Every switch has a clock of its own, so that no other decision takes a withdrawal back; of two at one moment the "no"
 * counts. Realtime recognition never leaves or enters a phone.
 */
export function mergePulledConsent(local: PrivacyConsent, pulled: unknown): PrivacyConsent {
  const taken = readFields(pulled);
  delete taken.cloudRealtimeStt;
  delete taken.cloudRealtimeSttDecisionAt;
  const [mine, theirs] = [switchTimes(local), switchTimes(taken)];
  const newer = CONSENT_SWITCHES.filter((name) => {
    const isFirm = taken[name] === false && local[name] && !isLater(mine[name], theirs[name]);
    return name in taken && (isLater(theirs[name], mine[name]) || isFirm);
  });
  const isNewer = isLater(taken.updatedAt, local.updatedAt);
  if (!isNewer && !newer.length) return local;
  const { cloudHealthSyncUpdatedAt } = newer.includes("cloudHealthSync")
    ? { cloudHealthSyncUpdatedAt: new Date(theirs.cloudHealthSync ?? 0).toISOString() }
    : local;
  return withDependencies({
    ...local,
    ...(isNewer && pick(taken, TIMES)),
    ...pick(taken, newer),
    ...(newer.includes("deviceHealthData") && { deviceHealthDecisionAt: theirs.deviceHealthData }),
    cloudHealthSyncUpdatedAt,
    changedAt: { ...mine, ...pick(theirs, newer) },
  });
}

/** The record as it leaves the phone. */
export function toSharedConsent(consent: PrivacyConsent): Partial<PrivacyConsent> {
  const { cloudRealtimeStt: _switch, cloudRealtimeSttDecisionAt: _time, ...shared } = consent;
  const { cloudRealtimeStt: _change, ...changedAt } = switchTimes(consent);
  return { ...shared, changedAt };
}

/** True when the pulled record has another word on a switch than this one, which is the merged one. */
export function differsFromPulled(consent: PrivacyConsent, pulled: unknown): boolean {
  const taken = readFields(pulled);
  return CONSENT_SWITCHES.some((name) => name !== "cloudRealtimeStt" && consent[name] !== taken[name]);
}

export function withoutMistakenVoiceDenial(consent: PrivacyConsent): PrivacyConsent {
  const next = { ...consent };
  if (!next.cloudNeuralTts) delete next.cloudNeuralTtsDecisionAt;
  if (!next.cloudVoiceStt) delete next.cloudVoiceSttDecisionAt;
  return Object.keys(next).length === Object.keys(consent).length ? consent : next;
}

/**
 * Health data must not follow into another account. Its user is new here: whatever he once decided counts more than what
 * the former one left, and comes with the first pull.
 */
export function withoutCloudConsent(
  { cloudRealtimeSttDecisionAt: _time, ...consent }: PrivacyConsent,
  now: string,
): PrivacyConsent {
  return {
    ...consent,
    onboardingAt: now,
    updatedAt: EPOCH,
    cloudHealthSync: false,
    cloudHealthSyncUpdatedAt: EPOCH,
    audioClipMetadataSync: false,
    cloudRealtimeStt: false,
    ...(consent.deviceHealthDecisionAt !== undefined && { deviceHealthDecisionAt: EPOCH }),
    changedAt: Object.fromEntries(CONSENT_SWITCHES.map((name) => [name, EPOCH])),
  };
}

export const allowsSyncOf = (consent: PrivacyConsent, domain: SyncDomain): boolean =>
  consentsFor(domain).every((name) => consent[name]);
