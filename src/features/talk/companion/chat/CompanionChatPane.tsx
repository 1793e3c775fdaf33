import type { ComponentRef, RefObject } from "react";
import { type ScrollView, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import type { ChatStyleMode } from "@/features/mind/velmo/persona/chatStyleTypes";
import type { CircadianState } from "@/features/mind/velmo/persona/circadian";
import type { VoiceClip } from "@/features/sound/voice/voiceClip";
import { useChatMessages } from "@/features/talk/chat/model/chatStore";
import { companionChatStyleMode } from "@/features/talk/chat/routing/styleModeStore";
import type { useCompanionChat } from "@/features/talk/chat/turn/useCompanionChat";
import { useConsultSession } from "@/features/talk/consult/sessionStore";
import { useConsultHistory } from "@/features/talk/consult/summaryStore";
import { ConsultProgressStrip } from "@/features/talk/consult/ui/ConsultProgressStrip";
import { getAgentDemoChips } from "@/features/talk/creativeTools/quickChips";
import { VoiceMessageActionsContext } from "../bubbles/VoiceMessageActionsContext";
import { CompanionComposer } from "./CompanionComposer";
import { CompanionMessageList, type MessageActions } from "./CompanionMessageList";
import { CompanionTonightStrip } from "./CompanionTonightStrip";
import { ConsultControls } from "./ConsultControls";
import { useCompanionKeyboard } from "./useCompanionKeyboard";
import { useVoiceHint } from "./useVoiceHint";

interface Props {
  scrollRef: RefObject<ComponentRef<typeof ScrollView> | null>;
  chat: ReturnType<typeof useCompanionChat>;
  circadianState: CircadianState;
  /** How long Velmo stays up although it is tired; null while it is not. */
  drowsyMs: number | null;
  firstNightHint: string | null;
  isActive: boolean;
  isTyping: boolean;
  isLyingIn: boolean;
  actions: MessageActions;
  onScrollToBottom: () => void;
  onSelectMode: (mode: ChatStyleMode) => void;
  onSelectTool: (toolId: string) => void;
  onOpenHistory: () => void;
  onShowToast: (text: string) => void;
}

/** The conversation while Velmo listens: what was said, how a consultation stands, and where the user writes or speaks. */
export function CompanionChatPane(props: Props) {
  const { scrollRef, chat, circadianState, isActive, actions, onScrollToBottom, onOpenHistory, onShowToast } = props;
  const { safetyAssessment, sendMessage } = chat;
  const { mood, phase } = circadianState;
  const messages = useChatMessages();
  const mode = useStored(companionChatStyleMode);
  const consult = useConsultSession();
  const { count: consultHistoryCount } = useConsultHistory();
  const keyboardOffset = useCompanionKeyboard(onScrollToBottom);
  const { voiceHint, setTrouble } = useVoiceHint(isActive);

  const running = safetyAssessment ? null : consult.isActive ? consult.session : consult.pausedSession;
  const control = (type: "pause" | "resume" | "finish", text: string) => () => {
    if (running) void sendMessage(text, { consultControl: { type, sessionId: running.sessionId } });
  };
  const hasWritten = messages.some(({ role }) => role === "user");

  return (
    <View style={styles.pane}>
      <CompanionTonightStrip firstNightHint={props.firstNightHint} drowsyMs={props.drowsyMs} />
      {!safetyAssessment && consult.activeProgressStep ? (
        <ConsultProgressStrip activeStep={consult.activeProgressStep} onOpenHistory={onOpenHistory} />
      ) : null}
      <VoiceMessageActionsContext value={chat.voiceMessageActions}>
        <CompanionMessageList
          scrollRef={scrollRef}
          messages={messages}
          mood={mood}
          isTyping={props.isTyping}
          isLyingIn={props.isLyingIn}
          activeConsultQuestion={
            running?.status === "active" && running.pendingQuestion
              ? { sessionId: running.sessionId, questionId: running.pendingQuestion.id }
              : undefined
          }
          actions={actions}
          onScrollToBottom={onScrollToBottom}
        />
      </VoiceMessageActionsContext>
      {running ? (
        <ConsultControls
          session={running}
          onPause={control("pause", "暂停咨询")}
          onResume={control("resume", "继续咨询")}
          onFinish={control("finish", "结束咨询")}
        />
      ) : null}
      <CompanionComposer
        voiceHint={voiceHint}
        contextualChips={getAgentDemoChips(phase, hasWritten)}
        keyboardOffset={keyboardOffset}
        disabled={!isActive}
        chatStyleMode={mode}
        onSelectChatStyleMode={props.onSelectMode}
        onSend={() => void sendMessage()}
        onSendChip={chat.sendChip}
        onVoiceClip={(clip: VoiceClip) => {
          setTrouble(undefined);
          chat.handleVoiceClip(clip);
        }}
        onVoiceTranscript={chat.handleVoiceTranscript}
        onVoiceError={(message) => {
          setTrouble(message);
          onShowToast(message);
        }}
        voiceQueueFull={chat.voiceQueueFull}
        onFocusInput={onScrollToBottom}
        onSelectTool={props.onSelectTool}
        onOpenConsultHistory={onOpenHistory}
        consultHistoryCount={consultHistoryCount}
      />
    </View>
  );
}

const styles = StyleSheet.create({ pane: { flex: 1 } });
