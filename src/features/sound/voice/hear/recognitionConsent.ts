import type { PrivacyConsent } from "@/features/user/consent/types";
import { cancelActiveSttRequests } from "./transcribe";
import { cancelVoiceCapture } from "./voiceRecorder";

/** Without the consent nothing that was said goes to the cloud any more, and the microphone closes. */
export async function followRecognitionConsent(previous: PrivacyConsent, next: PrivacyConsent): Promise<void> {
  if (!previous.cloudVoiceStt || next.cloudVoiceStt) return;
  cancelActiveSttRequests();
  await cancelVoiceCapture();
}
