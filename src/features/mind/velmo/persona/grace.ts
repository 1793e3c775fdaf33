import { DAY_MS } from "@/core/time";
import {
  getPrivacyConsentSync,
  loadPrivacyConsent,
  subscribePrivacyConsent,
} from "@/features/user/consent/consentStore";

/** New users find Velmo awake and friendly at any hour, for their first days. */
export const NEW_USER_CIRCADIAN_GRACE_DAYS = 5;

export function isCircadianGraceActive(now = Date.now()): boolean {
  const { onboardingAt, updatedAt } = getPrivacyConsentSync();
  const start = Date.parse(onboardingAt ?? updatedAt);
  // The user has decided nothing yet: the record still holds the epoch.
  const isUnknown = !start;
  return isUnknown || now - start < NEW_USER_CIRCADIAN_GRACE_DAYS * DAY_MS;
}

export async function ensureCircadianGraceLoaded(): Promise<void> {
  await loadPrivacyConsent();
}

export const subscribeCircadianGrace = (listener: () => void): (() => void) =>
  subscribePrivacyConsent(() => listener());
