import { asFlag, asRecord, asText } from "@/core/read";
import { consentsFor, type SyncDomain } from "./domainTable";
import { CONSENT_SWITCHES, type ConsentPatch, type PrivacyConsent } from "./types";

export const EPOCH = new Date(0).toISOString();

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
  const times = TIMES.map((name) => [name, asText(record[name])]);
  return Object.fromEntries([...flags, ...times].filter(([, field]) => field !== undefined));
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

/** The record after the user's decisions, each with its time. */
export function decide(current: PrivacyConsent, patch: ConsentPatch, now: string): PrivacyConsent {
  return withDependencies({
    ...current,
    ...patch,
    updatedAt: now,
    onboardingAt: current.onboardingAt ?? patch.onboardingAt ?? now,
    ...("cloudVoiceStt" in patch && { cloudVoiceSttDecisionAt: now }),
    ...("cloudRealtimeStt" in patch && { cloudRealtimeSttDecisionAt: now }),
    ...("cloudNeuralTts" in patch && { cloudNeuralTtsDecisionAt: now }),
    ...("cloudHealthSync" in patch && { cloudHealthSyncUpdatedAt: now }),
  });
}

const isLater = (a: string | undefined, b: string | undefined) => Date.parse(a ?? "") > (Date.parse(b ?? "") || 0);

/** The health-sync switch has a clock of its own; realtime recognition never leaves or enters a phone. */
export function mergePulledConsent(local: PrivacyConsent, pulled: unknown): PrivacyConsent {
  const { cloudRealtimeStt: _switch, cloudRealtimeSttDecisionAt: _time, ...taken } = readFields(pulled);
  const healthSyncAt = taken.cloudHealthSyncUpdatedAt ?? taken.updatedAt;
  const isNewer = isLater(taken.updatedAt, local.updatedAt);
  const isHealthNewer =
    taken.cloudHealthSync !== undefined && isLater(healthSyncAt, local.cloudHealthSyncUpdatedAt ?? local.updatedAt);
  if (!isNewer && !isHealthNewer) return local;
  const health = isHealthNewer
    ? {
        cloudHealthSync: taken.cloudHealthSync === true,
        cloudHealthSyncUpdatedAt: new Date(healthSyncAt ?? 0).toISOString(),
        audioClipMetadataSync: taken.audioClipMetadataSync === true,
      }
    : {
        cloudHealthSync: local.cloudHealthSync,
        cloudHealthSyncUpdatedAt: local.cloudHealthSyncUpdatedAt,
        audioClipMetadataSync: local.audioClipMetadataSync,
      };
  return withDependencies({ ...local, ...(isNewer && taken), ...health });
}

export function withoutMistakenVoiceDenial(consent: PrivacyConsent): PrivacyConsent {
  const next = { ...consent };
  if (!next.cloudNeuralTts) delete next.cloudNeuralTtsDecisionAt;
  if (!next.cloudVoiceStt) delete next.cloudVoiceSttDecisionAt;
  return Object.keys(next).length === Object.keys(consent).length ? consent : next;
}

/** Health data must not follow into another account; its own decision comes with the first pull. */
export function withoutCloudConsent({ cloudRealtimeSttDecisionAt: _time, ...consent }: PrivacyConsent): PrivacyConsent {
  return {
    ...consent,
    cloudHealthSync: false,
    cloudHealthSyncUpdatedAt: EPOCH,
    audioClipMetadataSync: false,
    cloudRealtimeStt: false,
  };
}

export const allowsSyncOf = (consent: PrivacyConsent, domain: SyncDomain): boolean =>
  consentsFor(domain).every((name) => consent[name]);
