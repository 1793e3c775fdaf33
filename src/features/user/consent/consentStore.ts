import { singleFlight } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { createStoredState } from "@/core/storedState";
import { secureGet, secureSet, secureStorage } from "@/platform/secureStore";
import {
  decide,
  defaultConsent,
  differsFromPulled,
  mergePulledConsent,
  readStoredConsent,
  toSharedConsent,
  withoutCloudConsent,
  withoutMistakenVoiceDenial,
} from "./consentRules";
import { applyRevocationEffects } from "./revocation";
import type { ConsentPatch, PrivacyConsent } from "./types";

const VOICE_REPAIR_KEY = "@velmo_voice_consent_defer_fix_v1";

/** Belongs to the phone: it outlives the account, and only its cloud switches go off with it. */
const consent = createStoredState<PrivacyConsent>({
  key: "@velmo_privacy_consent_v1",
  storage: secureStorage,
  follows: "phone",
  syncDomain: "privacy_consent",
  empty: defaultConsent,
  decode: readStoredConsent,
});

const decisions = createEmitter<[next: PrivacyConsent, previous: PrivacyConsent]>();
/** Called after the user's own decision has been written; not for one that came from the cloud. */
export const subscribeConsentDecisions = decisions.subscribe;

/** An early version took "later" for a "no" to the cloud voice: such a "no" is asked once more. */
async function repairMistakenVoiceConsentDenial(): Promise<void> {
  try {
    if ((await secureGet(VOICE_REPAIR_KEY)) !== null) return;
    const isRepaired = await consent.change(withoutMistakenVoiceDenial, { push: false });
    if (isRepaired) await secureSet(VOICE_REPAIR_KEY, "1");
  } catch {
    // The repair is tried again at the next start.
  }
}

let isReady = false;
const readConsent = singleFlight(async () => {
  await consent.load();
  if (!consent.isLoaded()) return;
  await repairMistakenVoiceConsentDenial();
  isReady = true;
});

export async function loadPrivacyConsent(): Promise<PrivacyConsent> {
  if (!isReady || !consent.isLoaded()) await readConsent();
  return consent.get();
}

/** The consent for screens. */
export const privacyConsent = consent;
export const getPrivacyConsentSync = (): PrivacyConsent => ({ ...consent.get() });
export const subscribePrivacyConsent = (listener: (next: PrivacyConsent) => void) =>
  consent.subscribe((next) => listener({ ...next }));

export async function updatePrivacyConsent(patch: ConsentPatch): Promise<PrivacyConsent> {
  const previous = await loadPrivacyConsent();
  const now = new Date().toISOString();
  const next = decide(previous, patch, now);
  const isStored = await consent.change((current) => decide(current, patch, now));
  if (isStored) decisions.emit(next, previous);
  await applyRevocationEffects(previous, next);
  return { ...next };
}

/** Writes what is still unwritten; false while a decision holds only until the app ends. */
export const isPrivacyConsentSaved = (): Promise<boolean> => consent.change((current) => current);

/** Answers whether the account's other phones should get the result. */
export async function applyPrivacyConsentFromSync(pulled: unknown): Promise<boolean> {
  const previous = await loadPrivacyConsent();
  const next = mergePulledConsent(previous, pulled);
  await consent.change((current) => mergePulledConsent(current, pulled), { push: false });
  if (next !== previous) await applyRevocationEffects(previous, next);
  return differsFromPulled(consent.get(), pulled);
}

export const getPrivacyConsentForSync = (): Partial<PrivacyConsent> => toSharedConsent(consent.get());

/** Fails when the change could not be stored, and nothing is changed then: the next account must not inherit the switches. */
export async function resetCloudConsentForAccountSwitch(): Promise<void> {
  await loadPrivacyConsent();
  const now = new Date().toISOString();
  if (await consent.change((current) => withoutCloudConsent(current, now), { push: false })) return;
  consent.forget();
  await consent.load();
  throw new Error("cloud consent not reset");
}
