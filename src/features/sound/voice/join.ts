/*
 * Ties voice into the app as one feature: what loads at the start, what falls silent on leaving,
 * which preferences are synced and what a reset clears. The web preview loads the preferences but
 * skips the startup cleanup.
 */
import { isWebPreview } from "@/core/buildSettings";
import type { Feature } from "@/core/feature";
import { asRecord } from "@/core/read";
import { byField } from "@/features/user/sync/merge";
import { cancelVoiceCapture } from "./hear/voiceRecorder";
import { pauseForegroundSpeech } from "./speak/speechOrchestrator";
import { clearAllLocalVoiceData, runStartupVoiceCleanup } from "./voiceCleanup";
import { applyVoicePrefsFromSync, loadVoicePrefs, normalizeVoicePrefsForMigration } from "./voicePrefs";

export const voice: Feature = {
  start: isWebPreview ? loadVoicePrefs : [loadVoicePrefs, runStartupVoiceCleanup],
  onLeave() {
    pauseForegroundSpeech();
    // Returned, so that whoever leaves can wait for the microphone to be free.
    return cancelVoiceCapture();
  },
  domains: {
    voice_prefs: {
      collect: loadVoicePrefs,
      accepts: (data) => asRecord(data) !== undefined,
      shape: byField(normalizeVoicePrefsForMigration({})),
      apply: applyVoicePrefsFromSync,
    },
  },
  reset: { clear: clearAllLocalVoiceData },
};
