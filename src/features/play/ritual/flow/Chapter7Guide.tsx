import { useEffect } from "react";
import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { phaseToMode } from "@/features/mind/velmo/persona/personaModes";
import { nightSchoolSpeechKey, speakNightSchool } from "@/features/sound/voice/speak/speakNightSchool";
import { stopSpeechForKey } from "@/features/sound/voice/speak/speechOrchestrator";
import { useSpeechPhase } from "@/features/sound/voice/speak/useSpeechPhase";
import { voicePrefs } from "@/features/sound/voice/voicePrefs";
import { TextLink } from "@/ui";
import { GuideRow } from "../GuideRow";
import type { Chapter7Cue } from "./cues";

export const CHAPTER7_EPISODE_KEY = "chapter7_tonight";

/**
 * Velmo speaks here only where she reads her replies aloud, too, and never at dead of night: somebody may sleep beside
 * the user.
 */
async function maySpeak(): Promise<boolean> {
  const { autoPlayTts } = await voicePrefs.load();
  return autoPlayTts && phaseToMode(getCircadianState().phase) !== "silent_guard";
}

interface Props {
  cue: Chapter7Cue;
  /** The step is before the user. */
  autoSpeak: boolean;
}

/** Velmo says what the step is about, once. */
export function Chapter7Guide({ cue: { text, speak, slot }, autoSpeak }: Props) {
  const key = nightSchoolSpeechKey(text, CHAPTER7_EPISODE_KEY, slot);
  const isSpeaking = useSpeechPhase(key) !== "idle";
  useEffect(() => {
    if (!autoSpeak || !speak) return;
    let isWanted = true;
    void maySpeak().then((may) => {
      if (may && isWanted) void speakNightSchool(text, CHAPTER7_EPISODE_KEY, slot);
    });
    return () => {
      isWanted = false;
      stopSpeechForKey(key);
    };
  }, [autoSpeak, speak, text, slot, key]);
  const skip = isSpeaking ? <TextLink label="跳过语音" onPress={() => stopSpeechForKey(key)} /> : null;
  return <GuideRow text={text} size={48} trailing={skip} />;
}
