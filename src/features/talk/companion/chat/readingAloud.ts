import { cacheKeyForChatMessage, speakText, stopSpeaking } from "@/features/sound/voice/speak/speechOrchestrator";
import { requestVoiceCloudConsent } from "@/features/sound/voice/voiceConsent";
import { saveVoicePrefs, voicePrefs } from "@/features/sound/voice/voicePrefs";
import { endHush, staysHushed } from "@/features/talk/chat/turn/hush";
import { isPracticeOpen } from "@/features/talk/creativeTools/meditation/guidedSession";
import { isPageOpen } from "@/ui/pages";

/** A practice, or the story that she tells, has the word: nothing in the conversation takes it from them. */
const isWordTaken = () => isPracticeOpen() || isPageOpen("bedtimeStory");

/** Velmo reads its own replies when the user wishes it; the bubble's control shows the same speech. */
export function readAloud(text: string, messageId?: string): void {
  if (!voicePrefs.get().autoPlayTts || isWordTaken()) return;
  void speakText(text, { interrupt: true, cacheKey: messageId && cacheKeyForChatMessage(messageId) });
}

export function stopReading(): void {
  if (!isWordTaken()) stopSpeaking();
}

export function toggleReadingAloud(onFailure: () => void): void {
  const autoPlayTts = voicePrefs.get().autoPlayTts && !staysHushed();
  if (autoPlayTts) stopSpeaking();
  else {
    endHush();
    void requestVoiceCloudConsent("tts").catch(() => false);
  }
  saveVoicePrefs({ autoPlayTts: !autoPlayTts }).catch(onFailure);
}
