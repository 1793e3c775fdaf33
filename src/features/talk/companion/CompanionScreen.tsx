/*
 * Draws the tab in which the user talks with Velmo and chooses its face from the hour, the night's
 * conversation and readiness. The hooks come first: state from useCompanionState feeds the screen
 * object, which useCompanionChat needs, and an intent that has been asked for can overrule the
 * night face. After that the faces are tried in order: night, loading, then the full screen with
 * rising, chat or off duty in its middle. One help element, either the safety alert or the quiet
 * line, is built once and placed in both the night face and the full screen. The early returns
 * must stay below the last hook.
 */
import { useEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { keepsQuiet } from "@/core/quiet";
import { useStored } from "@/core/useStored";
import { tryForceWake } from "@/features/mind/velmo/persona/forcedWake";
import { cancelVoiceCapture } from "@/features/sound/voice/hear/voiceRecorder";
import { stopSpeaking } from "@/features/sound/voice/speak/speechOrchestrator";
import { voicePrefs } from "@/features/sound/voice/voicePrefs";
import { useNightPlace } from "@/features/talk/cbti/nightChat/useNightPlace";
import { NightColors } from "@/features/talk/cbti/nightLook";
import { currentChatMessages } from "@/features/talk/chat/model/chatStore";
import { staysHushed } from "@/features/talk/chat/turn/hush";
import { openEars } from "@/features/talk/chat/turn/openEars";
import { useCompanionChat } from "@/features/talk/chat/turn/useCompanionChat";
import { useStandinLifecycle } from "@/features/talk/dreams/controller/useStandinLifecycle";
import { LetterReveal } from "@/features/talk/dreams/envelope/LetterReveal";
import { buildSleepReportShareIntent, buildToolDreamIntent } from "@/features/talk/intents/shareDrafts";
import { toDiscover } from "@/features/talk/intents/toDiscover";
import { sleepPersona as storedPersona } from "@/features/user/profile/personaStore";
import { userProfile } from "@/features/user/profile/profileStore";
import { Colors, type PageProps, Spacing, showToast, useLive, useScreenShown } from "@/ui";
import { useDarkShell } from "@/ui/darkShell";
import { useKeyboardHeight } from "@/ui/sheetHooks";
import { TypingIndicator } from "./bubbles/simpleBubbles";
import { CompanionSafetyAlert } from "./CompanionSafetyAlert";
import { CompanionChatPane } from "./chat/CompanionChatPane";
import { CompanionHeader } from "./chat/CompanionHeader";
import type { MessageActions } from "./chat/CompanionMessageList";
import { chooseStyle } from "./chat/chooseStyle";
import { writeDraft } from "./chat/composerDraft";
import { readAloud, stopReading, toggleReadingAloud } from "./chat/readingAloud";
import { useChatScreen } from "./chat/useChatScreen";
import { useConversation, useMemoryFollowUps } from "./chat/useCompanionBootstrap";
import { useCompanionIntent } from "./chat/useCompanionIntent";
import { useIsCramped } from "./chat/useCompanionKeyboard";
import type { MessageListHandle } from "./chat/useNewestInView";
import { CircadianOffDuty } from "./circadian/CircadianOffDuty";
import { CircadianRising } from "./circadian/CircadianRising";
import { CircadianHelpSheet } from "./guides/CircadianHelpSheet";
import { FIRST_NIGHT_HINT, FirstNightGuide, useFirstNightHint } from "./guides/FirstNightGuide";
import { HelpAtHand } from "./HelpAtHand";
import { NightFace } from "./NightFace";
import { ShakeWakeBanner } from "./ShakeWakeBanner";
import { useCompanionTools } from "./tools/useCompanionTools";
import { useCompanionState } from "./useCompanionState";
import { useRisingNotes } from "./useRisingNotes";

const SCROLL_MS = 100;

/** Velmo's words, where nothing was said since. */
function newestAnswer(): string | undefined {
  // Only the very last message counts: a list that ends with the user's words gives undefined even
  // if Velmo spoke just before, and so does an empty list. The id goes out instead of the text, so
  // two answers with the same words still differ for the safety alert, which compares them with
  // !==.
  const last = currentChatMessages().at(-1);
  return last?.role === "ai" ? last.id : undefined;
}

/** The tab in which the user and Velmo talk. Velmo's hour decides which of its faces is seen. */
export default function CompanionScreen({ visible: isActive }: PageProps<"companion">) {
  const profile = useStored(userProfile);
  const sleepPersona = useStored(storedPersona);
  const isReady = useConversation();
  const velmo = useCompanionState(sleepPersona, isActive, isReady, showToast);
  const { circadianState, snapshot, isRising, setRising, isAwakeByForce, drowsyMs } = velmo;
  const [firstNightHint, beginFirstNight] = useFirstNightHint(circadianState.phase);
  const [isTyping, setTyping] = useState(false);
  const [focusNoteInput, setFocusNoteInput] = useState(false);
  const [isHelpOpen, setHelpOpen] = useState(false);
  const listRef = useRef<MessageListHandle>(null);
  // The list is looked up when the 100 ms have passed, not when the scroll is asked for, so a list
  // mounted in the meantime is still found. With no list on the screen, nothing happens.
  const scrollToBottom = () => void setTimeout(() => listRef.current?.showNewest(), SCROLL_MS);
  const tools = useCompanionTools(scrollToBottom);
  const { autoPlayTts } = useStored(voicePrefs);
  const isHushed = useLive(staysHushed);
  const night = useNightPlace(isActive);
  const isNightChat = night.conversation !== null;
  const standin = useStandinLifecycle({ phase: circadianState.phase, isSeen: isActive && isReady, isNightChat });
  const isQuiet = useLive(keepsQuiet);
  const isCramped = useIsCramped(useKeyboardHeight(useScreenShown()));
  // Who writes in danger needs the room for what Velmo says.
  const isRoomScarce = isQuiet && isCramped;
  const answer = useLive(newestAnswer);
  // Stricter than showsChat below: being woken by force is not enough here, and a rising, a quiet
  // spell or a night conversation each make it false.
  const isUp = isReady && circadianState.canChat && !isRising && !isQuiet && !night.conversation;
  const { isGreeting, greet } = useRisingNotes(circadianState, isUp, showToast);

  // The changing values are handed over as functions, to be read when they are needed. Each
  // function sees the values of the render that made it, so one kept from an earlier render
  // answers with that render's phase and profile.
  const screen = useChatScreen({
    circadian: () => circadianState,
    isRising: () => isRising,
    profile: () => profile,
    persona: () => sleepPersona,
    setTyping,
    scrollToBottom,
    toast: showToast,
    speak: readAloud,
    stopSpeaking,
    stopReading,
  });
  const chat = useCompanionChat(screen);
  const { safetyAssessment, sendMessage } = chat;
  // What openEars returns becomes the effect's cleanup, so the listening ends as soon as the tab
  // is left, the conversation stops being ready or the screen unmounts.
  useEffect(() => (isActive && isReady ? openEars() : undefined), [isActive, isReady]);

  // Serves both the intent and the off-duty face. The message is shown on success and failure
  // alike, but a rising is cut short only if this very call did the waking: with alreadyAwake
  // true, a rising in progress runs on to its own end.
  async function wake() {
    const { ok, message, alreadyAwake } = await tryForceWake();
    showToast(message);
    if (ok && !alreadyAwake) setRising(false);
  }

  // Speech and recording must not go on behind another tab. This also runs on a first mount in the
  // background, and a failed cancel is swallowed because nobody waits for it.
  useEffect(() => {
    if (isActive) return;
    stopSpeaking();
    void cancelVoiceCapture().catch(() => undefined);
  }, [isActive]);

  // A rising counts as chat although CircadianRising is drawn in its place, so intents may be
  // carried out and a letter does not open as a page meanwhile.
  const showsChat = snapshot.canChat || isRising || isAwakeByForce;
  const isAsked = useCompanionIntent({
    isActive,
    isReady,
    canChat: showsChat,
    isAnswering: isTyping,
    // What was asked for goes before the night's conversation.
    onCarryOut: night.stepAside,
    sendMessage,
    insertTool: tools.insertTool,
    onForceWake: wake,
    // Off duty the note field of that face gets the focus; in the chat the flag is cleared. The
    // draft is written in both cases.
    onWriteNote(text) {
      setFocusNoteInput(!showsChat);
      // Adds the text just once: "a" and "b" give "a b", an empty draft gives "b" without the
      // leading space, and a draft that already contains "b" anywhere stays as it is.
      if (text) writeDraft((typed) => (typed.includes(text) ? typed : `${typed} ${text}`.trim()));
    },
  });
  // Something asked for brings the full screen forward even while a night conversation exists, so
  // this has to be worked out after useCompanionIntent.
  const isNightFace = night.conversation !== null && !isAsked;
  useDarkShell(isActive && isNightFace);
  // What Velmo once heard is asked about after it has said hello.
  const isFree = isReady && !isRising && !isGreeting && !isQuiet && !night.conversation;
  useMemoryFollowUps(isActive, isFree, circadianState.phase);

  // Made once, so the message list gets the same object on every render. The handlers inside are
  // those of the first render and must not rely on values that change later.
  const [actions] = useState<MessageActions>(() => ({
    onSendChip: chat.sendChip,
    onToolAction: tools.processToolAction,
    onShareSleepReport: (text, title) =>
      toDiscover(buildSleepReportShareIntent(text, title), "已带到发现页，确认后发布周报"),
    onShareDream: (text) => toDiscover(buildToolDreamIntent(text), "已带到发现页，确认后发布"),
  }));

  // Set only where the chat pane is drawn. On the other faces Velmo's words are not in view, so an
  // alert mounted there has nothing to give way to and no reason to fold its advice.
  const answerBeside = showsChat && !isRising && !isNightFace ? answer : undefined;
  const help = safetyAssessment ? (
    <CompanionSafetyAlert assessment={safetyAssessment} answer={answerBeside} onDismiss={chat.dismissSafety} />
  ) : (
    <HelpAtHand answer={answerBeside} />
  );
  // Stands before the readiness check, so the night face does not wait for the conversation to
  // load. The key remounts it for each new night conversation, which drops the state of the last
  // one.
  if (isNightFace) {
    return (
      <View style={[styles.screen, styles.night]}>
        {help}
        <NightFace key={night.conversation} onHold={night.holdForCrisis} onTalk={night.stepAside} />
      </View>
    );
  }
  if (!isReady) {
    return (
      <View style={[styles.screen, styles.loading]}>
        <TypingIndicator mood={circadianState.mood} />
      </View>
    );
  }
  return (
    <View style={[styles.screen, isRoomScarce && styles.headless]}>
      {isRoomScarce ? null : (
        <CompanionHeader
          circadianState={circadianState}
          personalitySnapshot={snapshot}
          autoPlayTts={autoPlayTts && !isHushed}
          onToggleTts={() => toggleReadingAloud(() => showToast("没有保存成功，请再试一次"))}
          onOpenHelp={() => setHelpOpen(true)}
        />
      )}
      <ShakeWakeBanner />
      {help}
      {isRising ? (
        <CircadianRising
          state={circadianState}
          onRiseComplete={() => {
            // The rising ends before the greeting starts. Nobody awaits greet; isGreeting holds
            // back the memory questions until the hello is over.
            setRising(false);
            void greet();
          }}
        />
      ) : showsChat ? (
        <CompanionChatPane
          listRef={listRef}
          chat={chat}
          circadianState={circadianState}
          drowsyMs={drowsyMs}
          isQuiet={isQuiet}
          firstNightHint={firstNightHint}
          isActive={isActive}
          isTyping={isTyping || tools.isOpening}
          actions={actions}
          onScrollToBottom={scrollToBottom}
          onSelectMode={chooseStyle}
          onSelectTool={tools.insertTool}
          onShowToast={showToast}
        />
      ) : (
        <CircadianOffDuty
          state={circadianState}
          focusNoteInput={focusNoteInput}
          onNoteInputFocused={() => setFocusNoteInput(false)}
          onForceWake={wake}
          offDutyQuote={snapshot.offDutyQuote}
        />
      )}
      <LetterReveal
        visible={standin.pendingLetterReport !== null}
        report={standin.pendingLetterReport}
        opensAsPage={!showsChat}
        onComplete={standin.completeLetterReveal}
      />
      <FirstNightGuide
        isActive={isActive && !isQuiet}
        phase={circadianState.phase}
        onChosen={(toolId) => {
          // The hint begins with any choice, but a tool is opened only if one was picked; without
          // a toolId the hint and its toast are all that happens.
          beginFirstNight();
          showToast(FIRST_NIGHT_HINT);
          if (toolId) void tools.insertTool(toolId);
        }}
      />
      <CircadianHelpSheet
        visible={isHelpOpen && isActive}
        currentPhase={circadianState.phase}
        onClose={() => setHelpOpen(false)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: Colors.bg.deep },
  headless: { paddingTop: Spacing.xs },
  night: { paddingTop: Spacing.sm, backgroundColor: NightColors.background },
  loading: { alignItems: "center", justifyContent: "center" },
});
