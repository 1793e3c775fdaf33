import { createLog } from "@/core/log";
import { ensureApiSession } from "@/features/account/session";
import { loadPrivacyConsent } from "@/features/consent/consentStore";
import { loadEnergyState } from "@/features/energy/energyStore";
import { bootstrapSleepData } from "@/features/sleep";
import { bootstrapSync } from "@/features/sync/syncService";

const log = createLog("start");

/** Started one after another on every entry, none waited for: the first screen must not hang on any of them. */
// TODO(dreams, voice, memory, notifications, devices): their loads, feeds and reconnections
const STEPS: Record<string, () => Promise<unknown>> = {
  consent: loadPrivacyConsent,
  nights: bootstrapSleepData,
  energy: loadEnergyState,
  async cloud() {
    await ensureApiSession();
    await bootstrapSync();
  },
};

export function startApp(): void {
  for (const [name, step] of Object.entries(STEPS)) {
    step().catch((failure: unknown) => log.warn(name, "failed", failure));
  }
}
