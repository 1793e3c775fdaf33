import { createLog } from "@/core/log";
import type { PrivacyConsent } from "./types";

const log = createLog("consent");

/** Stops and deletes what a withdrawn switch guarded. */
type Effect = (previous: PrivacyConsent, next: PrivacyConsent) => Promise<void> | void;

const effects: Effect[] = [];

/** A feature that a switch guards says here what a change of the switch ends. */
export const registerConsentEffect = (effect: Effect) => void effects.push(effect);

/** All effects run together; one that fails stops no other. */
export async function applyRevocationEffects(previous: PrivacyConsent, next: PrivacyConsent): Promise<void> {
  const results = await Promise.allSettled(effects.map(async (effect) => effect(previous, next)));
  for (const result of results) if (result.status === "rejected") log.warn("revocation", result.reason);
}
