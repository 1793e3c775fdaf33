import { useEffect, useState } from "react";
import { keepsQuiet } from "@/core/quiet";
import { syncDerivedPatternMemories } from "@/features/mind/memory/derivedMemories";
import { getDueFollowUpMemories, markFollowUpDone } from "@/features/mind/memory/memoryOperations";
import {
  captureMemoryScope,
  isMemoryScopeCurrent,
  subscribeMemoryScopeInvalidated,
} from "@/features/mind/memory/memoryScope";
import { loadMemoryStore } from "@/features/mind/memory/memoryStore";
import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { hearBesides } from "@/features/mind/velmo/said/hearTalk";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { loadCardViews } from "@/features/talk/cards/messageCards";
import {
  appendChatMessages,
  changeChatMessages,
  currentChatMessages,
  loadChatMessages,
  subscribeChatMessages,
  subscribeChatSaves,
} from "@/features/talk/chat/model/chatStore";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { toolForms } from "@/features/talk/chat/model/toolForms";
import { emitMemoryFollowUp } from "@/features/talk/chat/proactive/messages";
import { loadLastAlarm } from "@/features/talk/chat/routing/alarmCard";
import { hearOn } from "@/features/talk/chat/routing/hearOn";
import { wasAlarmedLately } from "@/features/talk/chat/routing/howThingsStand";
import { stayWithWords } from "@/features/talk/chat/text/afterAlarm";
import { getPendingNotes } from "@/features/talk/chat/text/companionContent";
import { suggestAfter } from "@/features/talk/chat/text/suggested";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { hasCompletedQuestionnaire, loadSleepPersona, sleepPersona } from "@/features/user/profile/personaStore";
import { loadFirstNightState, saveFirstNightChoice } from "../circadian/firstNight";
import { loadDraft } from "./composerDraft";
import { buildWelcomeMessage } from "./openingMessages";

const hasTalked = () => currentChatMessages().some(({ role }) => role === "user" || role === "tool");

/** The memories that these stored messages ask about need not be asked about again. */
function noteAsked(messages: readonly ChatMessage[]): void {
  const ids = new Set(messages.flatMap(({ memoryFollowUpIds = [] }) => memoryFollowUpIds));
  const asked = getDueFollowUpMemories().flatMap(({ id }) => (ids.has(id) ? id : []));
  if (asked.length) void markFollowUpDone(asked).catch(() => undefined);
}

/** A question that the phone could not keep would be gone tomorrow: it still counts as unasked. */
export const watchAskedMemories = (): (() => void) =>
  subscribeChatSaves((isStored, messages) => {
    if (isStored) noteAsked(messages);
  });

function welcomeNow(): ChatMessage {
  const { homeNightKind, displayScore, lastNight, isSubjectiveEstimated } = buildConsumptionSleepState();
  // An older night must not be spoken of as the last one; in the programme the diary counts, not what a device measured.
  const isLastNight = homeNightKind === "last_night" && !planBlocksNow("durationAdviceCopy");
  return buildWelcomeMessage({
    persona: sleepPersona.get(),
    circadian: getCircadianState(getPendingNotes()),
    sleepScore: isLastNight ? (displayScore ?? undefined) : undefined,
    sleepDurationMinutes: isLastNight ? lastNight?.durationMinutes : undefined,
    subjectiveEstimated: isSubjectiveEstimated,
  });
}

/** A new user is greeted while the questionnaire stands before the talk: its answers count as long as nothing else was said. */
export function watchAnswers(): () => void {
  const scope = captureMemoryScope();
  return sleepPersona.subscribe((persona) => {
    if (!isMemoryScopeCurrent(scope) || !hasCompletedQuestionnaire(persona) || keepsQuiet()) return;
    const isOnlyWelcome = ([first, second]: readonly ChatMessage[]) => first?.id === "welcome" && !second;
    if (isOnlyWelcome(currentChatMessages())) {
      const welcome = welcomeNow();
      void changeChatMessages((list) => (isOnlyWelcome(list) ? [welcome] : list));
    }
  });
}

/** Ends without effect when another account takes over meanwhile: that one is greeted by its own name. */
export async function openConversation(): Promise<void> {
  const scope = captureMemoryScope();
  const [messages, firstNight] = await Promise.all([
    loadChatMessages(),
    loadFirstNightState(),
    loadSleepPersona(),
    loadMemoryStore(),
    loadDraft(),
    toolForms.load(),
    loadLastAlarm(),
  ]);
  await loadCardViews(messages);
  if (!isMemoryScopeCurrent(scope)) return;
  noteAsked(messages);
  hearOn(hearBesides);
  void syncDerivedPatternMemories().catch(() => undefined);
  if (!firstNight && hasTalked()) await saveFirstNightChoice("skip").catch(() => undefined);
  if (messages.length) return;
  const welcome = welcomeNow();
  // The list may have been filled meanwhile, by a dream or from the cloud.
  if (!isMemoryScopeCurrent(scope) || currentChatMessages().length) return;
  const text = wasAlarmedLately() ? stayWithWords() : undefined;
  await appendChatMessages(text ? { ...welcome, text, suggests: suggestAfter(text) } : welcome);
}

/**
 * Opens the conversation, and again for each account that takes over the phone. Answers whether it can be used: also
 * after a failed read, since the store lays what is said meanwhile over what it finds later.
 */
export function useConversation(): boolean {
  const [isReady, setReady] = useState(false);
  const [account, setAccount] = useState(0);
  useEffect(() => subscribeMemoryScopeInvalidated(() => setAccount((count) => count + 1)), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the conversation is another account's then
  useEffect(() => {
    let isWanted = true;
    let rest = () => {};
    const ready = () => {
      if (!isWanted) return;
      setReady(true);
      rest = watchAnswers();
    };
    void openConversation().then(ready, ready);
    return () => {
      isWanted = false;
      rest();
    };
  }, [account]);
  return isReady;
}

/** Asks after what the user once mentioned: when it is due, once for each visit, and never as the first word. */
export function useMemoryFollowUps(isActive: boolean, isReady: boolean, phase: string): void {
  const isWanted = isActive && isReady && (phase === "rising" || phase === "active");
  useEffect(() => {
    if (!isWanted) return;
    let isAsked = false;
    const ask = () => {
      if (isAsked || !hasTalked() || !getDueFollowUpMemories().length) return;
      isAsked = true;
      emitMemoryFollowUp();
    };
    ask();
    return subscribeChatMessages(ask);
  }, [isWanted]);
  useEffect(watchAskedMemories, []);
}
