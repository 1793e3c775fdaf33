/*
 * Lays out the open conversation from top to bottom: tonight's strip, the progress of a
 * consultation, the messages, the consultation's controls and the composer. Messages, style mode
 * and consultation are read from stores, while everything sent goes through the chat object handed
 * in. A safety assessment takes the consultation's strip and controls away and tells the composer
 * that an answer is wanted. The composer reports its focus into one ref, which the keyboard
 * callback and the message list both read to tell typing in the composer from typing in a card.
 */
import { type RefObject, useRef } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { openCbti } from "@/features/mind/cbti/openCbti";
import type { ChatStyleMode } from "@/features/mind/velmo/persona/chatStyleTypes";
import type { CircadianState } from "@/features/mind/velmo/persona/circadian";
import type { VoiceClip } from "@/features/sound/voice/hear/voiceClip";
import { useChatMessages } from "@/features/talk/chat/model/chatStore";
import { companionChatStyleMode } from "@/features/talk/chat/routing/styleModeStore";
import type { useCompanionChat } from "@/features/talk/chat/turn/useCompanionChat";
import { findOpenQuestion } from "@/features/talk/consult/card";
import { useConsultSession } from "@/features/talk/consult/sessionStore";
import { useConsultHistory } from "@/features/talk/consult/summaryStore";
import { ConsultProgressStrip } from "@/features/talk/consult/ui/ConsultProgressStrip";
import { OpenQuestionContext } from "@/features/talk/consult/ui/openQuestion";
import { getAgentDemoChips } from "@/features/talk/creativeTools/quickChips";
import { CBTI_ENTRY_CHIP } from "@/features/user/planMode/entryChip";
import { VoiceMessageActionsContext } from "../bubbles/VoiceMessageActionsContext";
import { CompanionComposer } from "./CompanionComposer";
import { CompanionMessageList, type MessageActions } from "./CompanionMessageList";
import { CompanionTonightStrip } from "./CompanionTonightStrip";
import { ConsultControls } from "./ConsultControls";
import { useProgrammeOffer, withProgramme } from "./programmeOffer";
import { useCompanionKeyboard, useIsCramped } from "./useCompanionKeyboard";
import type { MessageListHandle } from "./useNewestInView";
import { useVoiceHint } from "./useVoiceHint";

interface Props {
  listRef: RefObject<MessageListHandle | null>;
  chat: ReturnType<typeof useCompanionChat>;
  circadianState: CircadianState;
  /** How long Velmo stays up although it is tired; null while it is not. */
  drowsyMs: number | null;
  /** Nothing is offered to who spoke of danger. */
  isQuiet: boolean;
  firstNightHint: string | null;
  isActive: boolean;
  isTyping: boolean;
  actions: MessageActions;
  onScrollToBottom: () => void;
  onSelectMode: (mode: ChatStyleMode) => void;
  onSelectTool: (toolId: string) => void;
  onShowToast: (text: string) => void;
}

