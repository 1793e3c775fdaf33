import { type ComponentRef, useEffect, useEffectEvent, useRef, useState } from "react";
import { type ScrollView, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import type { ChatStyleMode } from "@/features/chat/routing/routeTypes";
import { companionChatStyleMode, saveCompanionChatStyleMode } from "@/features/chat/routing/styleModeStore";
import type { ChatScreen } from "@/features/chat/turn/turnTypes";
import { useCompanionChat } from "@/features/chat/turn/useCompanionChat";
import { useConsultSession } from "@/features/consult/sessionStore";
import { useConsultHistory } from "@/features/consult/summaryStore";
import { ConsultHistoryScreen } from "@/features/consult/ui/ConsultHistoryScreen";
import { ConsultProgressStrip } from "@/features/consult/ui/ConsultProgressStrip";
import type { SleepPersona, UserProfile } from "@/features/profile/types";
import { cacheKeyForChatMessage, speakText, stopSpeaking } from "@/features/voice/speechOrchestrator";
import { saveVoicePrefs, voicePrefs } from "@/features/voice/voicePrefs";
import { subscribeKeyboard } from "@/platform/keyboard";
import { Colors } from "@/ui";
import { TypingIndicator } from "./bubbles/simpleBubbles";
import { CompanionSafetyAlert } from "./CompanionSafetyAlert";
import { CompanionComposer } from "./chat/CompanionComposer";
import { CompanionHeader } from "./chat/CompanionHeader";
import { CompanionMessageList, type MessageActions } from "./chat/CompanionMessageList";
import { CompanionTonightStrip } from "./chat/CompanionTonightStrip";
import { ConsultControls } from "./chat/ConsultControls";
import { readDraft, writeDraft } from "./chat/composerDraft";
import { useConversation, useMemoryFollowUps } from "./chat/useCompanionBootstrap";
import { useCompanionIntent } from "./chat/useCompanionIntent";
import { CircadianOffDuty } from "./circadian/CircadianOffDuty";
import { CircadianRising } from "./circadian/CircadianRising";
import { CircadianHelpSheet } from "./guides/CircadianHelpSheet";
import { styleModeLabel } from "./persona/chatStyles";
import { tryForceWake } from "./persona/forcedWake";
import { MeditationPlayer } from "./tools/MeditationPlayer";
import { getAgentDemoChips } from "./tools/quickChips";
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

/** The keyboard's height while it is up, and never 0 then. */
function useCompanionKeyboard(onShow: () => void): number {
  const [height, setHeight] = useState(0);
  const shown = useEffectEvent(onShow);
  useEffect(
    () =>
      subscribeKeyboard((place) => {
        setHeight(place ? Math.max(1, place.height) : 0);
        if (place) shown();
      }),
    [],
  );
  return height;
}

/** The chat engine asks for the newest of everything, long after the render that started it. */
function useChatScreen(latest: Omit<ChatScreen, "readDraft" | "writeDraft">): ChatScreen {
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
    onOpenDevices: () => current.current.onOpenDevices?.(),
    onOpenShop: () => current.current.onOpenShop?.(),
    insertTool: (toolId) => current.current.insertTool?.(toolId),
  }));
  return screen;
}

/** Velmo reads its own replies when the user wishes it; the bubble's control shows the same speech. */
function readAloud(text: string, messageId?: string): void {
  if (!voicePrefs.get().autoPlayTts) return;
  void speakText(text, { interrupt: true, cacheKey: messageId && cacheKeyForChatMessage(messageId) });
}

function toggleReadingAloud(onFailure: () => void): void {
  const { autoPlayTts } = voicePrefs.get();
  if (autoPlayTts) stopSpeaking();
  saveVoicePrefs({ autoPlayTts: !autoPlayTts }).catch(onFailure);
}

