import { type ComponentRef, useEffect, useRef, useState } from "react";
import { type ScrollView, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { styleModeLabel } from "@/features/mind/velmo/persona/chatStyles";
import type { ChatStyleMode } from "@/features/mind/velmo/persona/chatStyleTypes";
import { tryForceWake } from "@/features/mind/velmo/persona/forcedWake";
import { stopSpeaking } from "@/features/sound/voice/speechOrchestrator";
import { voicePrefs } from "@/features/sound/voice/voicePrefs";
import { cancelVoiceCapture } from "@/features/sound/voice/voiceRecorder";
import { saveCompanionChatStyleMode } from "@/features/talk/chat/routing/styleModeStore";
import { useCompanionChat } from "@/features/talk/chat/turn/useCompanionChat";
import { ConsultHistoryScreen } from "@/features/talk/consult/ui/ConsultHistoryScreen";
import type { SleepPersona, UserProfile } from "@/features/user/profile/types";
import { Colors } from "@/ui";
import { TypingIndicator } from "./bubbles/simpleBubbles";
import { CompanionSafetyAlert } from "./CompanionSafetyAlert";
import { CompanionChatPane } from "./chat/CompanionChatPane";
import { CompanionHeader } from "./chat/CompanionHeader";
import type { MessageActions } from "./chat/CompanionMessageList";
import { readAloud, toggleReadingAloud } from "./chat/readingAloud";
import { useChatScreen } from "./chat/useChatScreen";
import { useConversation, useMemoryFollowUps } from "./chat/useCompanionBootstrap";
import { useCompanionIntent } from "./chat/useCompanionIntent";
import { CircadianOffDuty } from "./circadian/CircadianOffDuty";
import { CircadianRising } from "./circadian/CircadianRising";
import { CircadianHelpSheet } from "./guides/CircadianHelpSheet";
import { FIRST_NIGHT_HINT, FirstNightGuide } from "./guides/FirstNightGuide";
import { MeditationPlayer } from "./tools/MeditationPlayer";
import { useCompanionTools } from "./tools/useCompanionTools";
import { useCompanionState } from "./useCompanionState";
import { useRisingNotes } from "./useRisingNotes";

interface Props {
  profile: UserProfile;
  sleepPersona: SleepPersona | null;
  isActive: boolean;
  onOpenDevices: () => void;
  onOpenShop: () => void;
  onShareSleepReport?: (text: string, title: string) => void;
  onShareDream?: (text: string) => void;
  onShowToast: (text: string) => void;
}

const SCROLL_MS = 100;

/** The tab in which the user and Velmo talk. Velmo's hour decides which of its faces is seen. */
// TODO(cbti): the night chat, and the offer of the programme
// TODO(pet): the line of a Velmo that was shaken awake
export function CompanionScreen(props: Props) {
  const { profile, sleepPersona, isActive, onOpenDevices, onOpenShop, onShowToast } = props;
  const isReady = useConversation();
  const velmo = useCompanionState(sleepPersona, isActive, isReady, onShowToast);
  const { circadianState, snapshot, isRising, setRising, riseCount, isAwakeByForce, drowsyMs } = velmo;
  const [isTyping, setTyping] = useState(false);
  const [focusNoteInput, setFocusNoteInput] = useState(false);
  const [isHelpOpen, setHelpOpen] = useState(false);
  const [firstNightHint, setFirstNightHint] = useState<string | null>(null);
  const [history, setHistory] = useState<{ sessionId?: string } | null>(null);
  const scrollRef = useRef<ComponentRef<typeof ScrollView>>(null);
  const scrollToBottom = () => void setTimeout(() => scrollRef.current?.scrollToEnd({ animated: true }), SCROLL_MS);
  const tools = useCompanionTools(scrollToBottom);
  const deliverNotes = useRisingNotes(onShowToast);
  const { autoPlayTts } = useStored(voicePrefs);

  const screen = useChatScreen({
    circadian: () => circadianState,
    isRising: () => isRising,
    profile: () => profile,
    persona: () => sleepPersona,
    setTyping,
    scrollToBottom,
    toast: onShowToast,
    speak: readAloud,
    stopSpeaking,
    onOpenDevices,
    onOpenShop,
    insertTool: tools.insertTool,
  });
  const chat = useCompanionChat(screen);
  const { safetyAssessment, sendMessage } = chat;

  async function wake() {
    const { ok, message, alreadyAwake } = await tryForceWake();
    onShowToast(message);
    if (ok && !alreadyAwake) setRising(false);
  }
  async function selectMode(next: ChatStyleMode) {
    try {
      await saveCompanionChatStyleMode(next);
      onShowToast(`已切换·${styleModeLabel(next)}`);
    } catch {
      onShowToast("对话风格保存失败，请重试");
    }
  }

  useEffect(() => {
    if (isActive) return;
    stopSpeaking();
    void cancelVoiceCapture().catch(() => undefined);
  }, [isActive]);

  const showsChat = snapshot.canChat || isRising || isAwakeByForce;
  useCompanionIntent({
    isActive,
    isReady,
    canChat: showsChat,
    sendMessage,
    insertTool: tools.insertTool,
    onForceWake: wake,
    onWriteNote: () => setFocusNoteInput(!showsChat),
  });
  useMemoryFollowUps(isActive, isReady, circadianState.phase);

  const [actions] = useState<MessageActions>(() => ({
    onSendChip: chat.sendChip,
    onConsultOption: chat.sendConsultOption,
    onOpenConsultHistory: (sessionId) => setHistory({ sessionId }),
    onOpenShop: () => screen.onOpenShop?.(),
    onShareSleepReport: props.onShareSleepReport,
    onToolAction: tools.processToolAction,
    onShareDream: props.onShareDream,
  }));

  if (!isReady) {
    return (
      <View style={[styles.screen, styles.loading]}>
        <TypingIndicator mood={circadianState.mood} />
      </View>
    );
  }
  return (
    <View style={styles.screen}>
      <CompanionHeader
        circadianState={circadianState}
        personalitySnapshot={snapshot}
        autoPlayTts={autoPlayTts}
        onToggleTts={() => toggleReadingAloud(() => onShowToast("没有保存成功，请再试一次"))}
        onOpenHelp={() => setHelpOpen(true)}
      />
      {safetyAssessment ? <CompanionSafetyAlert assessment={safetyAssessment} onDismiss={chat.dismissSafety} /> : null}
      {isRising ? (
        <CircadianRising
          state={circadianState}
          onRiseComplete={() => {
            setRising(false);
            void deliverNotes(circadianState, riseCount);
          }}
        />
      ) : showsChat ? (
        <CompanionChatPane
          scrollRef={scrollRef}
          chat={chat}
          circadianState={circadianState}
          drowsyMs={drowsyMs}
          firstNightHint={firstNightHint}
          isActive={isActive}
          isTyping={isTyping || tools.isOpening}
          isLyingIn={tools.isLyingIn}
          actions={actions}
          onScrollToBottom={scrollToBottom}
          onSelectMode={selectMode}
          onSelectTool={tools.insertTool}
          onOpenHistory={() => setHistory({})}
          onShowToast={onShowToast}
        />
      ) : (
        <CircadianOffDuty
          state={circadianState}
          focusNoteInput={focusNoteInput}
          onNoteInputFocused={() => setFocusNoteInput(false)}
          onForceWake={wake}
          offDutyQuote={snapshot.offDutyQuote}
          safetyAssessment={safetyAssessment}
          onSafety={chat.presentSafetyNotice}
        />
      )}
      <FirstNightGuide
        isActive={isActive}
        phase={circadianState.phase}
        onChosen={(toolId) => {
          setFirstNightHint(FIRST_NIGHT_HINT);
          onShowToast(FIRST_NIGHT_HINT);
          if (toolId) void tools.insertTool(toolId);
        }}
      />
      <MeditationPlayer config={tools.practice} onClose={tools.finishMeditationLamp} />
      <CircadianHelpSheet
        visible={isHelpOpen && isActive}
        currentPhase={circadianState.phase}
        onClose={() => setHelpOpen(false)}
      />
      <ConsultHistoryScreen
        visible={history !== null}
        initialSessionId={history?.sessionId}
        onClose={() => setHistory(null)}
        onStartConsult={() => {
          setHistory(null);
          void selectMode("consult");
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: Colors.bg.deep },
  loading: { alignItems: "center", justifyContent: "center" },
});
