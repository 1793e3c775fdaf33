import { createLog } from "@/core/log";
import { ensureApiSession } from "@/features/account/session";
import { loadPrivacyConsent } from "@/features/consent/consentStore";
import { loadEnergyState } from "@/features/energy/energyStore";
import { syncDerivedPatternMemories } from "@/features/memory/derivedMemories";
import { bootstrapSleepData } from "@/features/sleep";
import { bootstrapSync } from "@/features/sync/syncService";
import { backfillFromLegacyStores } from "@/features/userFacts/factBackfill";
import { runStartupVoiceCleanup } from "@/features/voice/voiceCleanup";
import { loadVoicePrefs } from "@/features/voice/voicePrefs";

const log = createLog("start");

/** Started one after another on every entry, none waited for: the first screen must not hang on any of them. */
// TODO(dreams, notifications, devices, radar): their loads, feeds and reconnections
const STEPS: Record<string, () => Promise<unknown>> = {
  consent: loadPrivacyConsent,
  nights: bootstrapSleepData,
  energy: loadEnergyState,
  voice: loadVoicePrefs,
  "old recordings": runStartupVoiceCleanup,
  async cloud() {
    await ensureApiSession();
    // Not earlier: a new session ends what the memory has under way.
    for (const step of [backfillFromLegacyStores, syncDerivedPatternMemories]) {
      await step().catch((failure: unknown) => log.warn("memory failed", failure));
    }
    await bootstrapSync();
  },
};

export function startApp(): void {
  for (const [name, step] of Object.entries(STEPS)) {
    step().catch((failure: unknown) => log.warn(name, "failed", failure));
  }
}
