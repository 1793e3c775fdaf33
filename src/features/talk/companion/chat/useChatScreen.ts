import { useEffect, useRef, useState } from "react";
import type { ChatScreen } from "@/features/talk/chat/turn/turnTypes";
import { readDraft, writeDraft } from "./composerDraft";

/** The chat engine asks for the newest of everything, long after the render that started it. */
export function useChatScreen(latest: Omit<ChatScreen, "readDraft" | "writeDraft">): ChatScreen {
  const current = useRef(latest);
  useEffect(() => {
    current.current = latest;
  });
  const [screen] = useState<ChatScreen>(() => ({
    circadian: () => current.current.circadian(),
    isRising: () => current.current.isRising(),
    profile: () => current.current.profile(),
    persona: () => current.current.persona(),
    readDraft,
    writeDraft,
    setTyping: (isTyping) => current.current.setTyping(isTyping),
    scrollToBottom: () => current.current.scrollToBottom(),
    toast: (text) => current.current.toast(text),
    speak: (text, messageId) => current.current.speak(text, messageId),
    stopSpeaking: () => current.current.stopSpeaking(),
    stopReading: () => current.current.stopReading(),
  }));
  return screen;
}