/** The conversation while Velmo listens: what was said, how a consultation stands, and where the user writes or speaks. */
export function CompanionChatPane(props: Props) {
  const { listRef, chat, circadianState, isActive, actions, onScrollToBottom, onShowToast } = props;
  const { safetyAssessment, sendMessage } = chat;
  const { isQuiet } = props;
  const { mood, phase } = circadianState;
  const messages = useChatMessages();
  const mode = useStored(companionChatStyleMode);
  const consult = useConsultSession();
  const { count: consultHistoryCount } = useConsultHistory();
  // A ref and not state: the keyboard callback and the list need the value of this moment, and a
  // change of focus alone needs no redraw.
  const isWriting = useRef(false);
  const keyboardOffset = useCompanionKeyboard(() => {
    // A keyboard raised by a field inside a card must not pull the list to its end, away from that
    // field.
    if (isWriting.current) onScrollToBottom();
  });
  const { voiceHint, setTrouble, dismissHint } = useVoiceHint(isActive);
  const isCramped = useIsCramped(keyboardOffset);

  // Safety comes first, then the active consultation, then a paused one. Null hides the controls,
  // and the same value decides which question counts as open, so the two cannot speak of different
  // sessions.
  const running = safetyAssessment ? null : consult.isActive ? consult.session : consult.pausedSession;
  // Called while rendering, this returns the press handler. The handler keeps the session of that
  // render, so a press acts on the consultation whose controls were on the screen.
  const control = (type: "pause" | "resume" | "finish", text: string) => () => {
    // The control travels as an ordinary message with its text. The session id beside it says
    // which consultation is meant, so nothing has to be read out of the words.
    if (running) void sendMessage(text, { consultControl: { type, sessionId: running.sessionId } });
  };
  // The id is undefined when no question is open. The cards get it through the context, so it need
  // not pass through the list's props.
  const openQuestion = { messageId: findOpenQuestion(messages, running)?.id, onSelectOption: chat.sendConsultOption };
  const hasWritten = messages.some(({ role }) => role === "user");
  const chips = getAgentDemoChips(phase, hasWritten);
  // The hook has to run on every render, but its result counts only while isQuiet is false: a
  // quiet conversation gets an empty list of chips before the offer is looked at.
  const isOffered = useProgrammeOffer(props.isTyping);

  return (
    <View style={styles.pane}>
      {isQuiet ? null : (
        <CompanionTonightStrip
          firstNightHint={props.firstNightHint}
          drowsyMs={props.drowsyMs}
          isBusy={consult.isActive}
        />
      )}
      {!safetyAssessment && consult.activeProgressStep && !isCramped ? (
        <ConsultProgressStrip activeStep={consult.activeProgressStep} />
      ) : null}
      <VoiceMessageActionsContext value={chat.voiceMessageActions}>
        <OpenQuestionContext value={openQuestion}>
          <CompanionMessageList
            listRef={listRef}
            messages={messages}
            mood={mood}
            isTyping={props.isTyping}
            actions={actions}
            isKeyboardUp={keyboardOffset > 0}
            isWriting={isWriting}
            onScrollToBottom={onScrollToBottom}
          />
        </OpenQuestionContext>
      </VoiceMessageActionsContext>
      {running && !isCramped ? (
        <ConsultControls
          session={running}
          onPause={control("pause", "暂停咨询")}
          onResume={control("resume", "继续咨询")}
          onFinish={control("finish", "结束咨询")}
        />
      ) : null}
      <CompanionComposer
        voiceHint={voiceHint}
        contextualChips={isQuiet ? [] : isOffered ? withProgramme(chips) : chips}
        isAnswerWanted={safetyAssessment !== null}
        keyboardOffset={keyboardOffset}
        disabled={!isActive}
        chatStyleMode={mode}
        onSelectChatStyleMode={props.onSelectMode}
        onSend={() => {
          // The hint speaks of an earlier attempt or of the microphone, and goes as soon as
          // something is sent. The text is no argument here, because the composer keeps it in the
          // draft store.
          dismissHint();
          void sendMessage();
        }}
        onSendChip={(text) => {
          dismissHint();
          // This chip is known by its exact text and opens a page of its own instead of becoming a
          // message. Changing its label anywhere but in the shared constant would send it as talk.
          if (text === CBTI_ENTRY_CHIP) openCbti();
          else chat.sendChip(text);
        }}
        onVoiceClip={(clip: VoiceClip) => {
          dismissHint();
          chat.handleVoiceClip(clip);
        }}
        onVoiceTranscript={chat.handleVoiceTranscript}
        onVoiceError={(message) => {
          // The same words go to two places: the hint above the composer and the toast.
          setTrouble(message);
          onShowToast(message);
        }}
        voiceQueueFull={chat.voiceQueueFull}
        onFocusInput={(isFocused) => {
          // Set before scrolling, so that a keyboard change which follows already finds the
          // composer marked as the one being written in.
          isWriting.current = isFocused;
          if (isFocused) onScrollToBottom();
        }}
        onSelectTool={props.onSelectTool}
        consultHistoryCount={consultHistoryCount}
      />
    </View>
  );
}

const styles = StyleSheet.create({ pane: { flex: 1 } });
