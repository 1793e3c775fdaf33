/*
 * Reads a reply aloud and stops it again with a single button. A key made from the message's id
 * ties the button to its speech: the phase is watched by that key, and starting, stopping and
 * resuming use it too. Where a broken stream got to is kept as a bookmark in this component, so it
 * is gone once the button is unmounted.
 */
import { useState } from "react";
import { StyleSheet } from "react-native";
import { speechBlockedMessage } from "@/features/sound/voice/audioSession";
import {
  cacheKeyForChatMessage,
  resumeActiveSpeech,
  speakText,
  stopSpeechForKey,
} from "@/features/sound/voice/speak/speechOrchestrator";
import type { SpeechBookmark } from "@/features/sound/voice/speak/speechTypes";
import { useSpeechPhase } from "@/features/sound/voice/speak/useSpeechPhase";
import { AppText, Colors, Pressable, showToast, Typography } from "@/ui";
import { Square, Volume2 } from "@/ui/lineIcons";

/** Reads one reply aloud, stops it, and goes on where the connection broke. */
export function ReadAloudButton({ messageId, text }: { messageId: string; text: string }) {
  const key = cacheKeyForChatMessage(messageId);
  const phase = useSpeechPhase(key);
  const [bookmark, setBookmark] = useState<SpeechBookmark>();
  const isBusy = phase === "preparing" || phase === "playing";
  // A bookmark comes before a pause, so after a broken stream the label offers that passage again.
  const label = isBusy ? "停止朗读" : bookmark ? "重听本段" : phase === "paused" ? "继续朗读" : "朗读";

  async function press() {
    if (isBusy) return stopSpeechForKey(key);
    // Speech that can be resumed is resumed, and the press ends there; only otherwise is a new one
    // started.
    if (!text.trim() || resumeActiveSpeech(key)) return;
    // Clears the state for the next render. The bookmark of this render is unchanged, so the
    // options below still carry it.
    setBookmark(undefined);
    const options = { scene: "chat", manualChat: true, interrupt: true, cacheKey: key, resume: bookmark } as const;
    const { reason, bookmark: reached } = await speakText(text, options);
    // Other endings store nothing, and the next press starts from the beginning.
    if (reason === "pcm_stream_interrupted") setBookmark(reached);
    if (reason === "audio_session_blocked") showToast(speechBlockedMessage());
  }

  const color = phase === "idle" ? Colors.brand.primaryLight : Colors.text.muted;
  const Icon = isBusy ? Square : Volume2;
  return (
    <Pressable role="button" aria-label={label} onPress={() => void press()} style={styles.button}>
      <Icon size={12} color={color} />
      <AppText numberOfLines={1} style={[styles.label, { color }]}>
        {phase === "preparing" ? "停止准备" : label}
      </AppText>
    </Pressable>
  );
}

/**
 * The margins of -8 take 16 off the 44 the button measures: it adds 28 to the footer's height and
 * can still be touched over 44.
 */
const styles = StyleSheet.create({
  button: { flexDirection: "row", alignItems: "center", gap: 4, minHeight: 44, marginVertical: -8, paddingLeft: 16 },
  label: { ...Typography.styles.caption },
});