/** The tab in which the user and Velmo talk. Velmo's hour decides which of its faces is seen. */
// TODO(cbti): the night chat, and the offer of the programme. TODO(voice): speech in and out
export function CompanionScreen(props: Props) {
  const { profile, sleepPersona, isActive, onOpenDevices, onOpenShop, onShowToast } = props;
  const velmo = useCompanionState(sleepPersona, isActive, onShowToast);
  const { circadianState, snapshot, isRising, setRising, riseCount, isAwakeByForce, drowsyMs } = velmo;
  const { messages, isReady } = useConversation();
  const [isTyping, setTyping] = useState(false);
  const [noteRequest, setNoteRequest] = useState(0);
  const [isHelpOpen, setHelpOpen] = useState(false);
  const [history, setHistory] = useState<{ sessionId?: string } | null>(null);
  const scrollRef = useRef<ComponentRef<typeof ScrollView>>(null);
  const scrollToBottom = () => void setTimeout(() => scrollRef.current?.scrollToEnd({ animated: true }), SCROLL_MS);
  const tools = useCompanionTools(scrollToBottom);
  const keyboardOffset = useCompanionKeyboard(scrollToBottom);
  const deliverNotes = useRisingNotes(onShowToast);
  const mode = useStored(companionChatStyleMode);
  const { autoPlayTts } = useStored(voicePrefs);
  const consult = useConsultSession();
  const { count: consultHistoryCount } = useConsultHistory();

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
    const { ok, message } = await tryForceWake();
    onShowToast(message);
    if (ok) setRising(false);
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
    if (!isActive) stopSpeaking();
  }, [isActive]);

  const showsChat = snapshot.canChat || isRising || isAwakeByForce;
  useCompanionIntent({
    isActive,
    isReady,
    canChat: showsChat,
    sendMessage,
    insertTool: tools.insertTool,
    onForceWake: wake,
    onWriteNote: () => setNoteRequest((count) => count + 1),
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
  const running = safetyAssessment ? null : consult.isActive ? consult.session : consult.pausedSession;
  const control = (type: "pause" | "resume" | "finish", text: string) => () => {
    if (running) void sendMessage(text, { consultControl: { type, sessionId: running.sessionId } });
  };
  const hasWritten = messages.some(({ role }) => role === "user");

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
        <View style={styles.pane}>
          <CompanionTonightStrip firstNightHint={null} drowsyMs={drowsyMs} />
          {!safetyAssessment && consult.activeProgressStep ? (
            <ConsultProgressStrip activeStep={consult.activeProgressStep} onOpenHistory={() => setHistory({})} />
          ) : null}
          <CompanionMessageList
            scrollRef={scrollRef}
            messages={messages}
            mood={circadianState.mood}
            isTyping={isTyping || tools.isOpening}
            isLyingIn={tools.isLyingIn}
            openQuestionId={running?.status === "active" ? running.pendingQuestion?.id : undefined}
            actions={actions}
            onScrollToBottom={scrollToBottom}
          />
          {running ? (
            <ConsultControls
              session={running}
              onPause={control("pause", "暂停咨询")}
              onResume={control("resume", "继续咨询")}
              onFinish={control("finish", "结束咨询")}
            />
          ) : null}
          <CompanionComposer
            contextualChips={getAgentDemoChips(circadianState.phase, hasWritten)}
            keyboardOffset={keyboardOffset}
            chatStyleMode={mode}
            onSelectChatStyleMode={selectMode}
            onSend={() => void sendMessage()}
            onSendChip={chat.sendChip}
            onFocusInput={scrollToBottom}
            onSelectTool={tools.insertTool}
            onOpenConsultHistory={() => setHistory({})}
            consultHistoryCount={consultHistoryCount}
          />
        </View>
      ) : (
        <CircadianOffDuty
          state={circadianState}
          noteRequest={noteRequest}
          onForceWake={wake}
          offDutyQuote={snapshot.offDutyQuote}
          safetyAssessment={safetyAssessment}
          onSafety={chat.presentSafetyNotice}
        />
      )}
      <MeditationPlayer config={tools.practice} onClose={tools.finishMeditationLamp} />
      <CircadianHelpSheet visible={isHelpOpen} currentPhase={circadianState.phase} onClose={() => setHelpOpen(false)} />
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
  pane: { flex: 1 },
});
