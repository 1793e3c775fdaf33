import { createLog } from "@/core/log";
import { syncDerivedPatternMemories } from "@/features/mind/memory/derivedMemories";
import { backfillFromLegacyStores } from "@/features/mind/memory/facts/factBackfill";
import { bootstrapSleepData } from "@/features/nights/sleep";
import { runStartupVoiceCleanup } from "@/features/sound/voice/voiceCleanup";
import { loadVoicePrefs } from "@/features/sound/voice/voicePrefs";
import { ensureApiSession } from "@/features/user/account/session";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { loadEnergyState } from "@/features/user/energy/energyStore";
import { bootstrapSync } from "@/features/user/sync/syncService";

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
