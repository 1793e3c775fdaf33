/** What the app may do with sleep and voice data. Everything is off until the user decides. */
export interface PrivacyConsent {
  sleepMonitoring: boolean;
  microphoneSnore: boolean;
  deviceHealthData: boolean;
  /** Absent until the user was asked and answered, or turned the switch. */
  deviceHealthDecisionAt?: string;
  cloudHealthSync: boolean;
  cloudHealthSyncUpdatedAt?: string;
  audioClipMetadataSync: boolean;
  cloudVoiceStt: boolean;
  cloudVoiceSttDecisionAt?: string;
  cloudRealtimeStt: boolean;
  cloudRealtimeSttDecisionAt?: string;
  cloudNeuralTts: boolean;
  cloudNeuralTtsDecisionAt?: string;
  /** When each switch last changed; absent in records of early versions. */
  changedAt?: SwitchTimes;
  updatedAt: string;
  onboardingAt?: string;
}

export const CONSENT_SWITCHES = [
  "sleepMonitoring",
  "microphoneSnore",
  "deviceHealthData",
  "cloudHealthSync",
  "audioClipMetadataSync",
  "cloudVoiceStt",
  "cloudRealtimeStt",
  "cloudNeuralTts",
] as const;

export type ConsentSwitch = (typeof CONSENT_SWITCHES)[number];
export type SwitchTimes = { [name in ConsentSwitch]?: string };
export type ConsentPatch = Partial<Pick<PrivacyConsent, ConsentSwitch | "onboardingAt">>;
