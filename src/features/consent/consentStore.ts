/*
 * Holds the privacy switches in one stored state and answers synchronously what the app may do. A
 * user's patch, a copy pulled from the cloud and an account switch all load the state first, then
 * change it through a rule from `consentRules`. The first two also hand the states before and
 * after to `applyRevocationEffects`. The `can…` readers don't load anything, so
 * `loadPrivacyConsent` has to have run before they can reflect stored choices.
 */
import { createEmitter } from "@/core/emitter";
import { createStoredState } from "@/core/storedState";
import { secureGet, secureSet, secureStorage } from "@/platform/secureStore";
import {
  allowsSyncOf,
  decide,
  defaultConsent,
  mergePulledConsent,
  readStoredConsent,
  withoutCloudConsent,
} from "./consentRules";
import { applyRevocationEffects } from "./revocation";
import type { ConsentPatch, PrivacyConsent, SyncDomain } from "./types";

const VOICE_REPAIR_KEY = "@velmo_voice_consent_defer_fix_v1";

/** Belongs to the phone: it outlives the account, and only its cloud switches go off with it. */
const consent = createStoredState<PrivacyConsent>({
  key: "@velmo_privacy_consent_v1",
  storage: secureStorage,
  follows: "phone",
  empty: defaultConsent,
  decode: readStoredConsent,
});

const stored = createEmitter<[PrivacyConsent]>();
/** Called after the user's own decision has been written; not for one that came from the cloud. */
export const subscribeStoredConsent = stored.subscribe;

/** An early version took "later" for a "no" to the cloud voice: such a "no" is asked once more. */
async function repairMistakenVoiceConsentDenial(): Promise<void> {
  try {
    // Without this marker a real "no", given later, would lose its time at the next load and be
    // asked again.
    if ((await secureGet(VOICE_REPAIR_KEY)) !== null) return;
    await consent.change((current) => {
      // Works on a copy, because the deletes would otherwise alter the state in place.
      const next = { ...current };
      if (!next.cloudNeuralTts) delete next.cloudNeuralTtsDecisionAt;
      if (!next.cloudVoiceStt) delete next.cloudVoiceSttDecisionAt;
      // Keys are only ever removed here, so an equal count means nothing changed and the same
      // object goes back. A refused voice switch that has a time loses one key and yields `next`.
      return Object.keys(next).length === Object.keys(current).length ? current : next;
    });
    await secureSet(VOICE_REPAIR_KEY, "1");
  } catch {
    // Tried again at the next load.
  }
}

export async function loadPrivacyConsent(): Promise<PrivacyConsent> {
  if (!consent.isLoaded()) {
    await consent.load();
    // A load can return without having succeeded; the repair then waits, and a later call loads
    // again.
    if (consent.isLoaded()) await repairMistakenVoiceConsentDenial();
  }
  return consent.get();
}

/**
 * A copy, so a caller writing to it can't change the stored state.
 */
export const getPrivacyConsentSync = (): PrivacyConsent => ({ ...consent.get() });
export const subscribePrivacyConsent = (listener: (next: PrivacyConsent) => void) =>
  consent.subscribe((next) => listener({ ...next }));

export async function updatePrivacyConsent(patch: ConsentPatch): Promise<PrivacyConsent> {
  const previous = await loadPrivacyConsent();
  const now = new Date().toISOString();
  // The patch is applied to `current`, the state at the moment of the change; `previous` serves
  // only the comparison for revocation.
  const isStored = await consent.change((current) => decide(current, patch, now));
  const next = consent.get();
  if (isStored) stored.emit(next);
  // Runs whether or not the write succeeded, unlike the emit above.
  await applyRevocationEffects(previous, next);
  return { ...next };
}

export async function applyPrivacyConsentFromSync(pulled: unknown): Promise<void> {
  const previous = await loadPrivacyConsent();
  await consent.change((current) => mergePulledConsent(current, pulled));
  const next = consent.get();
  // Compares identity, not content. `stored` isn't emitted here, which keeps a pulled consent from
  // passing for the user's own decision.
  if (next !== previous) await applyRevocationEffects(previous, next);
}

export function getPrivacyConsentForSync(): Partial<PrivacyConsent> {
  // The realtime switch and its time are taken out, so they stay on this phone.
  const { cloudRealtimeStt: _switch, cloudRealtimeSttDecisionAt: _time, ...payload } = consent.get();
  return payload;
}

/** Fails when the change could not be stored: the next account must not inherit the switches. */
export async function resetCloudConsentForAccountSwitch(): Promise<void> {
  await loadPrivacyConsent();
  if (!(await consent.change(withoutCloudConsent))) throw new Error("cloud consent not reset");
}

export const canUseSleepMonitoring = (): boolean => consent.get().sleepMonitoring;
export const canUseMicrophoneSnore = (): boolean => consent.get().microphoneSnore;
export const canIngestDeviceHealth = (): boolean => consent.get().deviceHealthData;
export const canUseCloudVoiceStt = (): boolean => consent.get().cloudVoiceStt;
/**
 * Realtime needs both switches: with `cloudVoiceStt` off, a `cloudRealtimeStt` left on still gives
 * false.
 */
export const canUseRealtimeVoiceStt = (): boolean => consent.get().cloudVoiceStt && consent.get().cloudRealtimeStt;
export const canUseCloudNeuralTts = (): boolean => consent.get().cloudNeuralTts;

export type VoiceConsentKind = "stt" | "realtime_stt" | "tts";

/**
 * Tells whether the user has decided, not what: a "no" with a time gives true, and one whose time
 * was removed gives false.
 */
export function hasCloudVoiceConsentDecision(kind: VoiceConsentKind): boolean {
  const { cloudRealtimeSttDecisionAt, cloudVoiceSttDecisionAt, cloudNeuralTtsDecisionAt } = consent.get();
  const decidedAt = {
    stt: cloudVoiceSttDecisionAt,
    realtime_stt: cloudRealtimeSttDecisionAt,
    tts: cloudNeuralTtsDecisionAt,
  };
  return Boolean(decidedAt[kind]);
}

export const canPushSyncDomain = (domain: SyncDomain): boolean => allowsSyncOf(consent.get(), domain);
export const canApplySyncDomain = canPushSyncDomain;
