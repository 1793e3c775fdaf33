import { useEffect, useState } from "react";
import PrivacyConsentSheet from "@/features/user/consent/PrivacyConsentSheet";
import {
  registerVoiceConsentPromptHost,
  resolveVoiceConsentPrompt,
  VOICE_CONSENTS,
  type VoiceConsentKind,
} from "./voiceConsent";

/** Asks for a voice consent where it is needed; stands once beside the app's content. */
export function VoiceConsentPromptHost() {
  const [kind, setKind] = useState<VoiceConsentKind | null>(null);
  useEffect(() => registerVoiceConsentPromptHost(setKind), []);
  if (!kind) return null;

  function answer(kind: VoiceConsentKind, isGranted: boolean) {
    setKind(null);
    resolveVoiceConsentPrompt(kind, isGranted);
  }
  return (
    <PrivacyConsentSheet
      visible
      flow={VOICE_CONSENTS[kind].flow}
      onClose={() => answer(kind, false)}
      onComplete={(consent) => answer(kind, consent[VOICE_CONSENTS[kind].field])}
    />
  );
}
