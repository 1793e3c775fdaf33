import type { PrivacyConsent } from "@/features/user/consent/types";
import { clearTtsRuntimeCache } from "./speechOrchestrator";
import { clearAllTtsCache } from "./ttsAudioStore";
import { invalidateNeuralTtsHealthCache } from "./ttsHealth";

/** Without the consent, nothing of the cloud's voice goes on or stays on the phone. */
export async function followSpeechConsent(previous: PrivacyConsent, next: PrivacyConsent): Promise<void> {
  if (previous.cloudNeuralTts === next.cloudNeuralTts) return;
  invalidateNeuralTtsHealthCache();
  if (next.cloudNeuralTts) return;
  await clearTtsRuntimeCache();
  await clearAllTtsCache();
}
