import { useEffect, useState, useSyncExternalStore } from "react";
import { isVisibleNightSchoolChip } from "@/core/nightSchoolEntry";
import { keepsQuiet } from "@/core/quiet";
import type { ConsultAnswer } from "@/features/talk/consult/consultTypes";
import { velmoMessage } from "../model/chatMessage";
import { appendChatMessages } from "../model/chatStore";
import { subscribeProactiveAgent } from "../proactive/bus";
import { buildProactiveAgentMessage } from "../proactive/messages";
import { closeDanger, dangerShownIn, subscribeDanger } from "../routing/alarmCard";
import { ChatSession } from "./chatSession";
import { answerAfterCard, sendMessage } from "./sendMessage";
import type { ChatScreen, SendOptions } from "./turnTypes";
import { createVoiceDrafts } from "./voiceDrafts";

const dangerInTalk = () => dangerShownIn("talk");

/** Velmo speaks first: no turn is needed, nothing is read aloud, and it may come at any time. */
function listenForEvents({ screen }: ChatSession): () => void {
  return subscribeProactiveAgent((event) => {
    const message = keepsQuiet() ? null : buildProactiveAgentMessage(event);
    if (!message) return;
    const { summary, payload, followUpChips, memoryFollowUpIds } = message;
    const cards = { agentResult: payload, agentFollowUpChips: followUpChips, memoryFollowUpIds };
    void appendChatMessages(velmoMessage({ text: summary, ...cards }));
    screen.scrollToBottom();
  });
}

/** The conversation's engine for as long as its screen lives. `screen` must stay the same object. */
export function useCompanionChat(screen: ChatScreen) {
  const [session] = useState(() => new ChatSession(screen));
  const [drafts] = useState(() => createVoiceDrafts(session));
  useEffect(() => {
    const ends = [
      session.open(),
      drafts.open(),
      listenForEvents(session),
      subscribeDanger(() => void answerAfterCard(session)),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [session, drafts]);
  const voiceQueueFull = useSyncExternalStore(drafts.subscribeSize, drafts.isFull, drafts.isFull);
  const safetyAssessment = useSyncExternalStore(subscribeDanger, dangerInTalk, dangerInTalk);
  const [actions] = useState(() => ({
    sendMessage: (text?: string, options?: SendOptions) => sendMessage(session, text, options),
    sendChip(text: string) {
      if (isVisibleNightSchoolChip(text)) void sendMessage(session, text);
    },
    sendConsultOption(
      slotKey: string,
      optionId: string,
      rawText: string,
      questionId: string | undefined,
      sessionId: string | undefined,
    ) {
      if (!questionId || !sessionId) return screen.toast("这个问题已更新，请选最新一题");
      const consultAnswer: ConsultAnswer = { slotKey, optionId, rawText, questionId, sessionId };
      void sendMessage(session, rawText, { consultAnswer });
    },
    dismissSafety: closeDanger,
  }));
  const { handleVoiceClip, handleVoiceTranscript, voiceMessageActions } = drafts;
  return { ...actions, safetyAssessment, handleVoiceClip, handleVoiceTranscript, voiceMessageActions, voiceQueueFull };
}
