import { useEffect, useState } from "react";
import { getSttUnavailableHint, isSttAvailable } from "@/features/sound/voice/hear/transcribe";
import { checkNeuralTtsHealth } from "@/features/sound/voice/speak/ttsHealth";
import { getPrivacyConsentSync, subscribePrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseCloudNeuralTts, hasCloudVoiceConsentDecision } from "@/features/user/consent/gates";

/** Who has refused the cloud's voice knows what reads to them. */
const isRefused = () => hasCloudVoiceConsentDecision("tts") && !canUseCloudNeuralTts();

/** Long enough to be read twice. */
const TROUBLE_MS = 8000;

/** The line above the composer: what went wrong with speech just now, else why it is not as it should be. */
export function useVoiceHint(isActive: boolean) {
  const [trouble, setTrouble] = useState<string>();
  const [service, setService] = useState<string>();
  const [isRead, setRead] = useState(false);
  useEffect(() => {
    if (!isActive) return;
    let newest = 0;
    let { cloudNeuralTts } = getPrivacyConsentSync();
    async function check(isForced: boolean) {
      newest += 1;
      const mine = newest;
      const { hint } = await checkNeuralTtsHealth(isForced);
      if (mine === newest) setService(isRefused() ? undefined : hint);
    }
    const checkQuietly = (isForced: boolean) => void check(isForced).catch(() => undefined);
    checkQuietly(false);
    const unsubscribe = subscribePrivacyConsent((consent) => {
      if (isRefused()) setService(undefined);
      if (consent.cloudNeuralTts === cloudNeuralTts) return;
      cloudNeuralTts = consent.cloudNeuralTts;
      checkQuietly(true);
    });
    return () => {
      newest += 1;
      unsubscribe();
      setTrouble(undefined);
      setRead(false);
    };
  }, [isActive]);
  useEffect(() => {
    if (!trouble) return;
    const end = setTimeout(() => setTrouble(undefined), TROUBLE_MS);
    return () => clearTimeout(end);
  }, [trouble]);
  const standing = isSttAvailable() ? service : getSttUnavailableHint();
  return {
    voiceHint: trouble ?? (isRead ? undefined : standing),
    setTrouble,
    /** Whoever goes on talking has read it. */
    dismissHint() {
      setTrouble(undefined);
      setRead(true);
    },
  };
}
