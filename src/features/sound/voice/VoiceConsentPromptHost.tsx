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
  const [kind, setKind] = useState<VoiceConsentKind>("stt");
  const [isOpen, setOpen] = useState(false);
  useEffect(
    () =>
      registerVoiceConsentPromptHost((wanted) => {
        setKind(wanted);
        setOpen(true);
      }),
    [],
  );

  function answer(isGranted: boolean) {
    setOpen(false);
    resolveVoiceConsentPrompt(kind, isGranted);
  }
  return (
    <PrivacyConsentSheet
      visible={isOpen}
      flow={VOICE_CONSENTS[kind].flow}
      onClose={() => answer(false)}
      onComplete={(consent) => answer(consent[VOICE_CONSENTS[kind].field])}
    />
  );
}
