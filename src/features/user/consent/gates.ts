import { allowsSyncOf } from "./consentRules";
import { getPrivacyConsentSync } from "./consentStore";
import type { SyncDomain } from "./domainTable";

/** What the user allows, at once. Before the consent is loaded nothing is allowed. */
export const canUseSleepMonitoring = (): boolean => getPrivacyConsentSync().sleepMonitoring;
export const canUseMicrophoneSnore = (): boolean => getPrivacyConsentSync().microphoneSnore;
export const canIngestDeviceHealth = (): boolean => getPrivacyConsentSync().deviceHealthData;
/** The nights of what the user wears are kept until he turns the switch off: who was never asked must not lose them. */
export const mayStoreDeviceNight = (): boolean => canIngestDeviceHealth() || !hasDeviceHealthDecision();
export function hasDeviceHealthDecision(): boolean {
  const { deviceHealthData, deviceHealthDecisionAt } = getPrivacyConsentSync();
  return deviceHealthData || deviceHealthDecisionAt !== undefined;
}
export const canUseCloudVoiceStt = (): boolean => getPrivacyConsentSync().cloudVoiceStt;
export const canUseCloudNeuralTts = (): boolean => getPrivacyConsentSync().cloudNeuralTts;
export const canUseRealtimeVoiceStt = (): boolean => canUseCloudVoiceStt() && getPrivacyConsentSync().cloudRealtimeStt;

export type VoiceConsentKind = "stt" | "realtime_stt" | "tts";

export function hasCloudVoiceConsentDecision(kind: VoiceConsentKind): boolean {
  const { cloudRealtimeSttDecisionAt, cloudVoiceSttDecisionAt, cloudNeuralTtsDecisionAt } = getPrivacyConsentSync();
  const decidedAt = {
    stt: cloudVoiceSttDecisionAt,
    realtime_stt: cloudRealtimeSttDecisionAt,
    tts: cloudNeuralTtsDecisionAt,
  };
  return Boolean(decidedAt[kind]);
}

export const canPushSyncDomain = (domain: SyncDomain): boolean => allowsSyncOf(getPrivacyConsentSync(), domain);
export const canApplySyncDomain = canPushSyncDomain;
