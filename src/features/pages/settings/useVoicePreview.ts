import { useEffect, useRef, useState } from "react";
import { speechBlockedMessage } from "@/features/sound/voice/audioSession";
import { speakText, stopSpeaking } from "@/features/sound/voice/speak/speechOrchestrator";
import type { SpeechEngine } from "@/features/sound/voice/speak/speechTypes";
import {
  checkNeuralTtsHealth,
  friendlyTtsFallbackHint,
  getLastTtsApiError,
  invalidateNeuralTtsHealthCache,
} from "@/features/sound/voice/speak/ttsHealth";
import type { VoiceStyle } from "@/features/sound/voice/speak/voiceStyles";
import { saveVoicePrefs } from "@/features/sound/voice/voicePrefs";
import { showToast } from "@/ui";

/** Chooses a voice. One that could not be kept holds until the app ends. */
const choose = (voiceStyleId: string) =>
  saveVoicePrefs({ voiceStyleId }).catch(() => showToast("没有保存成功，请再试一次"));

/** A voice is chosen by ear: who spoke is told, and why it was not Velmo's own. */
export function useVoicePreview() {
  const [previewing, setPreviewing] = useState<string>();
  const [engine, setEngine] = useState<SpeechEngine>();
  const [hint, setHint] = useState<string>();
  const isSpeaking = useRef(false);
  const newest = useRef(0);

  /** `spoke`: who has just read a sample. */
  async function refreshHint(isForced: boolean, spoke?: SpeechEngine) {
    newest.current += 1;
    const mine = newest.current;
    if (isForced) invalidateNeuralTtsHealthCache();
    const health = await checkNeuralTtsHealth(isForced);
    // Velmo's own voice was heard, be it from the phone's store: nothing may say now that the phone's reads.
    const trouble = spoke === "native" ? friendlyTtsFallbackHint(getLastTtsApiError()) : null;
    const reason = health.ok ? trouble : (health.hint ?? "Velmo原声暂不可用");
    if (mine === newest.current) setHint((spoke !== "neural" && reason) || undefined);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked for once, and leaving the page ends the sample
  useEffect(() => {
    void refreshHint(false);
    return () => {
      if (isSpeaking.current) stopSpeaking();
    };
  }, []);

  async function speak({ id, sampleText, nativeRate: rate, nativePitch: pitch }: VoiceStyle) {
    await choose(id);
    let spoke: SpeechEngine | undefined;
    const { status } = await speakText(sampleText, {
      ...{ scene: "chat", manualChat: true, interrupt: true, rate, pitch },
      onEngine(next) {
        spoke = next;
        setEngine(next);
      },
    });
    if (status === "blocked") showToast(speechBlockedMessage());
    await refreshHint(true, spoke);
  }

  function preview(style: VoiceStyle) {
    if (isSpeaking.current) return;
    isSpeaking.current = true;
    setPreviewing(style.id);
    setEngine(undefined);
    void speak(style).finally(() => {
      isSpeaking.current = false;
      setPreviewing(undefined);
    });
  }

  function select({ id }: VoiceStyle) {
    // The next voice can be heard at once.
    if (isSpeaking.current && id !== previewing) stopSpeaking();
    setEngine(undefined);
    void choose(id);
  }
  return { previewing, engine, hint, preview, select, refreshHint };
}
