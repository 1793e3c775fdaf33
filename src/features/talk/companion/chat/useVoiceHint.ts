import { useEffect, useState } from "react";
import { asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { getSttUnavailableHint, isSttAvailable } from "@/features/sound/voice/hear/transcribe";
import { checkNeuralTtsHealth } from "@/features/sound/voice/speak/ttsHealth";
import { getPrivacyConsentSync, subscribePrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseCloudNeuralTts, hasCloudVoiceConsentDecision } from "@/features/user/consent/gates";
import { kv } from "@/platform/kv";

/** Who has refused the cloud's voice knows what reads to them. */
const isRefused = () => hasCloudVoiceConsentDecision("tts") && !canUseCloudNeuralTts();

/** Long enough to be read twice. */
const TROUBLE_MS = 8000;

/** What he has been told already of why speech is not as it should be; empty once it is. */
const toldHint = createStoredState<string>({
  key: "@velmo_voice_hint_told",
  storage: kv,
  follows: "account",
  empty: () => "",
  decode: asText,
});

/** Why speech is not as it should be; empty where it is, or where the user has chosen so. */
async function findHint(isForced: boolean): Promise<string> {
  const { hint = "" } = isSttAvailable() ? await checkNeuralTtsHealth(isForced) : { hint: getSttUnavailableHint() };
  return isRefused() ? "" : hint;
}

/** The line above the composer: what went wrong with speech just now, else why it is not as it should be, told once. */
export function useVoiceHint(isActive: boolean) {
  const [trouble, setTrouble] = useState<string>();
  const [standing, setStanding] = useState<string>();
  useEffect(() => {
    if (!isActive) return;
    let newest = 0;
    let { cloudNeuralTts } = getPrivacyConsentSync();
    async function check(isForced: boolean) {
      newest += 1;
      const mine = newest;
      const [hint, told] = await Promise.all([findHint(isForced), toldHint.load()]);
      if (mine !== newest) return;
      setStanding(hint && hint !== told ? hint : undefined);
      if (hint !== told) void toldHint.change(() => hint);
    }
    const checkQuietly = (isForced: boolean) => void check(isForced).catch(() => undefined);
    checkQuietly(false);
    const unsubscribe = subscribePrivacyConsent((consent) => {
      if (isRefused()) setStanding(undefined);
      if (consent.cloudNeuralTts === cloudNeuralTts) return;
      cloudNeuralTts = consent.cloudNeuralTts;
      checkQuietly(true);
    });
    return () => {
      newest += 1;
      unsubscribe();
      setTrouble(undefined);
      setStanding(undefined);
    };
  }, [isActive]);
  useEffect(() => {
    if (!trouble) return;
    const end = setTimeout(() => setTrouble(undefined), TROUBLE_MS);
    return () => clearTimeout(end);
  }, [trouble]);
  return {
    voiceHint: trouble ?? standing,
    setTrouble,
    /** Whoever goes on talking has read it. */
    dismissHint() {
      setTrouble(undefined);
      setStanding(undefined);
    },
  };
}
